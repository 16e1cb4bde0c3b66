/** The investigation forms of the five big types, by their routes. The fields are sent in the order listed here. */
import type { Field } from '../fields'

type Appended = 'span_claim' | 'lineTowerList' | 'hidden_danger_explain' | 'driverList'

interface Form {
  title: string
  fields: Field[]
  /** What is sent after the fields, the measures and the remarks */
  appended: Appended[]
}

const dates: Field[] = [
  ['排查日期', 'Invest_date', 'date'],
  ['治理日期', 'govern_time', 'date'],
]
const usual: Appended[] = ['lineTowerList', 'hidden_danger_explain']

export const investigations: Record<string, Form> = {
  HiddenCheck: {
    title: '机械碰线信息修改',
    fields: [
      ['排查日期:', 'Invest_date', 'date'],
      ['业主单位:', 'owner_unit'],
      ['业主负责人:', 'owner'],
      ['业主责任人电话:', 'owner_phone', 'tel'],
      ['施工单位:', 'contact_unit'],
      ['施工责任人:', 'contact'],
      ['施工责任人电话:', 'contact_phone', 'tel'],
      ['治理日期:', 'govern_time', 'date'],
    ],
    appended: ['hidden_danger_explain', 'driverList', 'lineTowerList'],
  },
  HiddenCheckShortOut: { title: '异物短路信息修改', fields: dates, appended: usual },
  HiddenCheckTree: { title: '树竹放电信息修改', fields: dates, appended: usual },
  HiddenCheckFish: {
    title: '钓鱼碰线信息修改',
    fields: [
      ['排查日期', 'Invest_date', 'date'],
      ['产权人', 'contact'],
      ['产权人电话', 'contact_phone'],
      ['对地距离(m)', 'span_distance'],
      ['警示牌排查描述', 'warn_name'],
      ['警示牌数量', 'warn_number'],
      ['警示牌治理日期', 'warn_time', 'date'],
      ['警示牌治理措施', 'warn_measures'],
      ['技术方案治理日期', 'govern_time', 'date'],
      ['技术方案治理措施', 'govern_measures'],
    ],
    appended: ['span_claim', ...usual],
  },
  HiddenCheckFire: {
    title: '通道火灾信息修改',
    fields: [
      ['排查日期', 'Invest_date', 'date'],
      ['地理位置', 'position'],
      ['隐患点描述', 'danger_describe'],
      ['重点防控时段', 'time_interval'],
      ['户主(单位)', 'involve_unit'],
      ['片区责任人', 'area_duty_user'],
      ['片区责任人电话', 'area_duty_userPhone', 'tel'],
      ['线路责任人', 'line_duty_user'],
      ['线路责任人电话', 'line_duty_userPhone', 'tel'],
      ['属地责任人', 'territory_user'],
      ['属地责任人电话', 'territory_userPhone', 'tel'],
      ['群众护线责任人', 'masses_user'],
      ['群众护线责任人电话', 'masses_userPhone', 'tel'],
      ['政府信息员', 'government_user'],
      ['治理日期', 'govern_time', 'date'],
    ],
    appended: usual,
  },
}

/** Every form has these, as text cards unless it lists them among its rows. */
export const longFields: Field[] = [
  ['治理措施', 'govern_measures'],
  ['备注', 'remarks'],
]

export const driverFields: Field[] = [
  ['机械类型:', 'mechanical_type'],
  ['驾驶员:', 'driver_name'],
  ['联系电话电话:', 'driver_phone', 'tel'],
]
