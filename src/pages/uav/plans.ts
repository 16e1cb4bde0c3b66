/** UAV plans: the choices of their filter and their form, and the rows shown of one. */
import { drones, patrols } from '@/app/services/backends'
import { numberedOptions, type Level } from '@/app/services/levels'
import { dictionary, organizationLevels, units, voltages } from '@/app/services/lookups'
import type { RowOf } from '@/components/records/rows'
import { optionsOf, type UavPlan } from './api'

/**
 * Serve as the base of the filter's levels below, which spread them and replace only what differs.
 */
const { unit, line } = organizationLevels

type Filter = 'unit' | 'line' | 'type' | 'status'

/**
 * Choosing another unit clears the line, since lines are loaded for one unit.
 */
export const planLevels: Record<Filter, Level<Filter>> = {
  unit: { ...unit, clears: ['line'], failed: '获取运维单位失败' },
  line: {
    ...line,
    clears: [],
    // Without a unit the list is empty and no request is made.
    load: (chosen) => (chosen.unit.value ? line.load(chosen) : []),
    failed: '获取线路失败',
  },
  type: {
    label: '计划类型',
    all: '计划类型',
    clears: [],
    // The names carry no number of their own, only their place in the list, so changing their
    // order would change what is filtered. The form below has a different, shorter list of types.
    load: () => numberedOptions(1, ['周期', '特训', '故障', '保电']),
  },
  status: {
    label: '计划状态',
    all: '计划状态',
    // The first of these is the same label that `awaitsAudit` compares a plan's status with.
    load: () => numberedOptions(1, ['未审核', '已驳回', '已发布', '已完结']),
  },
}

type Choice = 'unit' | 'type' | 'content' | 'source' | 'voltage' | 'line' | 'tower'

/** A choice of the form, whose first option is its own name */
const row = (name: string, level: Partial<Level<Choice>> & Pick<Level<Choice>, 'load'>): Level<Choice> => ({
  label: `${name}:`,
  title: `${name}选择`,
  all: name,
  clears: [],
  ...level,
})

/**
 * Unit, voltage, line and tower depend on each other in this order, and each clears everything
 * after it, not just the next one. Type, content and source stand alone.
 */
export const newPlanLevels: Record<Choice, Level<Choice>> = {
  unit: row('运维单位', {
    clears: ['voltage', 'line', 'tower'],
    load: () => units('id', { method: 'POST' }),
  }),
  type: row('计划类型', { load: () => numberedOptions(1, ['周期', '临时']) }),
  content: row('巡视内容', { load: () => dictionary('945', { as: 'multipart' }) }),
  source: row('计划来源', { load: () => dictionary('946', { as: 'multipart' }) }),
  voltage: row('电压等级', {
    clears: ['line', 'tower'],
    // This list knows a unit by its name.
    load: ({ unit }) =>
      unit.value ? voltages('device/basLine/lineVoltage', { multipart: { ywdw: unit.text } }) : [],
  }),
  line: row('线路', {
    unset: '线路选择',
    always: true,
    all: '全部线路',
    clears: ['tower'],
    // Only the unit is required; the voltage is passed on even when it is not chosen.
    load: ({ unit, voltage }) =>
      unit.value
        ? optionsOf(
            patrols,
            'common/dropdown/line',
            { ywdwId: unit.value, voltageId: voltage.value },
            'lineName',
            'lineId',
          )
        : [],
  }),
  tower: row('杆塔', {
    unset: '杆塔选择',
    always: true,
    all: '全部杆塔',
    // The lines come from the patrol service and the towers from the drone service, so this relies
    // on both knowing a line by the same id.
    load: ({ line }) =>
      line.value ? optionsOf(drones, 'uav/plan/findLineTowerList', { lineId: line.value }, 'name', 'id') : [],
  }),
}

/**
 * Pairs of a label and the field it shows. The remark, `tourContent`, appears under 巡视内容 on the
 * card and under 备注 in the detail, where 巡视内容 shows `flightContent`.
 */
export const planRows: Record<'card' | 'detail', RowOf<UavPlan>[]> = {
  card: [
    ['类型: ', 'planTypeName'],
    ['编号: ', 'id'],
    ['状态: ', 'planStatus'],
    ['巡视内容: ', 'tourContent'],
  ],
  detail: [
    ['运维单位:', 'companyName'],
    ['线路名称:', 'lineName'],
    ['计划类型:', 'planTypeName'],
    ['计划状态:', 'planStatus'],
    ['任务总数:', 'taskTotal'],
    ['已完成数:', 'completeTotal'],
    ['覆盖率:', 'tourFrequency'],
    ['计划开始时间:', 'startTime'],
    ['计划结束时间:', 'endTime'],
    ['巡视内容:', 'flightContent'],
    ['计划来源:', 'planSource'],
    ['备注:', 'tourContent'],
  ],
}
