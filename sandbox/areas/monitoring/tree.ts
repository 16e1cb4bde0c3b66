/** The tree of units, lines, towers and devices of a type, and the lists that it filters. */
import { endpoints, ok, paged, type Fields, type Services } from '../../kit'
import { province, type Device } from '../../province'
import { devicesWith, distinct, factsOf, lastReport, ledgerRow, listRow, onlineAmong } from './state'
import { airAt, latest, onPhases, sides, thermometers, type Sensor } from './measures'

/**
 * Online devices come before the total: three online out of five read "(3/5)".
 */
const counted = (name: string, devices: Device[]) => `${name}(${onlineAmong(devices)}/${devices.length})`

/** `intranetType` is 0 for the company's own network and 1 for the public one. */
const inTree = ({ equipType, cityCode, dydj, lineId, intranetType }: Fields) =>
  devicesWith({ type: equipType, unit: cityCode, voltage: dydj, line: lineId }).filter(
    (device) => !intranetType || factsOf(device).intranet === (intranetType === '0'),
  )

export function tree(services: Services) {
  const { get, both } = endpoints(services, '/kavoSdgz')

  // Units without a matching device are left out, but the root is sent even when its count is 0/0.
  // Each level names its parent in `pid`: root "0", then the city's `pmsId`, the line, the tower
  // and the device.
  both('common/getRateLineTowerTreeOneLevel', (fields) => {
    const devices = inTree(fields)
    const units = province.cities.flatMap((city) => {
      const own = devices.filter(({ line }) => line.city === city)
      return own.length ? [{ id: city.pmsId, pid: '0', name: counted(city.name, own), officeLevel: '2' }] : []
    })
    return ok([{ id: '0', pid: '', name: counted('全省', devices), officeLevel: '1' }, ...units])
  })

  // Applies the same filters as the level above, so the counts of a unit's lines add up to the
  // unit's own, provided the request repeats the same fields.
  get('common/getLowerLevelTreeByOneLevel', (fields) => {
    const devices = inTree(fields)
    return ok(
      distinct(devices, ({ line }) => line).map((line) => ({
        id: line.id,
        pid: line.city.pmsId,
        name: counted(
          line.fullName,
          devices.filter((device) => device.line === line),
        ),
        officeLevel: '3',
        dydj: line.voltage.code,
        xlxz: '1',
      })),
    )
  })

  // Two levels in one flat list. The towers are drawn from the same devices that follow them, so
  // no device lacks its parent.
  get('common/getLowerLevelTreeByLine', (fields) => {
    const devices = inTree(fields)
    const towers = distinct(devices, ({ tower }) => tower).map(({ id, lineId, number }) => ({
      id,
      pid: lineId,
      name: province.line(lineId)!.fullName + number,
      officeLevel: '5',
    }))
    return ok([
      ...towers,
      ...devices.map(({ id, tower, name }) => ({ id, pid: tower.id, name, officeLevel: '6' })),
    ])
  })

  // A fixed `type` overrides whatever type the request names; only a list registered with
  // undefined reads `equip_type_id`. The extra fields are spread last and would win over a row
  // field of the same name.
  const list = (
    path: string,
    type: string | undefined,
    extraFields: (device: Device) => object = () => ({}),
  ) =>
    get(path, (fields) => {
      const { ssds: unit, line_id: line, tower_id, running_tower_id, equip_type_id } = fields
      // The tower is accepted under two names, `tower_id` first. Filters that are absent match
      // everything, so a bare request lists all devices of the type.
      const devices = devicesWith({
        type: type ?? equip_type_id,
        unit,
        line,
        tower: tower_id ?? running_tower_id,
      })
      return paged(devices, fields, (device) => ({ ...listRow(device), ...extraFields(device) }))
    })
  // Compares the plain numbers from `latest`, which carry no unit, over both sides. It needs at
  // least one sensor, as the maximum of none is -Infinity.
  const highest = (device: Device, sensorsOf: (side: string) => Sensor[]) =>
    Math.max(...sides.flatMap(sensorsOf).map((one) => latest(device, one)))

  list('allEquip/page', undefined)
  // An offline device gets -99, which keeps this column numeric, whereas the wave and weather
  // lists leave theirs empty. `sensor_all` counts installed thermometers whether or not the device
  // is online: 12 on a three-phase line, 8 on a DC one.
  list('temperature/page', '001', (device) => ({
    temperature_max: device.online ? highest(device, (side) => thermometers(device, side)) : -99,
    temperature_max_time: `${listRow(device).update_time}.0`,
    sensor_all: sides.flatMap((side) => thermometers(device, side)).length,
  }))
  list('wave/page', '004', (device) => ({
    amplitude_max: device.online ? highest(device, (side) => onPhases(device, '舞动幅值', side)) : '',
    frequency_max: device.online ? highest(device, (side) => onPhases(device, '舞动频率', side)) : '',
  }))
  // The air is read at the last report, the same moment as in `weatherOf`, so an online station
  // shows the same figures in the list and on its page.
  list('index/secondfloor/meteorologyMonitorEquipList', '009', (device) => {
    const { humidity, gust } = airAt(device, lastReport(device))
    return device.online ? { humidity, max_windspeed: gust } : { humidity: '', max_windspeed: '' }
  })

  get('equip/equip/page', (fields) => {
    const { equipTypeId: type, ywdw: unit, dydjs: voltage, runningTowerId: tower } = fields
    // The texts match as case-sensitive parts of the code, name and line, and all three must hold.
    // An absent one falls back to the empty string, which every text includes.
    const devices = devicesWith({ type, unit, voltage, tower }).filter(
      ({ code, name, line }) =>
        code.includes(fields.equipCode ?? '') &&
        name.includes(fields.equipName ?? '') &&
        line.fullName.includes(fields.lineName ?? ''),
    )
    return paged(devices, fields, ledgerRow)
  })
}
