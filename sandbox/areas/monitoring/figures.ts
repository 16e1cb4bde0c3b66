/** The statistics and the register of all devices. */
import { endpoints, ok, paged, type Paged, type Services } from '../../kit'
import { province, type Device, type Line } from '../../province'
import { deviceTypes } from '../../province/devices'
import { takesPictures } from '../alarms/cameras'
import { channels } from '../channels/state'
import { colors } from '../grid/state'
import { latestPicture } from './icing'
import { withDevice } from './latest'
import {
  devicesWith,
  distinct,
  factsOf,
  lastReport,
  lastReportText,
  ledgerRow,
  onlineAmong,
  typeName,
} from './state'
import { iceAt, latest, onPhases, sides, thermometers, tiltSensors, type Sensor } from './measures'

/**
 * Rounded to one decimal: 1 of 3 gives 333 / 10 = 33.3. An empty whole gives 0 instead of NaN.
 */
const percent = (part: number, all: number) => (all ? Math.round((part / all) * 1000) / 10 : 0)

/** Columns of very different heights are drawn by their logarithm. */
const logarithm = (count: number) => Number(Math.log2(count + 1).toFixed(2))

/**
 * Splits the rows into parallel lists, where one index means the same row in each. A row of 3 out
 * of 4 gives 4 in y1List, 3 in y2List and 75 in y3List; the columnar lists hold 3 and the
 * remaining 1, which add up to the whole.
 */
function shares(rows: [name: string, part: number, all: number][]) {
  return {
    xList: rows.map(([name]) => name),
    y1List: rows.map(([, , all]) => all),
    y2List: rows.map(([, part]) => part),
    y3List: rows.map(([, part, all]) => percent(part, all)),
    columnarY1List: rows.map(([, part]) => part),
    columnarY2List: rows.map(([, part, all]) => all - part),
  }
}

/**
 * The share of towers that carry a device. Towers are compared as objects, so the lines and
 * devices must refer to the same ones; several devices on a tower count once.
 */
function coverage(groups: [name: string, lines: Line[]][]) {
  const covered = new Set(province.devices.map(({ tower }) => tower))
  const rows = groups.map(([name, lines]): [string, number, number] => {
    const towers = lines.flatMap((line) => line.towers)
    return [name, towers.filter((tower) => covered.has(tower)).length, towers.length]
  })
  // Groups without towers are left out rather than shown as 0 percent.
  return ok(shares(rows.filter(([, , all]) => all)))
}

/**
 * The sign has to go first, because parseInt would return NaN for "±800kV"; it stops by itself at
 * the unit.
 */
const kilovolts = ({ name }: { name: string }) => parseInt(name.replace('±', ''))
/**
 * The limit is inclusive: 330 keeps the 330 kV level, and 0 keeps all levels.
 */
const linesByVoltage = (least: number) =>
  province.voltages
    .filter((voltage) => kilovolts(voltage) >= least)
    .map((voltage): [string, Line[]] => [
      voltage.name,
      province.lines.filter((line) => line.voltage === voltage),
    ])

/**
 * Without sensors the maximum is -Infinity, which lies beyond no limit, so such a device does not
 * warn.
 */
const highest = (device: Device, sensors: Sensor[]) => Math.max(...sensors.map((one) => latest(device, one)))
const hottest = (device: Device) =>
  highest(
    device,
    sides.flatMap((side) => thermometers(device, side)),
  )

/** Beyond these a device warns. */
const limits: Record<string, (device: Device) => boolean> = {
  '001': (device) => hottest(device) > 60,
  '002': (device) => iceAt(device, lastReport(device)) >= 5,
  '004': (device) => highest(device, onPhases(device, '舞动幅值', sides[0])) > 0.5,
  '005': (device) => highest(device, tiltSensors(device, '横线倾斜度')) > 3,
}
/**
 * The keys become the beginnings of the answer's field names, such as towerNum and lineOnlineRate,
 * so renaming one changes what the client receives.
 */
const classes = { tower: '005,008,009', line: '001,002,004,006,013,015', terminal: '014' }

/**
 * The counts are made inside the handlers, so each request reads the current devices and nothing
 * has to be refreshed.
 */
