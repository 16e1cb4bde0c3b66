/** The states by which alarms are listed, and their labels and tabs. */
import type { Fields } from '@/app/services/http'
import { alarmPage, countOf, type AlgorithmWarning } from '../api'

export const states = [
  { title: '未处理', code: 1, urgent: true },
  { title: '严重', code: 2, urgent: true },
  { title: '一般', code: 5 },
  { title: '误报', code: 4 },
]

/** In the order of `states`. `cast` says whether a code is sent as a number or a string. */
export const countStates = (params: Fields, cast: typeof Number | typeof String) =>
  Promise.all(states.map(({ code }) => countOf(alarmPage({ ...params, deal_status: cast(code) }, 1, 1))))

/** Urgent tabs get a red badge, the others their count in brackets; a count of 0 is not shown. */
export const countedTabs = (
  tabs: { title: string; urgent?: boolean }[],
  counts: (number | undefined)[] = [],
) =>
  tabs.map(({ title, urgent }, index) => {
    const count = counts[index] || undefined
    return urgent || !count ? { title, count } : { title: `${title}(${count})` }
  })

export const stateText = ({ statusDesc = '' }: AlgorithmWarning) =>
  ({ 未处理: '未处理', 误报: '误报', 无隐患: '一般隐患' })[statusDesc] ?? '严重隐患'

/** The caption of an alarm's picture. Some units have "公司" in their name already. */
export const companyOf = ({ maintenance_name: name }: AlgorithmWarning) =>
  name && name.replace(/(公司)?$/, '公司')
