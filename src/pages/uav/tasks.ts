/** What is shown of a flight task: on its card, in its detail, and to whoever audits it. */
import type { RowOf } from '@/components/records/rows'
import type { FlightTask } from './api'

/**
 * A row's second element is a field name or a function; this one ignores the task it could be
 * given and yields the same text for all.
 */
const work = () => '无人机巡检作业'

/**
 * Rows appear here in the order wanted on screen. Labels of `card` bring their own colon, the
 * others have none. `audit` leaves out pilot, aircraft and audit status, which `detail` shows.
 */
export const taskRows: Record<'card' | 'detail' | 'audit', RowOf<FlightTask>[]> = {
  card: [
    ['任务杆塔：', 'tower_id'],
    ['飞手：', 'flights_user'],
    ['任务状态：', 'task_status'],
    ['审核人：', 'audit_user'],
    ['截止时间：', 'task_deadline'],
    ['审核状态：', 'audit_status'],
    ['巡视内容：', 'flight_content'],
    ['开始时间：', 'start_time'],
    ['结束时间：', 'end_time'],
  ],
  detail: [
    ['运维单位', 'ywdw'],
    ['作业性质', work],
    ['飞手名称', 'flights_user'],
    ['填表时间', 'audit_time'],
    ['电压等级', 'dydjs'],
    ['任务线路', 'line_name'],
    ['任务杆塔', 'tower_id'],
    ['任务状态', 'task_status'],
    ['任务开始时间', 'start_time'],
    ['任务结束时间', 'end_time'],
    ['计划编号', 'plan_id'],
    ['飞机类型', 'uav_series'],
    ['巡视内容', 'flight_content'],
    ['备注', 'tour_content'],
    ['审核状态', 'audit_status'],
  ],
  audit: [
    ['运维单位', 'ywdw'],
    ['作业性质', work],
    ['填表时间', 'audit_time'],
    ['电压等级', 'dydjs'],
    ['任务线路', 'line_name'],
    ['任务杆塔', 'tower_id'],
    ['任务状态', 'task_status'],
    ['计划编号', 'plan_id'],
  ],
}
