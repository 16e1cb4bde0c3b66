/** What is chosen when a trip is entered by hand, and the record and the description built from it. */
import dayjs from 'dayjs'
import type { Level, PickItem } from '@/app/services/levels'
import { causes, entryCounties, entryLines, entryTowers, entryUnits, entryVoltages } from './api'
import { dateFormat } from './date-format'

type Key = 'unit' | 'county' | 'voltage' | 'reclosing' | 'line' | 'first' | 'last' | 'cause' | 'detail'
type Chosen = Record<Key, PickItem>

const level = (label: string, load: Level<Key>['load'], more?: Partial<Level<Key>>): Level<Key> => ({
  label,
  load,
  unset: '请选择',
  empties: 'choice',
  clears: [],
  ...more,
})

/**
 * Towers can't be loaded without a line, so needs names the line and the message for when it is
 * unset.
 */
const tower = (label: string) =>
  level(label, ({ line }) => entryTowers(line.value, line.xlxz), { needs: ['line', '请选择线路'] })

/**
 * These choices depend on the unit, county and voltage by which the lines were loaded, so a change
 * of any of those must clear them.
 */
const onLine: Key[] = ['line', 'first', 'last']

export const tripLevels: Record<Key, Level<Key>> = {
  unit: level('运维单位', entryUnits, { clears: ['county', ...onLine] }),
  county: level('县公司', ({ unit }) => entryCounties(unit.value), {
    needs: ['unit', '请选择运维单位'],
    clears: onLine,
  }),
  voltage: level('电压等级', entryVoltages, { clears: onLine }),
  reclosing: level('重合闸动作', () => [
    { text: '重合闸未动作', value: '03' },
    { text: '重合闸未成功', value: '04' },
    { text: '重合闸成功', value: '05' },
  ]),
  line: level(
    '线路名称',
    ({ county, voltage, unit }) =>
      entryLines({ county_depart_id: county.value, dydj: voltage.value, pms_office_id: unit.value }),
    { unset: '请选择线路', clears: ['first', 'last'] },
  ),
  first: tower('起始杆塔'),
  last: tower('终止杆塔'),
  cause: level('跳闸原因1', () => causes(), { clears: ['detail'] }),
  detail: level('跳闸原因2', ({ cause }) => causes(cause.value), { needs: ['cause', '请选择跳闸原因1'] }),
}

/**
 * An item without a value counts as not chosen, and its text must not reach the record or the
 * description; the fallback stands in for it.
 */
const textOf = ({ text, value }: PickItem, fallback = '') => (value ? text : fallback)

/**
 * A closing "公司" is cut off and put back, so "云汉公司" is not doubled and a unit name without the
 * ending gets it. With no reclosing chosen, the sentence ends in "重合闸动作。".
 */
export function descriptionOf({ unit, line, cause, detail, reclosing }: Chosen, time: string) {
  // An empty time stays empty text; formatting it would turn an invalid date into NaN parts.
  const when = time && dateFormat('YYYY年mm月dd日HH时MM分SS秒', dayjs(time).toDate())
  return (
    `${when},${textOf(unit).replace(/公司$/, '')}公司${textOf(line)}线路因${textOf(cause)}、${textOf(detail)}原因跳闸,` +
    `${textOf(reclosing, '重合闸动作')}。`
  )
}

/**
 * Ids and names go out side by side. A county that was not chosen gives an empty bmXgs but the
 * name "县公司". The trip's time, its description and the id shared with its photos are not part of
 * this result.
 */
export const recordOf = ({ unit, county, voltage, reclosing, line, first, last, cause, detail }: Chosen) => ({
  ssdsid: unit.value,
  ssdsmc: unit.text,
  bmXgs: county.value,
  bmXgsmc: textOf(county, '县公司'),
  dydj: voltage.value,
  dydjName: voltage.text,
  gzxlid: line.value,
  gzxlmc: line.text,
  gzsb: first.value,
  gzsb2: last.value,
  gzsbmc: textOf(first),
  gzsbmc2: textOf(last),
  chzdzqk: reclosing.value,
  tzyy1: textOf(cause),
  tzyy2: textOf(detail),
  type: '0',
})
