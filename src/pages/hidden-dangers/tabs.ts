/** What a hidden danger's detail shows: its tabs, and the rows of the first one. */
import type { RowOf } from '@/components/records/rows'
import type { Danger, DangerDetail, Texts } from './api'
import type { Rights } from './rights'

/**
 * One tab of the detail. Without `list` it shows rows of the danger itself; with `list` alone it
 * shows the entries of that list, and with `card` each entry becomes a card that leads to the
 * route in `opens`.
 */
interface Tab {
  title: string
  /**
   * The two excluded keys can't be named as a tab's list, so a wrong entry in `tabs` already fails
   * at type checking.
   */
  list?: Exclude<keyof DangerDetail, 'dangerBaseInfo' | 'dangerManagementInfo'>
  /** Where the list's entries are cards that open a record of their own */
  card?: { title: string[]; rows: RowOf<Texts>[]; opens: RouteName }
}

/**
 * In the order in which they are returned by `tabsOf`. A row pairs a label with a field's name, or
 * with a function where the text is put together from several fields: a watch without
 * `planEndDate` shows its start followed by “~”, and one without either shows “~” alone.
 */
const tabs: Tab[] = [
  { title: '隐患信息' },
  { title: '微拍监控', list: 'equipPhotoList' },
  {
    title: '现场值守',
    list: 'keepWatchRecordList',
    card: {
      title: ['lineName'],
      rows: [
        ['运维单位:', 'companyName'],
        ['蹲守人:', 'userName'],
        ['蹲守时间:', ({ planStartDate, planEndDate }) => `${planStartDate ?? ''}~${planEndDate ?? ''}`],
      ],
      opens: 'SquatReacoDeatil',
    },
  },
  {
    title: '跟踪巡视',
    list: 'tourRecordList',
    card: {
      title: ['lineName', 'towerName'],
      rows: [
        ['运维单位:', 'companyName'],
        ['巡视人:', 'userName'],
        ['巡视时间:', 'recordTime'],
      ],
      opens: 'PatroDetail',
    },
  },
  {
    title: '督察整改',
    list: 'rectifyList',
    card: {
      title: ['rectify_no'],
      rows: [
        ['线路塔杆:', 'lineTowerName'],
        ['督查时间:', 'creation_time'],
        ['整改内容:', 'content'],
        ['状态:', 'statusName'],
      ],
      opens: 'inspectorRectificationDetail',
    },
  },
]

/**
 * Builds a new array for the vouchers and doesn't push onto `tabs`: that one is shared by all
 * dangers, and would otherwise keep the tab for users who may not see it.
 */
export const tabsOf = ({ seesVouchers }: Rights): Tab[] =>
  seesVouchers ? [...tabs, { title: '报销凭证', list: 'reimbursementList' }] : tabs

/**
 * Rows of the first tab, which has no `list` and so takes its values from the danger's own record.
 */
export const baseRows: RowOf<Danger>[] = [
  ['线路杆段:', 'lineTowerName'],
  ['运维单位:', 'company_name'],
  ['隐患等级:', 'danger_grade_name'],
  ['隐患大类:', 'big_type_name'],
  ['隐患小类:', 'small_type_name'],
  ['防汛隐患:', 'flood_control_flag'],
  ['发现时间:', 'discover_time'],
  ['处理状态:', 'danger_status_desc'],
  ['责任班组:', 'duty_dept_name'],
  ['责任人:', 'duty_user_name'],
]

/**
 * Types “2” and “3” share this very array, so a change here reaches both. The other types write
 * their rows out in full, and a change to a common row has to be repeated there.
 */
const commonRows: RowOf<Texts>[] = [
  ['排查日期:', 'Invest_date'],
  ['治理日期:', 'govern_time'],
  ['治理措施:', 'govern_measures'],
  ['备注:', 'remarks'],
]

/** Of the investigation record, by big type. The drivers follow those of type "1". */
export const investigationRows: Partial<Record<string, RowOf<Texts>[]>> = {
  1: [
    ['排查日期:', 'Invest_date'],
    ['业主单位:', 'owner_unit'],
    ['业主负责人:', 'owner'],
    ['业主负责人电话:', 'owner_phone'],
    ['施工单位:', 'contact_unit'],
    ['施工责任人:', 'contact'],
    ['施工负责人电话:', 'contact_phone'],
    ['治理日期:', 'govern_time'],
    ['治理措施:', 'govern_measures'],
    ['备注:', 'remarks'],
  ],
  2: commonRows,
  3: commonRows,
  4: [
    ['排查日期:', 'Invest_date'],
    ['跨越（临近）物:', 'small_type_name'],
    ['产权人:', 'contact'],
    ['产权人电话:', 'contact_phone'],
    ['对地距离:', 'span_distance'],
    ['安全警示标志牌排查描述:', 'warn_name'],
    ['安全警示标志牌数量:', 'warn_number'],
    ['安全警示标志牌治理日期:', 'warn_time'],
    ['安全警示标志牌治理措施:', 'warn_measures'],
    ['技术方案治理日期:', 'govern_time'],
    ['技术方案治理措施:', 'govern_measures'],
    ['备注:', 'remarks'],
  ],
  5: [
    ['排查日期:', 'Invest_date'],
    ['地理位置:', 'position'],
    ['隐患点描述:', 'danger_describe'],
    ['重点防控时段:', 'time_interval'],
    ['户主（单位）:', 'involve_unit'],
    ['片区责任人:', 'area_duty_user'],
    ['片区责任人电话:', 'area_duty_userPhone'],
    ['线路责任人:', 'line_duty_user'],
    ['线路责任人电话:', 'line_duty_userPhone'],
    ['属地责任人:', 'territory_user'],
    ['属地责任人电话:', 'territory_userPhone'],
    ['群众护线责任人:', 'masses_user'],
    ['群众护线责任人电话:', 'masses_userPhone'],
    ['政府信息员:', 'government_user'],
    ['治理日期:', 'govern_time'],
    ['治理措置:', 'govern_measures'],
    ['备注:', 'remarks'],
  ],
}

/**
 * Kept apart from the rows of type “1”, none of which names a field of a driver: a screen that
 * uses those rows alone leaves the drivers out.
 */
export const driverRows: RowOf<Texts>[] = [
  ['机械类型:', 'mechanical_type'],
  ['驾驶员:', 'driver_name'],
  ['联系电话:', 'driver_phone'],
]
