/** What is known of the province's monitoring devices beside their place. Nothing here changes: they are only read. */
import { picker, random, timeText } from '../../kit'
import { province, type Device } from '../../province'
import { deviceTypes } from '../../province/devices'
import { height } from '../../province/land'
import { toPlane } from '../../province/plane'
import { towerOf } from '../grid/state'

export const hour = 3_600_000

export const deviceById = (id: unknown) => province.devices.find((device) => device.id === id)

export const typeName = (type: string) => deviceTypes.find(([code]) => code === type)?.[1] ?? ''

interface DeviceFilter {
  /** One code, or several with commas */
  type?: unknown
  /** A city company's `pmsId` */
  unit?: unknown
  voltage?: unknown
  line?: unknown
  tower?: unknown
}

/** In storage order; an empty filter matches everything. */
export const devicesWith = ({ type, unit, voltage, line, tower }: DeviceFilter) =>
  province.devices.filter(
    (device) =>
      (!type || String(type).split(',').includes(device.type)) &&
      (!unit || unit === device.line.city.pmsId) &&
      (!voltage || voltage === device.line.voltage.code) &&
      (!line || line === device.line.id) &&
      (!tower || tower === device.tower.id),
  )

export const onlineAmong = (devices: Device[]) => devices.filter(({ online }) => online).length

/** The units, lines or towers that some devices are on, each once */
export const distinct = <T>(devices: Device[], of: (device: Device) => T) => [...new Set(devices.map(of))]

/** Devices report every ten minutes. One that is offline stopped some days ago. */
export function lastReport(device: Device) {
  const now = Date.now()
  if (device.online) return now - (now % (hour / 6))
  return new Date(now).setHours(0, 0, 0, 0) - Math.ceil(random(`silent ${device.id}`)() * 200) * hour
}

export const lastReportText = (device: Device) => timeText(0, lastReport(device))

/** Millimetres of ice that a tower is designed for */
function designIceAt(altitude: number) {
  if (altitude > 900) return 20
  return altitude > 500 ? 15 : 10
}

export function factsOf({ id, tower }: Device) {
  const rng = random(`device ${id}`)
  const pick = picker(rng)
  const altitude = Math.round(Math.max(35, 520 + 620 * height(...toPlane([tower.lng, tower.lat]), 2)))
  return {
    maker: pick(['云岭智电科技公司', '衡光科技公司', '楚泽传感技术公司', '长河电气公司']),
    source: pick(['省级接入网关', '厂家平台转发']),
    protocol: pick(['I1规约', 'I2规约', 'MQTT']),
    since: `${2018 + Math.floor(rng() * 7)}-${pick(['03', '05', '09', '11'])}-${10 + Math.floor(rng() * 18)}`,
    /** Whether it reports over the company's own network */
    intranet: rng() < 0.7,
    altitude,
    designIce: designIceAt(altitude),
    designWind: altitude > 700 ? 30 : 27,
  }
}

/** A device as the lists of its type name it */
export const listRow = (device: Device) => ({
  key_id: device.id,
  equip_code: device.code,
  equip_name: device.name,
  running_tower_id: device.tower.id,
  xlmc: device.line.fullName,
  gtbh: device.tower.number,
  dydj: device.line.voltage.name,
  ywdwName: device.line.city.name,
  manufactory_name: factsOf(device).maker,
  run_date: factsOf(device).since,
  update_time: lastReportText(device),
  use_flag: device.online ? 0 : 1,
})

/** Its row in the general ledger */
export function ledgerRow(device: Device) {
  const { line, tower } = device
  const { maker, source, protocol, since } = factsOf(device)
  return {
    keyId: device.id,
    equipCode: device.code,
    equipName: device.name,
    equipTypeName: typeName(device.type),
    runningTowerId: tower.id,
    ssdsmc: line.city.name,
    volageName: line.voltage.name,
    lineName: line.fullName,
    sbmc: tower.number,
    manufactoryName: maker,
    dataFromName: source,
    commruleId: protocol,
    runDate: `${since} 00:00:00`,
    useFlagName: device.online ? '在线' : '离线',
  }
}

/** The records of a device and of its tower, as the services of all kinds keep them */
export function bookOf(device: Device) {
  const { line, tower } = device
  const { maker, source, since, altitude, designIce, designWind } = factsOf(device)
  const material = towerOf(line, tower).GTCZ
  return {
    tower: [
      {
        dydj: line.voltage.name,
        ywdw: line.city.name,
        gtbh: tower.number,
        GTCZ: material,
        HBGD: altitude,
        SJFBHD: designIce,
        SJZDFS: designWind,
      },
    ],
    equip: [
      {
        equipName: device.name,
        equipCode: device.code,
        equip_code: device.code,
        equipType: typeName(device.type),
        manufactoryName: maker,
        maintenanceUnit: line.city.name,
        dataFrom: source,
        run_date: since,
        lastUploadTime: lastReportText(device),
        gtbh: tower.number,
        running_TOWER_DYDJ: line.voltage.name,
        running_TOWER_YWDWMC: line.county.name,
        tower_GTCZ: material,
        tower_TYRQ: line.since || null,
        tower_SBBM: tower.id,
        tower_HBGD: altitude,
        tower_ZGMS: designWind / 10,
        tower_SJZDFS: designWind,
      },
    ],
  }
}
