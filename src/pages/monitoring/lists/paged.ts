/** The lists that the platform pages: what each requests, what its cards show and where they lead. */
import { platform } from '@/app/services/backends'
import type { Fields } from '@/app/services/http'
import { shortPage } from '@/components/loading/paged-list'
import type { Entry } from '@/components/devices/ledger'
import { joined, onlineState, placeAndLabel, textOf, type Value } from '@/components/devices/names'
import type { TreeChoice } from '@/components/devices/tree'
import { timeLabel, gallopRows, measured, weatherRows, type DeviceCard, type PagedKind } from './kinds'

/**
 * The same figure goes into the request and on to `shortPage`, so a page is measured against the
 * length that was asked for.
 */
const pageSize = 12

/**
 * Makes the `page` function of a kind. `filters` runs on each request, so it sees the choice of
 * that moment, and its fields are spread last, so one named `pageNo` or `pageSize` would replace
 * the paging.
 */
const pagesOf =
  (path: string, filters: (chosen: TreeChoice) => Fields, app = true): PagedKind['page'] =>
  async (pageNo, chosen) =>
    shortPage(
      await platform.ask<Entry[]>(path, { app, query: { pageNo, pageSize, ...filters(chosen) } }),
      pageSize,
    )

/**
 * The tree's choice under the field names that several of the endpoints share. The weather list
 * wants the tower as `running_tower_id` and the terminals use other names altogether, so those two
 * map the choice themselves.
 */
const byPlace = ({ city, line, tower }: TreeChoice) => ({
  ssds: city.value,
  line_id: line.value,
  tower_id: tower.value,
})

/**
 * The device's page gets its whole identity from this query. The tower comes from
 * `running_tower_id` but travels as `tower_id`, the name that the tower-by-tower lists use for it
 * too.
 */
const toDevice = (route: RouteName, row: Entry): DeviceCard['opens'] => [
  route,
  {
    query: {
      equip_id: textOf(row.key_id),
      tower_id: textOf(row.running_tower_id),
      equipName: textOf(row.equip_name),
      equipCode: textOf(row.equip_code),
    },
  },
]

/** A type that has no list of its own at the platform */
const general = (
  title: string,
  equipType: string,
  route: RouteName,
  labelOf = (name: Value) => placeAndLabel(name).label,
): PagedKind => ({
  title,
  equipType,
  page: pagesOf('allEquip/page', (chosen) => ({ ...byPlace(chosen), equip_type_id: equipType })),
  // The place is built from the row's own line and tower fields, and the device's name serves for
  // the label alone. That is why `labelOf` can be swapped without touching the place.
  card: (row) => ({
    place: joined(row.xlmc, row.gtbh),
    label: labelOf(row.equip_name),
    state: onlineState(row.use_flag),
    rows: [
      ['电压等级:', row.dydj],
      ['运维单位:', row.ywdwName],
    ],
    when: timeLabel(row.update_time, '上送'),
    opens: toDevice(route, row),
  }),
})

/**
 * The keys equal the route names of the list pages, so a key and its route have to change
 * together. The tilt list has its own label rule, which drops everything up to the first hyphen:
 * "A-B-C" becomes "B-C", and a name without a hyphen leaves an empty label.
 */
export const pagedKinds: Record<string, PagedKind> = {
  towerTiltList: general('杆塔倾斜', '005', 'towerTileDea', (name) =>
    textOf(name).split('-').slice(1).join('-'),
  ),
  smartSpacer: general('智能间隔棒', '015', 'spacerDeatil'),
  stateBall: general('综合状态检测球', '013', 'ballDeatile'),

  wireTempNew: {
    title: '导线测温',
    equipType: '001',
    page: pagesOf('temperature/page', byPlace),
    // The time is shown only with a temperature, since it is the time of that maximum and says
    // nothing without it. Fractions of a second are cut at the first dot: "08:30:00.0" becomes
    // "08:30:00".
    card: (row) => ({
      ...placeAndLabel(row.equip_name),
      state: onlineState(row.use_flag),
      rows: [
        ['最高温度:', measured(row.temperature_max, '℃', -99)],
        ['传感器数量:', measured(row.sensor_all, '个', 0)],
        ['运维单位:', row.ywdwName],
      ],
      when: textOf(row.temperature_max) && timeLabel(textOf(row.temperature_max_time).split('.')[0], '上送'),
      opens: toDevice('wireTempDetail', row),
    }),
  },

  linedanceNew: {
    title: '导线舞动',
    equipType: '004',
    page: pagesOf('wave/page', byPlace),
    // The row already holds the maxima, whereas the tower-by-tower list of the same type has to
    // work them out from single groups. This card carries no time.
    card: (row) => ({
      ...placeAndLabel(row.equip_name),
      state: onlineState(row.use_flag),
      rows: gallopRows(row.amplitude_max, row.frequency_max),
      opens: toDevice('linedanceDetail', row),
    }),
  },

  weatherMicroNew: {
    title: '气象监测',
    equipType: '009',
    page: pagesOf('index/secondfloor/meteorologyMonitorEquipList', ({ city, line, tower }) => ({
      ssds: city.value,
      line_id: line.value,
      running_tower_id: tower.value,
    })),
    // The weather page receives the whole row as `record` and not a query of single fields. The
    // tower-by-tower weather list builds a record with the same field names, so renaming one here
    // affects both.
    card: (row) => ({
      ...placeAndLabel(row.equip_name),
      state: onlineState(row.use_flag),
      rows: [...weatherRows(row), ['生产厂家:', row.manufactory_name]],
      when: timeLabel(row.run_date, '投运'),
      opens: ['weatherList', { record: row }],
    }),
  },

  terminalCollect: {
    title: '汇聚终端',
    equipType: '014',
    page: pagesOf(
      'equip/equip/page',
      ({ city, line, tower }) => ({
        beginDate: '',
        endDate: '',
        ywdw: city.value,
        // The ledger knows a line by its name, without the tree's notes in brackets.
        lineName: line.value && line.text.replace(/\([^)]*\)/g, ''),
        runningTowerId: tower.value,
        equipTypeId: '014',
        dydjs: '',
        equipCode: '',
        manufactoryId: '',
        dataFrom: '',
      }),
      false,
    ),
    // These rows come from the ledger and are named in camel case, so neither `toDevice` nor the
    // usual `equip_name` fits them. The first ten characters of the commissioning time are its
    // date, as in "YYYY-MM-DD hh:mm:ss". No state is set; it appears as a plain row instead.
    card: (row) => ({
      place: placeAndLabel(row.equipName).place,
      label: row.sbmc,
      rows: [
        ['投运时间:', textOf(row.runDate).slice(0, 10)],
        ['电压等级:', row.volageName],
        ['运行状态:', row.useFlagName],
        ['生产厂家:', row.manufactoryName],
      ],
      opens: ['terminalDeatil', { record: row }],
    }),
  },
}
