/** The form of a crossing: its fields, what they are chosen from, and the texts that follow from a choice. */
import { watch } from 'vue'
import { inputIn } from '@/app/services/input'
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

/**
 * The same keys name the levels below and the items in the draft's `place`.
 */
type Key = 'unit' | 'county' | 'team' | 'line' | 'form' | 'object' | 'start' | 'end' | 'small' | 'big'

/**
 * `all` is the text shown while nothing is chosen, and the trailing keys are the choices that a
 * new choice here empties.
 */
const level = (name: string, all: string, load: Level<Key>['load'], ...clears: Key[]): Level<Key> => ({
  ...namedRow(name, all),
  load,
  clears,
})
const entry = (name: string, code: string) => level(name, '请选择', () => dictionary(code, { as: 'form' }))
/**
 * The four towers are chosen from the same list, that of the chosen line, and so can't be chosen
 * before it.
 */
const tower = (name: string): Level<Key> => ({
  ...level(name, '请选择', ({ line }) => selectTower(line.value)),
  needs: ['line', '请选择PMS线路'],
})

/**
 * Emptying goes by these lists alone: another unit empties the county and the line but keeps the
 * team, which goes with another county. Another line empties its four towers.
 */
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

/**
 * Makes null and undefined an empty text and keeps a zero: 110.5 becomes "110.5", 0 becomes "0".
 */
const text = (value: unknown) => String(value ?? '')

const textsIn = <K extends keyof CrossingRecord>(record: CrossingRecord, keys: K[]) =>
  Object.fromEntries(keys.map((key) => [key, text(record[key])])) as Record<K, string>

export function fieldsOf(record: CrossingRecord) {
  // "#002-" gives "#002" and an empty end, "#7" gives no end at all. `item` shows both as not
  // chosen unless there is an id.
  const [start, end] = text(record.section).split('-')
  /** A tower may have a number and no id. */
  const item = (key: Key, name: unknown, id: unknown): PickItem => ({
    text: text(name || id || levels[key].all),
    value: text(id),
  })
  // The city is taken as the unit's name only along with its id, so a record without that id
  // starts with no unit chosen. The form of the section has no name in the record; its code stands
  // in until `nameFrom` supplies one.
  return {
    place: {
      unit: item('unit', record.ywdw_id && record.city, record.ywdw_id),
      county: item('county', record.county, record.county_id),
      team: item('team', record.group, record.group_id),
      line: item('line', record.line, record.line_id),
      form: item('form', '', record.tension_type),
      object: item('object', record.cross_type_name, record.cross_type),
      start: item('start', start, record.section_start_tower_id),
      end: item('end', end, record.section_end_tower_id),
      small: item('small', record.start_tower, record.start_running_tower_id),
      big: item('big', record.end_tower, record.end_running_tower_id),
    },
    onLine: textsIn(record, [
      'line',
      'voltage_name',
      'voltage_code',
      'section',
      'start_tower',
      'start_tower_lon',
      'start_tower_lat',
      'end_tower',
      'end_tower_lon',
      'end_tower_lat',
    ]),
    /** What `onLine` still lacks for a choice: the ids to look it up by, under the look-up's name */
    awaited: {} as Record<string, string[] | undefined>,
    texts: textsIn(record, ['construction_date', 'conductor_type', 'cross_article', 'remark']),
  }
}

/**
 * Derived from `fieldsOf`, so a field added there is known here too, but it is saved only if
 * `recordOf` also lists it.
 */
type CrossingFields = ReturnType<typeof fieldsOf>

/** A line and all that stands on it: whoever changes one of these sends them all. */
export const together = ['place', 'onLine', 'awaited']

/**
 * Ties the pickers to the draft and writes what the look-ups find straight into it. It needs a
 * visit that has a draft.
 */
