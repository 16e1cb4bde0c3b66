/** What is chosen when a trip is entered by hand, and the record and the description built from it. */
import dayjs from 'dayjs'
import { watch } from 'vue'
import { toast } from '@/app/services/feedback'
import { useChoices, type Level, type PickItem } from '@/components/choices/choices'
import { useReading } from '@/components/loading/reading'
import {
  causes,
  entryCounties,
  entryLines,
  entryTowers,
  entryUnits,
  entryVoltages,
  type FaultFile,
} from './api'
import { dateFormat } from './date-format'

type Key = 'unit' | 'county' | 'voltage' | 'reclosing' | 'line' | 'first' | 'last' | 'cause' | 'detail'
type Chosen = Record<Key, PickItem>

export interface TripFiles {
  /** All that the service has for this trip, as of its last response */
  stored: FaultFile[]
  /** The ids of those that the user has deleted, whether or not the service has */
  deleted: string[]
}

interface TripPlace {
  place: Partial<Chosen>
  /** The choices for which the chosen line has to be checked */
  toVerify?: Chosen
}

const level = (label: string, load: Level<Key>['load'], more?: Partial<Level<Key>>): Level<Key> => ({
  label,
  load,
  unset: '请选择',
  empties: 'choice',
  clears: [],
  ...more,
})

const noLine = { text: '请选择线路', value: '' }

const tower = (label: string) =>
  level(label, ({ line }) => entryTowers(line.value, line.xlxz), { needs: ['line', '请选择线路'] })

const levels: Record<Key, Level<Key>> = {
  unit: level('运维单位', entryUnits, { clears: ['county', 'line', 'first', 'last'] }),
  county: level('县公司', ({ unit }) => entryCounties(unit.value), { needs: ['unit', '请选择运维单位'] }),
  voltage: level('电压等级', entryVoltages),
  reclosing: level('重合闸动作', () => [
    { text: '重合闸未动作', value: '03' },
    { text: '重合闸未成功', value: '04' },
    { text: '重合闸成功', value: '05' },
  ]),
  line: level(
    '线路名称',
    ({ county, voltage, unit }) =>
      entryLines({ county_depart_id: county.value, dydj: voltage.value, pms_office_id: unit.value }),
    { unset: noLine, clears: ['first', 'last'] },
  ),
  first: tower('起始杆塔'),
  last: tower('终止杆塔'),
  cause: level('跳闸原因1', () => causes(), { clears: ['detail'] }),
  detail: level('跳闸原因2', ({ cause }) => causes(cause.value), { needs: ['cause', '请选择跳闸原因1'] }),
}

/** A line that was chosen before its county or voltage stays only when the service lists it under them. */
export function useTripChoices(draft: TripPlace) {
  const choices = useChoices(levels, draft.place)
  const { chosen, value } = choices

  watch([() => value('county'), () => value('voltage')], () => {
    draft.toVerify = value('line') ? { ...chosen } : undefined
  })
  watch(
    () => chosen.line,
    () => (draft.toVerify = undefined),
  )
  const allowedLines = useReading(async (snapshot: Chosen) => levels.line.load(snapshot), {
    of: () => draft.toVerify,
  })
  watch(
    () => allowedLines.value,
    (lines) => {
      if (!lines || lines.some((line) => line.value === value('line'))) return
      choices.set('line', noLine)
      toast('请重新选择线路')
    },
  )

  return { choices, allowedLines }
}

const textOf = ({ text, value }: PickItem, fallback = '') => (value ? text : fallback)

export function descriptionOf({ unit, line, cause, detail, reclosing }: Chosen, time: string) {
  const when = time && dateFormat('YYYY年mm月dd日HH时MM分SS秒', dayjs(time).toDate())
  return (
    `${when},${textOf(unit).replace(/公司$/, '')}公司${textOf(line)}线路因${textOf(cause)}、${textOf(detail)}原因跳闸,` +
    `${textOf(reclosing, '重合闸动作')}。`
  )
}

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
