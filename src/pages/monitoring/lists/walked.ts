/** The lists that are put together tower by tower: the requests for one tower, and the card built from them. */
import { platform } from '@/app/services/backends'
import { withUnit } from '@/components/records/rows'
import { bothSides, deviceToday, galloping, gallopGroups, greatest, latestWeather } from '../api'
import { equipTowerBook, towerRows, type Entry } from '@/components/devices/ledger'
import { before, joined, placeAndLabel, textOf } from '@/components/devices/names'
import { timeLabel, gallopRows, measured, weatherRows, type WalkedKind } from './kinds'

/**
 * Means that the answer came and holds no such value. A request that failed is shown differently,
 * so the two must not be merged.
 */
const none = '无'
/** In place of a value whose request has failed: the device's own page doesn't ask again. */
const unread = '未能读取'

/**
 * One list serves both `pollutionTexts` and `allUnread`, so the row has the same fields whether
 * the reading arrived or not.
 */
const pollution = ['esdd', 'nsdd', 'dailyMaxTemp', 'dailyMinTemp', 'dailyMaxHum', 'dailyMinHum', 'lastTime']

/** Values as display strings */
const towerTexts = (tower: Entry = {}) =>
  Object.fromEntries(
    towerRows.map(([, field, unit]) => [field, withUnit(tower[String(field)], unit) || none]),
  )
/**
 * `||` lets an empty text count as absent too, which `??` would pass on as a blank.
 */
const pollutionTexts = (latest: Entry) =>
  Object.fromEntries(pollution.map((field) => [field, textOf(latest[field]) || none]))
const allUnread = (fields: unknown[]) => Object.fromEntries(fields.map((field) => [field, unread]))

/**
 * Each `cardAt` sends its requests through `attempt`, one after another, and treats a missing
 * result as a request that failed. One failure therefore costs its own rows and not the whole
 * card, except in the weather list, which needs the device's record.
 */
