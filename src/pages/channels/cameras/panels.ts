/** The rows in which a micro-camera's records are shown. Values are shown as sent, without units. */
import type { RowOf } from '@/components/records/rows'
import type { Entry } from '@/components/devices/ledger'
import { onlineState } from '@/components/devices/names'

/** The service has no field for it. */
const unknown = () => ''

export const deviceRows: RowOf<Entry>[] = [
  ['装置类型', 'equipTypeId'],
  ['装置型号', unknown],
  ['装置名称', 'equipName'],
  ['杆塔号', 'runningTowerCode'],
  ['通信类型', 'commruleName'],
  ['装置编码', 'equipCode'],
  ['所属单位', 'maintenanceUnit'],
  ['SIM卡号', 'simNo'],
  ['生产厂家', 'manufactoryName'],
  ['联系人', unknown],
  ['联系电话', unknown],
]

export const towerRows: RowOf<Entry>[] = [
  ['运维单位', 'ywdw'],
  ['电压等级', 'dydj'],
  ['所属杆塔', 'gtbh'],
  ['杆塔材质', 'GTCZ'],
  ['海拔高度', 'HBGD'],
]

export const stateRows: RowOf<Entry>[] = [
  ['采集时间', 'clocktimeStamp'],
  ['装置状态', ({ connectionState }) => onlineState(connectionState)],
  ['装置工作时间', 'totalWorkingTime'],
  ['本次工作时间', 'workingTime'],
  ['电源电压', 'batteryVoltage'],
  ['工作温度', 'operationTemperature'],
  ['当月发送流量', 'sendFlow'],
  ['当月接受流量', 'receiveFlow'],
  ['协议版本号', 'protocolVersion'],
]