export function figures(services: Services) {
  const dashboard = endpoints(services, '/kavoIndex/index')
  const platform = endpoints(services, '/kavoSdgz/index')
  const byType = () =>
    deviceTypes.map(([code, name]) => ({ code, name: `${name}装置`, all: devicesWith({ type: code }) }))

  dashboard.get('firstfloor/deviceinfooverview', () =>
    ok({ equipSum: province.devices.length, denseThroughpath: channels.length }),
  )

  dashboard.get('firstfloor/nonmenonfeelandjuge', () => {
    const entries = Object.entries(classes).flatMap(([name, type]) => {
      const all = devicesWith({ type })
      // Only online devices can warn, and types without an entry in limits count in the other
      // figures but never here. The terminal class holds just type 014, which has no limit, so its
      // warnings are always 0.
      return [
        [`${name}Num`, all.length],
        [`${name}OnlineNum`, onlineAmong(all)],
        [`${name}OnlineRate`, percent(onlineAmong(all), all.length)],
        [`${name}WarnNum`, all.filter((device) => device.online && limits[device.type]?.(device)).length],
      ]
    })
    return ok(Object.fromEntries(entries))
  })

  dashboard.get('secondfloor/detectionequiptype', () =>
    ok({ equipTypeCount: byType().map(({ name, all }) => ({ type_name: name, equipNum: all.length })) }),
  )
  dashboard.get('secondfloor/detectionequipunit', ({ equipType }) =>
    ok(
      shares(
        province.cities.map(({ name, pmsId }) => {
          const all = devicesWith({ type: equipType, unit: pmsId })
          return [name, onlineAmong(all), all.length]
        }),
      ),
    ),
  )

  dashboard.get('secondfloor/getMjtdNum', () => coverage(channels.map(({ name, lines }) => [name, lines])))
  platform.get('secondfloor/getAllVoltageNum', () => coverage(linesByVoltage(0)))
  platform.get('secondfloor/getUhvNum', () => coverage(linesByVoltage(330)))

  dashboard.get('secondfloor/monitoringByVoltage', () => {
    const types = byType()
    // The colour belongs to the voltage's place in the full list. Empty levels are therefore
    // dropped only in the answer below; dropping them before this step would shift the colours.
    const levels = province.voltages.map((voltage, index) => {
      // One group for each device type, in the order of EquipNum, so that the positions in list
      // and onlineList match the types there.
      const own = types.map(({ all }) => all.filter(({ line }) => line.voltage === voltage))
      const [list, onlineList] = [own.map(({ length }) => length), own.map(onlineAmong)]
      // One is added before the logarithm, so 0 devices give 0 and 7 give 3.
      const heights = { loglist: list.map(logarithm), logOnlineList: onlineList.map(logarithm) }
      return { name: voltage.name, color: colors[index], list, onlineList, ...heights }
    })
    return ok({
      EquipNum: types.map(({ name, code, all }) => ({ name, code, value: all.length })),
      OnlineEquipNum: types.map(({ all }) => ({ value: onlineAmong(all) })),
      dydj: levels.filter(({ list }) => list.some(Boolean)),
    })
  })
  // Each type's list follows the order of the cities in equipUnitList; the numbers carry no unit
  // of their own, so both must run over the same cities.
  dashboard.get('secondfloor/ontologyStateUnit', () =>
    ok({
      equipUnitList: province.cities.map(({ name, pmsId }) => ({
        unit: name,
        num: devicesWith({ unit: pmsId }).length,
      })),
      equipTypeList: deviceTypes.map(([type, name]) => ({
        name,
        list: province.cities.map(({ pmsId }) => devicesWith({ type, unit: pmsId }).length),
      })),
    }),
  )
  // The hottest reading is taken once per device and used for both the order and the answer, so
  // the two cannot disagree.
  dashboard.get('secondfloor/temperatureTopFive', () =>
    ok(
      devicesWith({ type: '001' })
        .filter(({ online }) => online)
        .map((device) => ({ name: device.name, temperature: hottest(device), time: lastReportText(device) }))
        .sort((a, b) => b.temperature - a.temperature)
        .slice(0, 5),
    ),
  )
}

export function register(services: Services) {
  const { get, post } = endpoints(services, '/kavoSdgz/index/thirdfloor')

  // The units are always offered in full, while voltages and types shrink to those found among the
  // devices of the current choice. The voltages are filtered from the province's list, which keeps
  // its order rather than that of the devices.
  get('getEquipQueryParam', ({ ywdw, dydj }) => {
    const devices = devicesWith({ unit: ywdw, voltage: dydj })
    const voltages = distinct(devices, ({ line }) => line.voltage)
    return ok({
      ywdw: province.cities.map(({ pmsId, name }) => ({ key: pmsId, value: name })),
      dydj: province.voltages
        .filter((one) => voltages.includes(one))
        .map(({ code, name }) => ({ key: code, value: name })),
      zzlx: distinct(devices, ({ type }) => type).map((key) => ({ key, value: typeName(key) })),
    })
  })

  // The days are those of the last report.
  post<Paged>('getEquipByType', (body) => {
    // An empty code is contained in every code, so it filters nothing; String below also accepts a
    // code sent as a number.
    const { equipType: type, ywdw: unit, dydj: voltage, code = '', startDate, endDate } = body.params ?? {}
    const devices = devicesWith({ type, unit, voltage }).filter((device) => {
      // Days are compared as text, which follows the calendar only while the year comes first and
      // months and days have two digits. Both ends are inclusive; a missing end is replaced by the
      // device's own day, which always passes.
      const reported = lastReportText(device).slice(0, 10)
      return (
        device.code.includes(String(code)) &&
        reported >= (startDate || '') &&
        reported <= (endDate || reported)
      )
    })
    return paged(devices, body, (device) => {
      const row = ledgerRow(device)
      return {
        keyId: row.keyId,
        ywdw: row.ssdsmc,
        dydj: row.volageName,
        ssgt: row.lineName + row.sbmc,
        zzmc: row.equipName,
        sccj: row.manufactoryName,
        zzbm: row.equipCode,
        yxzt: row.useFlagName,
        tyrq: factsOf(device).since,
        sszhsssj: lastReportText(device),
      }
    })
  })

  get(
    'getEquipDetails',
    withDevice((device) => {
      const row = ledgerRow(device)
      // The entries keep the order written here, which becomes the order of the rows. The picture
      // row exists only for devices that take pictures, since spreading false adds nothing;
      // without a picture yet, the row stays with null.
      return Object.entries({
        装置名称: row.equipName,
        装置编码: row.equipCode,
        装置类型: row.equipTypeName,
        所属杆塔: row.lineName + row.sbmc,
        运维单位: row.ssdsmc,
        生产厂家: row.manufactoryName,
        接入来源: row.dataFromName,
        最后上送时间: lastReportText(device),
        ...(takesPictures(device) && {
          图片路径: latestPicture(device)?.key ?? null,
        }),
      }).map(([name, value]) => ({ name, value }))
    }),
  )
}