export const walkedKinds: Record<string, WalkedKind> = {
  wireTemp: {
    title: '导线测温',
    equipType: '001',
    async cardAt(device, attempt) {
      const records = await attempt(equipTowerBook('state/wireTemperature', { query: device }))
      // The sensors are counted here, so the signals are asked for as one very large page; with a
      // normal page size the count would stop at that page.
      const signals = await attempt(
        platform.rows<Entry>('equip/signal/findSignalList', {
          json: { pageNo: 1, pageSize: 9999, params: { equip_id: device.equip_id } },
        }),
      )
      const sides = await attempt(bothSides('state/wireTemperature', { method: 'POST', query: device }))

      // Three outcomes: no answer gives an empty name, an answer without a name gives "无", and
      // otherwise the name itself is used.
      const equipName = records ? textOf(records.equip?.equipName ?? none) : ''
      // The list starts with -99 so that it is never empty, and `measured` is given the same
      // figure below. Readings of 21 and 35 give 35; no readings give -99. Change both figures
      // together.
      const hottest = greatest([-99, ...(sides?.big ?? []).map(({ value }) => value)])
      // Stays undefined when the signals could not be read, which differs from 0, the count when
      // none has status 1. The status is compared as text, so its type in the answer doesn't
      // matter.
      const sensors = signals?.filter(({ signal_status }) => textOf(signal_status) === '1').length
      return {
        ...placeAndLabel(equipName),
        rows: [
          ['最高温度:', measured(hottest, '℃', -99)],
          ['传感器数量:', measured(sensors, '个', 0)],
          ['运维单位:', records && (records.tower?.ywdw ?? none)],
        ],
        when: records && timeLabel(records.equip?.lastUploadTime ?? none, '上送'),
        opens: [
          'wireTempDetail',
          { query: { ...device, equipName, equipCode: textOf(records?.equip?.equipCode) } },
        ],
      }
    },
  },

  weatherMicro: {
    title: '气象监测',
    equipType: '009',
    async cardAt(device, attempt) {
      // `deviceToday` goes into this query only; the latest weather is asked for with the plain
      // device.
      const equip = (await attempt(equipTowerBook('weather', { query: deviceToday(device) })))?.equip
      const latest = await attempt(latestWeather(device))
      // Without the device's record there is nothing to name or open, so the tower gets no card. A
      // failed weather request alone doesn't lead here: the card is then built from an empty
      // reading.
      if (!equip) return
      // Takes the field names of a row of the paged weather list, because both lists open the same
      // page with a `record`.
      const record = {
        key_id: device.equip_id,
        running_tower_id: device.tower_id,
        equip_name: equip.equipName ?? none,
        equip_code: equip.equip_code ?? '',
      }
      return {
        ...placeAndLabel(record.equip_name),
        rows: [...weatherRows(latest ?? {}), ['生产厂家:', equip.manufactoryName ?? none]],
        when: timeLabel(equip.tower_TYRQ ?? none, '投运'),
        opens: ['weatherList', { record }],
      }
    },
  },

  linedance: {
    title: '导线舞动',
    equipType: '004',
    async cardAt(device, attempt) {
      const records = await attempt(equipTowerBook('state/wireWave', { query: device }))
      // An empty list in place of a failed request lets the steps below run unchanged and find no
      // figures.
      const sides = (await attempt(galloping(device))) ?? []

      const equipName = textOf(records?.equip?.equipName)
      // Flattens the groups of at most two sides into one list, so that each maximum is taken over
      // the whole device. A group that a side lacks stays as undefined and is dropped by the
      // filter: `Number(undefined)` is NaN, and NaN >= 0 is false. Of -1, 3 and undefined, only 3
      // remains.
      const groups = sides.slice(0, 2).flatMap((side) => gallopGroups.map((group) => side[group]))
      // Neither can be below zero: such a figure is no measurement.
      const largest = (of: 'maxAmplitude' | 'maxFrequency') =>
        greatest(groups.map((group) => group?.[of]?.value).filter((value) => Number(value) >= 0))
      return {
        ...placeAndLabel(equipName),
        rows: gallopRows(largest('maxAmplitude'), largest('maxFrequency')),
        opens: ['linedanceDetail', { query: { ...device, equipName } }],
      }
    },
  },

  insulator: {
    title: '绝缘子污秽',
    equipType: '008',
    allUnits: '运维单位',
    async cardAt(device, attempt) {
      // The pollution devices are read through the wire temperature address, and the type list
      // narrows it to them. `device` is spread last, so a field of the same name in it would win.
      const records = await attempt(
        equipTowerBook('state/wireTemperature', { query: { equip_type_list: '008', ...device } }),
      )
      const latest = await attempt(
        platform.read<Entry>('pollutedInsulator/getRealTimeInformation', {
          app: false,
          query: { equipId: device.equip_id },
        }),
      )

      // Later spreads win: the device's own record overrides the tower's texts, and the pollution
      // reading overrides both. The two requests fail independently, and each failure marks just
      // its own fields as unread.
      const row: Entry = {
        ...device,
        ...(records
          ? {
              lineName: before(records.equip?.equipName, '#'),
              ...towerTexts(records.tower),
              ...records.equip,
            }
          : allUnread([
              'equipName',
              'manufactoryName',
              'maintenanceUnit',
              ...towerRows.map(([, field]) => field),
            ])),
        ...(latest ? pollutionTexts(latest) : allUnread(pollution)),
      }
      // The place stays empty after a failed record request, because the row then has no line name
      // and its other parts may hold the failure text. The complete row travels in the query, so
      // the detail page shows the same texts as the card.
      return {
        place: records ? joined(row.lineName, row.gtbh, '-', row.equipType) : '',
        rows: [
          ['生产厂家:', row.manufactoryName],
          ['运维单位:', row.maintenanceUnit],
          ['电压等级:', row.dydj],
          ['最大温度:', row.dailyMaxTemp],
          ['等值附盐密度:', row.esdd],
          ['最后上送时间:', row.lastTime],
        ],
        opens: ['insulatorDetail', { query: row }],
      }
    },
  },
}