export function useCrossingChoices(draft: CrossingFields) {
  const form = useVisit().draft!
  const choices = useChoices(levels, draft.place)
  const { chosen, value } = choices
  const names = { form: tensionForms, object: crossedObjects }
  for (const key of ['form', 'object'] as const) {
    // Until the dictionary has been read the built-in names serve, so code 2 shows as 耐直耐 at first
    // and then as the dictionary calls it.
    const entries = useReading(async () => levels[key].load(chosen))
    choices.nameFrom(key, () => entries.value ?? names[key])
  }

  /**
   * Texts that a service has for what is chosen. Another choice empties them, and so does another line. The draft awaits
   * them until they are read, also in a form that is opened again.
   */
  function lookUp<T>(
    name: string,
    from: Key[],
    read: (...ids: string[]) => Promise<T>,
    textsOf: (found?: T) => Partial<CrossingFields['onLine']>,
  ) {
    // The ids come from the draft and not from the current choices. A record that is merely opened
    // awaits nothing and so asks nothing, while a draft that was left half read asks again.
    const options = { of: () => draft.awaited[name], failed: `${name}获取失败`, lasts: true }
    const reading = useReading((of: string[]) => read(...of), options)
    watch(
      () => reading.state,
      (state) => {
        // After a failure the ids stay in `awaited`, so the draft still counts as incomplete. On
        // success only empty texts are filled: a longitude typed as 110.5 is kept and the latitude
        // beside it is added.
        if (state !== 'read') return
        // What was typed meanwhile stays.
        for (const [key, found] of Object.entries(textsOf(reading.value)))
          draft.onLine[key as keyof CrossingFields['onLine']] ||= found
        // Comes after the texts are in place, so that the draft is never taken for complete
        // without them.
        draft.awaited[name] = undefined
      },
    )
    // The line is watched for every look-up, so another line also empties texts whose towers had
    // no id. Joining the ids makes the watcher compare them by value.
    watch(
      () => ['line' as const, ...from].map(value).join(),
      () => {
        // Another unit only empties the line.
        if (!value('line')) return
        // The record was read again, and has brought its own texts.
        if (!inputIn(form).has('place.line')) return
        // Without a result `textsOf` gives empty texts, except for the line's name, which is known
        // from the choice. They have to be emptied before the reading ends, since it fills only
        // what is empty.
        Object.assign(draft.onLine, textsOf())
        // One chosen tower is enough to look up the section, for example ["id", ""]. With none
        // chosen there is nothing to wait for.
        draft.awaited[name] = from.some(value) ? from.map(value) : undefined
      },
    )
    return reading
  }

  // The first argument is also the key in `awaited`, which drafts keep while they wait. A renamed
  // look-up would no longer find what an older draft awaits.
  const lookups = {
    voltage: lookUp('电压等级', ['line'], getLineInfo, (line) => ({
      line: chosen.line.text,
      voltage_name: text(line?.voltageName),
      voltage_code: text(line?.voltageCode),
    })),
    section: lookUp('跨越耐张段', ['start', 'end'], getLinesTowers, (section) => ({
      section: text(section?.towerName),
    })),
    small: lookUp('小号侧杆塔位置', ['small'], findCoordinateByTower, (at) => ({
      start_tower: text(at?.gtbhs),
      start_tower_lon: text(at?.lon),
      start_tower_lat: text(at?.lat),
    })),
    big: lookUp('大号侧杆塔位置', ['big'], findCoordinateByTower, (at) => ({
      end_tower: text(at?.gtbhs),
      end_tower_lon: text(at?.lon),
      end_tower_lat: text(at?.lat),
    })),
  }
  return { choices, lookups }
}

/** What is saved. Names aren't, but for the line's. */
export function recordOf({ place, onLine, texts }: CrossingFields) {
  // Ids come from `place`, texts that belong to them from `onLine`. Everything is a string,
  // including the four fields that `saveCrossing` encodes. The crossing's own id is not among
  // them.
  return {
    ywdw_id: place.unit.value,
    group_id: place.team.value,
    county_id: place.county.value,
    line_id: place.line.value,
    line: onLine.line,
    voltage_code: onLine.voltage_code,
    tension_type: place.form.value,
    construction_date: texts.construction_date,
    section_start_tower_id: place.start.value,
    section_end_tower_id: place.end.value,
    section: onLine.section,
    start_running_tower_id: place.small.value,
    start_tower: onLine.start_tower,
    start_tower_lon: onLine.start_tower_lon,
    start_tower_lat: onLine.start_tower_lat,
    end_running_tower_id: place.big.value,
    end_tower: onLine.end_tower,
    end_tower_lon: onLine.end_tower_lon,
    end_tower_lat: onLine.end_tower_lat,
    conductor_type: texts.conductor_type,
    cross_type: place.object.value,
    cross_article: texts.cross_article,
    remark: texts.remark,
  }
}
