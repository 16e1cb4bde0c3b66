/** How an alarm is judged: what differs between external damage and disasters. */
import type { RequestOptions } from '@/app/services/backends'
import { day, type Days } from '@/app/services/dates'
import type { Fields } from '@/app/services/http'
import type { PickItem } from '@/app/services/levels'
import type { AlgorithmWarning } from '../api'
import { stateText } from './states'

/** The verdict that needs an overlap value instead of a confirmation */
export const ignored = '5'

export interface Judging {
  /** `confirmText` replaces `text` in the confirmation. */
  verdicts: (PickItem & { confirmText?: string })[]
  defaultVerdict: string
  /** The request for the device's other alarms, and the label of their state */
  history(alarm: AlgorithmWarning): RequestOptions
  stateText(alarm: AlgorithmWarning): string
  /** The fields sent with a verdict */
  fields(alarm: AlgorithmWarning, verdict: string): Fields
}

const sameDevice = (alarm: AlgorithmWarning, [startTime, endTime]: Days, algorithm_types: string) => {
  const { key_id, equip_code, deal_status = '' } = alarm
  return { key_id, equip_code, deal_status, startTime, endTime, algorithm_types, line_id: '', ssds: '' }
}

export const damage: Judging = {
  verdicts: [
    { text: '严重隐患', value: '1', confirmText: '有隐患' },
    { text: '一般隐患', value: '4' },
    { text: '误报', value: '3' },
    { text: '忽略', value: ignored },
  ],
  defaultVerdict: '3',
  history: (alarm) => ({ form: sameDevice(alarm, [day(), day()], '') }),
  stateText,
  fields: ({ algorithm_types = '', equip_id }) => ({ warn_content: algorithm_types, equip_id }),
}

export const disaster = (days: () => Days): Judging => ({
  verdicts: [
    { text: '有隐患', value: '1' },
    { text: '无隐患', value: '4' },
    { text: '误报', value: '3' },
    { text: '忽略', value: ignored },
  ],
  defaultVerdict: ignored,
  history: (alarm) => ({ multipart: sameDevice(alarm, days(), '10') }),
  stateText: ({ deal_status }) =>
    ({ 1: '未处理', 2: '有隐患', 4: '误报', 5: '无隐患' })[String(deal_status)] ?? '',
  fields: ({ deal_status = '', alarm_context = '', equip_id }, verdict) =>
    verdict === ignored ? { warn_content: alarm_context, equip_id } : { warn_content: deal_status },
})
