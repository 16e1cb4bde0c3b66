/** The fields of the three forms about a fire, and the position that two of them send. */
import { shallowRef } from 'vue'
import { period } from '@/app/services/dates'
import { asOptions } from '@/app/services/levels'
import type { Photo, Position } from '@/app/services/photos'
import { usePosition } from '@/components/position/report-position'
import { useStoredFields } from '@/components/forms/draft'
import type { Field, Fields } from '@/components/forms/fields'
import { rowNow } from '@/components/loading/paged-list'
import { fireLevels, fireOptions, firePage, type FireRecord } from './api'
import TimeRow from './TimeRow.vue'

const yesOrNo = (no = '2') => [
  { text: '是', value: '1' },
  { text: '否', value: no },
]
const amount = { kind: 'amount', maxlength: 6, placeholder: '请输入数字' } as const

/** The report form shows the line and the tower between `reportHead` and `reportRest`. */
export const reportHead = {
  start_TIME: { label: '开始时间', row: TimeRow },
  end_TIME: { label: '结束时间', row: TimeRow },
  fire_TYPE: { label: '火点类型', kind: 'pick', required: true, options: () => fireOptions('fireTypeList') },
  levelid: {
    label: '灾害等级',
    kind: 'pick',
    required: true,
    options: asOptions(...fireLevels.map(({ form }) => form)),
  },
} satisfies Fields

export const reportRest = {
  line_TRIP: {
    label: '线路状况',
    kind: 'pick',
    required: true,
    options: () => fireOptions('beVerifiedList'),
  },
  direction: {
    label: '方向',
    kind: 'pick',
    options: asOptions('正东', '正南', '正西', '正北', '东南', '东北', '西南', '西北'),
  },
  distance: { label: '距离', ...amount },
  continuity: { label: '是否连续', kind: 'radio', options: yesOrNo() },
  land_TYPE: { label: '植被类型', kind: 'lines', placeholder: '请描述植被类型' },
  area: { label: '火点面积', ...amount },
  go_OUT: { label: '是否已灭', kind: 'radio', required: true, options: yesOrNo() },
  loss: { label: '损失情况', kind: 'lines', placeholder: '请描述损失情况' },
  situation: { label: '概况描述', kind: 'lines', placeholder: '请填写概况描述' },
  retort_TIME: { label: '上报时间', row: TimeRow },
} satisfies Fields

export const disposal = {
  date: { label: '处置时间', row: TimeRow, rule: '请选择处置时间' },
  management_code: {
    label: '完成情况',
    kind: 'radio',
    options: [
      { text: '已完成', value: '1' },
      { text: '未完成', value: '2' },
    ],
  },
  desc: { label: '处置详情', kind: 'lines', placeholder: '请填写详情', rule: '请填写处置详情' },
} satisfies Fields

const requiredText = (label: string, message: string, rows = 1): Field => ({
  label,
  kind: 'lines',
  rows,
  placeholder: message,
  rule: message,
})

export const verification = {
  region: requiredText('所在区域', '请填写所在区域'),
  start_TIME: { label: '起火时间', row: TimeRow, rule: '请填写开始时间' },
  end_TIME: { label: '灭火时间', row: TimeRow, rule: '请填写结束时间' },
  fire_TYPE: { label: '火点类型', kind: 'pick', options: asOptions('雷电', '碰撞'), rule: '请填写火点类型' },
  line_TRIP: {
    label: '线路状况',
    kind: 'pick',
    options: asOptions('有影响', '无影响'),
    rule: '请选择线路状况',
  },
  continuity: { label: '是否连续', kind: 'radio', options: yesOrNo() },
  land_TYPE: {
    label: '植被类型',
    kind: 'pick',
    options: asOptions('苔类', '灌木', '沙土'),
    rule: '请选择植被类型',
  },
  area: { label: '火点面积', ...amount, rule: '请输入数字' },
  report_DEPARTMENT: requiredText('上报单位', '请填写上报单位'),
  go_OUT: { label: '是否已灭', kind: 'radio', options: yesOrNo() },
  check_code: { label: '是否属实', kind: 'radio', options: yesOrNo('3') },
  loss: requiredText('损失情况', '请描述损失情况', 2),
  situation: requiredText('概况描述', '请填写概况描述', 2),
  retort_TIME: { label: '上报时间', row: TimeRow, rule: '请选择上报时间' },
  reportor: requiredText('上报人员', '请填写上报人员'),
} satisfies Fields

/** Where the phone is, with its city, once that is known */
export type PositionFix = Partial<Position> & { city?: string }

async function findFix() {
  const { locate } = await import('@/map')
  // A GPS that was off needs longer than usual.
  const { at, address, city } = await locate(60_000)
  return { lng: at[0], lat: at[1], address, city: city ?? '' }
}
export const usePositionFix = (draft: { position: PositionFix }, photos: () => Photo[] = () => []) =>
  usePosition(draft, photos, { find: findFix })

/** The fire that a form changes, as its list has it now, and for its submission the reading that fills the form from it */
export function useFire(opened: FireRecord | undefined, fieldsOf: (fire: FireRecord) => object) {
  const fire = shallowRef(opened ?? {})
  if (!opened) return { fire, awaits: [] }
  const { pageNo = 1, days = period('day') } = opened.listed ?? {}
  const fireNow = rowNow(opened, () => firePage(pageNo, days))
  const stored = useStoredFields(async () => {
    fire.value = await fireNow()
    return fieldsOf(fire.value)
  })
  return { fire, awaits: [stored] }
}

/** What the draft of a form about this fire is called, and what ends when it is accepted */
export const aboutFire = (title: string, fire?: FireRecord) => ({
  title,
  task: fire && `${title} ${fire.recordid}`,
})
