/** The investigation forms of the five big types, by their routes. The fields are sent in the order listed here. */
import TypedDateRow from '@/components/dates/TypedDateRow.vue'
import type { Fields } from '@/components/forms/fields'

/**
 * Keys that are sent without being rows of the form's fields. Their order within the array is
 * their order in the request.
 */
type Appended = 'span_claim' | 'lineTowerList' | 'hidden_danger_explain' | 'driverList'

/**
 * The order of a request follows from this: for HiddenCheckTree it is Invest_date, govern_time,
 * then govern_measures and remarks, then lineTowerList and hidden_danger_explain.
 */
interface Form {
  title: string
  /**
   * The keys are those of the request, and moving an entry moves it on screen and in what is sent.
   */
  fields: Fields
  /** What is sent after the fields, the measures and the remarks */
  appended: Appended[]
}

/**
 * One object shared by two forms, so a change here reaches both.
 */
const dates: Fields = {
  Invest_date: { label: '排查日期', row: TypedDateRow },
  govern_time: { label: '治理日期', row: TypedDateRow },
}
/**
 * The fish form puts span_claim before these two. HiddenCheck spells out its own list because its
 * explanation comes first and the drivers stand in between.
 */
const usual: Appended[] = ['lineTowerList', 'hidden_danger_explain']

/**
 * A form that lists govern_measures among its fields, as the fish form does, shows it as a row
 * there and keeps only the remarks as a text card.
 */
export const investigations: Record<string, Form> = {
  HiddenCheck: {
    title: '机械碰线信息修改',
    fields: {
      Invest_date: { label: '排查日期:', row: TypedDateRow },
      owner_unit: { label: '业主单位:' },
      owner: { label: '业主负责人:' },
      owner_phone: { label: '业主责任人电话:', kind: 'tel' },
      contact_unit: { label: '施工单位:' },
      contact: { label: '施工责任人:' },
      contact_phone: { label: '施工责任人电话:', kind: 'tel' },
      govern_time: { label: '治理日期:', row: TypedDateRow },
    },
    appended: ['hidden_danger_explain', 'driverList', 'lineTowerList'],
  },
  HiddenCheckShortOut: { title: '异物短路信息修改', fields: dates, appended: usual },
  HiddenCheckTree: { title: '树竹放电信息修改', fields: dates, appended: usual },
  HiddenCheckFish: {
    title: '钓鱼碰线信息修改',
    fields: {
      Invest_date: { label: '排查日期', row: TypedDateRow },
      contact: { label: '产权人' },
      contact_phone: { label: '产权人电话' },
      span_distance: { label: '对地距离(m)' },
      warn_name: { label: '警示牌排查描述' },
      warn_number: { label: '警示牌数量' },
      warn_time: { label: '警示牌治理日期', row: TypedDateRow },
      warn_measures: { label: '警示牌治理措施' },
      govern_time: { label: '技术方案治理日期', row: TypedDateRow },
      govern_measures: { label: '技术方案治理措施' },
    },
    appended: ['span_claim', ...usual],
  },
  HiddenCheckFire: {
    title: '通道火灾信息修改',
    fields: {
      Invest_date: { label: '排查日期', row: TypedDateRow },
      position: { label: '地理位置' },
      danger_describe: { label: '隐患点描述' },
      time_interval: { label: '重点防控时段' },
      involve_unit: { label: '户主(单位)' },
      area_duty_user: { label: '片区责任人' },
      area_duty_userPhone: { label: '片区责任人电话', kind: 'tel' },
      line_duty_user: { label: '线路责任人' },
      line_duty_userPhone: { label: '线路责任人电话', kind: 'tel' },
      territory_user: { label: '属地责任人' },
      territory_userPhone: { label: '属地责任人电话', kind: 'tel' },
      masses_user: { label: '群众护线责任人' },
      masses_userPhone: { label: '群众护线责任人电话', kind: 'tel' },
      government_user: { label: '政府信息员' },
      govern_time: { label: '治理日期', row: TypedDateRow },
    },
    appended: usual,
  },
}

/** Every form has these, as text cards unless it lists them among its rows. */
export const longFields: Fields = {
  govern_measures: { label: '治理措施' },
  remarks: { label: '备注' },
}

/**
 * The keys of one entry in driverList. A driver with nothing typed is sent with all three as empty
 * texts.
 */
export const driverFields: Fields = {
  mechanical_type: { label: '机械类型:' },
  driver_name: { label: '驾驶员:' },
  driver_phone: { label: '联系电话电话:', kind: 'tel' },
}
