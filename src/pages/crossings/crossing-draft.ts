/** A crossing while it is edited: its choices, the texts that follow from them, and what is saved. */
import { shallowRef, watch } from 'vue'
import type { Level, PickItem } from '@/app/services/levels'
import { dictionary, units } from '@/app/services/lookups'
import { useVisit } from '@/app/services/visit'
import { namedRow, useChoices } from '@/components/choices/choices'
import { useReading } from '@/components/loading/reading'
import {
  crossedObjects,
  dictionaries,
  findCoordinateByTower,
  findCounty,
  findGroup,
  getLineInfo,
  getLinesTowers,
  lineList,
  selectTower,
  tensionForms,
  type CrossingRecord,
} from './api'

type Key = 'unit' | 'county' | 'team' | 'line' | 'form' | 'object' | 'start' | 'end' | 'small' | 'big'

const level = (name: string, all: string, load: Level<Key>['load'], ...clears: Key[]): Level<Key> => ({
  ...namedRow(name, all),
  load,
  clears,
})
const entry = (name: string, code: string) => level(name, '请选择', () => dictionary(code, { as: 'form' }))
const tower = (name: string): Level<Key> => ({
  ...level(name, '请选择', ({ line }) => selectTower(line.value)),
  needs: ['line', '请选择PMS线路'],
})

const levels: Record<Key, Level<Key>> = {
  unit: level('市公司', '请选择地市', () => units('pmsId'), 'county', 'line'),
  county: level('县公司', '请选择县公司', ({ unit }) => findCounty(unit.value), 'team'),
  team: level('运维班组', '请选择运维班组', ({ county }) => findGroup(county.value)),
  line: level('PMS线路', '请选择PMS线路', ({ unit }) => lineList(unit.value), 'start', 'end', 'small', 'big'),
  form: entry('耐张段形式', dictionaries.tensionForm),
  object: entry('跨越物类型', dictionaries.crossedObject),
  start: tower('PMS起点耐张塔'),
  end: tower('PMS终点耐张塔'),
  small: tower('PMS跨越档小号侧杆塔'),
  big: tower('PMS跨越档大号侧杆塔'),
}

const text = (value: unknown) => String(value ?? '')

/** What the record has chosen, as text and value. A tower may have a number and no id. */
function chosenIn(record: CrossingRecord): Record<Key, unknown[]> {
  const [start, end] = text(record.section).split('-')
  const builtInName = (names: PickItem[], code: unknown) =>
    names.find(({ value }) => value === text(code))?.text
  return {
    unit: [record.ywdw_id && record.city, record.ywdw_id],
    county: [record.county, record.county_id],
    team: [record.group, record.group_id],
    line: [record.line, record.line_id],
    form: [builtInName(tensionForms, record.tension_type), record.tension_type],
    object: [record.cross_type_name || builtInName(crossedObjects, record.cross_type), record.cross_type],
    start: [start, record.section_start_tower_id],
    end: [end, record.section_end_tower_id],
    small: [record.start_tower, record.start_running_tower_id],
    big: [record.end_tower, record.end_running_tower_id],
  }
}

const textFields = [
  'line',
  'voltage_name',
  'voltage_code',
  'section',
  'construction_date',
  'start_tower',
  'start_tower_lon',
  'start_tower_lat',
  'end_tower',
  'end_tower_lon',
  'end_tower_lat',
  'conductor_type',
  'cross_article',
  'remark',
] as const
type Texts = Record<(typeof textFields)[number], string>

/** What is filled in */
export interface CrossingDraft {
  place: Partial<Record<Key, PickItem>>
  texts: Texts
  /** The choices from which texts are still to be derived, also after a restart */
  awaited: string[]
}

/** A team with its county and unit; a line with its unit and section; and either end of the span with where it is */
const dependent = [
  ['place.unit', 'place.county', 'place.team'],
  [
    ...['unit', 'line', 'start', 'end'].map((key) => `place.${key}`),
    ...['line', 'voltage_name', 'voltage_code', 'section'].map((key) => `texts.${key}`),
  ],
  ['place.small', ...['start_tower', 'start_tower_lon', 'start_tower_lat'].map((key) => `texts.${key}`)],
  ['place.big', ...['end_tower', 'end_tower_lon', 'end_tower_lat'].map((key) => `texts.${key}`)],
]

/** What goes together. Where the record is on another line, all of that does: its towers are on no other. */
export function dependentIn({ place }: CrossingDraft, record: CrossingDraft) {
  const [team, ...onLine] = dependent
  const isMoved = place.line && place.line.value !== record.place.line?.value
  return isMoved ? [team, onLine.flat()] : dependent
}

export function storedIn(record: CrossingRecord): CrossingDraft {
  const place = Object.entries(chosenIn(record)).map(([key, [name, id]]) => [
    key,
    name || id ? { text: text(name || id), value: text(id) } : undefined,
  ])
  const texts = textFields.map((key) => [key, text(record[key])])
  return { place: Object.fromEntries(place), texts: Object.fromEntries(texts), awaited: [] }
}

