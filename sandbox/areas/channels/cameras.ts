/** The micro-cameras: their records, their numbers, and the command to take a picture. */
import { endpoints, ok, refused, timeText, type Services, type World } from '../../kit'
import { province, type Device } from '../../province'
import { capturesOf } from '../alarms/cameras'
import { withDevice } from '../monitoring/latest'
import {
  bookOf,
  deviceById,
  devicesWith,
  factsOf,
  hour,
  lastReport,
  lastReportText,
  onlineAmong,
} from '../monitoring/state'
import { airAt } from '../monitoring/measures'
import { videoCameras } from './video'

/**
 * Joins the device's ledger entry with figures computed from its last report, so an offline device
 * shows the values of the time when it last reported.
 */
function recordOf(device: Device) {
  const { intranet, since } = factsOf(device)
  const last = lastReport(device)
  // The day of the month of the last report stands for the days worked this month. A report on the
  // 12th gives 288 working hours, 168 for `sendFlow` and 12 for `receiveFlow`.
  const days = new Date(last).getDate()
  return {
    equip: {
      ...bookOf(device).equip[0],
      equipTypeId: device.type,
      runningTowerCode: device.tower.number,
      commruleName: intranet ? '4G专网' : '4G公网',
      simNo: `1440${device.code}`,
    },
    realtime: {
      clocktimeStamp: lastReportText(device),
      connectionState: device.online ? 0 : 1,
      totalWorkingTime: Math.round((last - Date.parse(since)) / hour),
      workingTime: days * 24,
      batteryVoltage: device.online ? 12.6 : 10.4,
      operationTemperature: airAt(device, last).temperature,
      sendFlow: days * 14,
      receiveFlow: days,
      protocolVersion: 'V3.2',
    },
  }
}

/**
 * A percentage with one decimal: two of three online give 666.67, rounded to 667 and divided to
 * 66.7. An empty list is divided by 1 instead of 0, which would give NaN.
 */
const rateOf = (devices: Device[]) => Math.round((onlineAmong(devices) / (devices.length || 1)) * 1000) / 10

function figures() {
  const micro = devicesWith({ type: '010' })
  // Only voltages that have micro-cameras make it onto the axis, and video cameras are not part of
  // these figures.
  const levels = province.voltages
    .map(({ name, code }) => ({ name, own: devicesWith({ type: '010', voltage: code }) }))
    .filter(({ own }) => own.length)
  // Keeps an empty list for a company without devices, so that the counts and rates line up with
  // the company names on the x axis.
  const byUnit = (devices: Device[]) =>
    province.cities.map((city) => devices.filter(({ line }) => line.city === city))
  const counts = (devices: Device[]) => byUnit(devices).map(({ length }) => length)
  // The totals and online rates by company cover both sorts of camera, unlike the rates by voltage
  // above.
  const all = [...micro, ...videoCameras]
  return ok({
    visualDeviceMap: { allEquipVideoNum: `${micro.length},${videoCameras.length}` },
    visualEquipOnlineStatistics: {
      xAxis: levels.map(({ name }) => name),
      yAllNumAxis: levels.map(({ own }) => own.length),
      yOnlineNumAxis: levels.map(({ own }) => onlineAmong(own)),
      yOnlineRateAxis: levels.map(({ own }) => rateOf(own)),
    },
    visualEquipNumGroupByYwdw: {
      xAxis: province.cities.map(({ name }) => name),
      ySpNumAxis: counts(videoCameras),
      yWpNumAxis: counts(micro),
      yAllNumAxis: counts(all),
      yOnlineRateAxis: byUnit(all).map(rateOf),
    },
  })
}

export function cameras(services: Services, world: World) {
  const { get, post } = endpoints(services)
  get('kavoIndex/index/secondfloor/channelVisual', figures)
  get(
    'kavoSdgz/device/basRunningTower/runningTowerInfoByEquipId',
    withDevice((device) => bookOf(device).tower),
  )
  // `withDevice` returns a handler that reads `equip_id`, so the request's `keyId` is passed on
  // under that name.
  post('kavoSdgz/holographic/visual/equipmentLedger', ({ keyId }) =>
    withDevice(recordOf)({ equip_id: keyId }),
  )

  // One lens looks ahead and one back; none has a third.
  post('kavoEquip/command/ic', ({ equipId, channelNo }) => {
    // An unknown device and an offline one get the same refusal, and it comes before the channel
    // is checked.
    const device = deviceById(equipId)
    if (!device?.online) return refused('装置不在线，指令下发失败')
    if (!['1', '2'].includes(channelNo)) return refused('该装置没有此通道')
    // The new picture goes to the front of the shared captures, ahead of the earlier ones. Its key
    // contains a fresh id, so two pictures taken in the same second stay distinct.
    capturesOf(world).unshift({ device, at: timeText(), key: `device/${device.id}/${world.newId('c')}` })
    return ok(null, { msg: '抓拍指令下发成功' })
  })
}