export function useCrossingFields(id: string, draft: CrossingDraft) {
  const { texts } = draft
  const visit = useVisit()
  const choices = useChoices(levels, draft.place)
  const { chosen, value } = choices
  // A code's name in the dictionary wins; the built-in name is the fallback.
  for (const key of ['form', 'object'] as const) {
    const entries = useReading(async () => levels[key].load(chosen))
    choices.nameFrom(key, () => entries.value)
  }

  const stored = (path: string) => visit.draft?.base[path]
  const storedText = (key: string) => text(stored(`texts.${key}`))
  /**
   * Whether these are chosen as the record has them. What that has beside them, or beside none on its line, may have been
   * entered by hand.
   */
  const areStored = (...keys: Key[]) =>
    keys.every((key) => ((stored(`place.${key}`) as PickItem | undefined)?.value ?? '') === value(key))

  /**
   * Texts that a service derives from choices: cleared as soon as one of those changes, and filled from the response.
   */
  function derive<T>(
    name: string,
    from: Key[],
    read: (...ids: string[]) => Promise<T>,
    fill: (found?: T) => Partial<Record<keyof Texts, unknown>>,
  ) {
    const ids = () => from.map(value)
    const requestedIds = shallowRef(draft.awaited.includes(from.join()) ? ids() : undefined)
    const reading = useReading((ids: string[]) => read(...ids), {
      of: () => requestedIds.value,
      failed: `${name}获取失败`,
    })
    const keys = Object.keys(fill()) as (keyof Texts)[]
    watch(
      () => reading.state,
      (state) => {
        if (state !== 'read' && state !== 'failed') return
        const found = fill(reading.value)
        // What was typed since stays.
        for (const key of keys) texts[key] ||= text(found[key])
      },
    )
    /** Why it can't be saved yet. What could not be read may be typed instead. */
    function missing() {
      if (reading.state === 'waiting') return `正在获取${name}，请稍候`
      return reading.state === 'failed' && keys.some((key) => !texts[key]) && `${name}获取失败，请重试`
    }
    function refresh() {
      const isAsStored = areStored('line', ...from)
      for (const key of keys) texts[key] = isAsStored ? storedText(key) : ''
      requestedIds.value = !isAsStored && from.some(value) ? ids() : undefined
    }
    return { from, reading, missing, refresh }
  }

  const voltage = derive('电压等级', ['line'], getLineInfo, (line) => ({
    voltage_name: line?.voltageName,
    voltage_code: line?.voltageCode,
  }))
  const ofTowers = {
    section: derive('跨越耐张段', ['start', 'end'], getLinesTowers, (section) => ({
      section: section?.towerName,
    })),
    small: derive('小号侧杆塔位置', ['small'], findCoordinateByTower, (at) => ({
      start_tower: at ? at.gtbhs : chosen.small.text,
      start_tower_lon: at?.lon,
      start_tower_lat: at?.lat,
    })),
    big: derive('大号侧杆塔位置', ['big'], findCoordinateByTower, (at) => ({
      end_tower: at ? at.gtbhs : chosen.big.text,
      end_tower_lon: at?.lon,
      end_tower_lat: at?.lat,
    })),
  }
  const lookups = { voltage, ...ofTowers }
  const derived = Object.values(lookups)
  watch(
    () => derived.filter(({ reading }) => reading.state === 'waiting' || reading.state === 'failed'),
    (awaited) => (draft.awaited = awaited.map(({ from }) => from.join())),
  )

  // When the line is cleared only because the unit changed, its name, voltage and towers stay.
  watch([() => value('line'), () => value('unit')], ([line, unit], [, unitBefore]) => {
    if (unit !== unitBefore) return
    if (line) texts.line = areStored('line') ? storedText('line') : chosen.line.text
    for (const { refresh } of derived) refresh()
  })
  for (const { from, refresh } of Object.values(ofTowers)) watch(() => from.map(value).join(), refresh)

  return {
    choices,
    lookups,
    missing: () => derived.map(({ missing }) => missing()),
    fields: () => ({
      id,
      ywdw_id: value('unit'),
      group_id: value('team'),
      county_id: value('county'),
      line_id: value('line'),
      line: texts.line,
      voltage_code: texts.voltage_code,
      tension_type: value('form'),
      construction_date: texts.construction_date,
      section_start_tower_id: value('start'),
      section_end_tower_id: value('end'),
      section: texts.section,
      start_running_tower_id: value('small'),
      start_tower: texts.start_tower,
      start_tower_lon: texts.start_tower_lon,
      start_tower_lat: texts.start_tower_lat,
      end_running_tower_id: value('big'),
      end_tower: texts.end_tower,
      end_tower_lon: texts.end_tower_lon,
      end_tower_lat: texts.end_tower_lat,
      conductor_type: texts.conductor_type,
      cross_type: value('object'),
      cross_article: texts.cross_article,
      remark: texts.remark,
    }),
  }
}
