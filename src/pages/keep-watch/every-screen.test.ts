/*
 * Hands the area's routes to the shared check of every screen, with the query or history record
 * that four of them need to open. The ids come from the sandbox's world, so they belong to watches
 * that exist there.
 */
import { statusOf, watchesOf } from '@sandbox/areas/keep-watch/state'
import { world } from '@/testing'
import { everyScreen } from '@/testing/every-screen'
import routes from './routes'

everyScreen(routes, () => {
  // Both watches belong to the team of "zhaolei": one in status "1" for the change form, one in
  // status "2" for the screens about a running watch and its records.
  const own = watchesOf(world).filter(({ team }) => team === world.province.person('zhaolei')!.team)
  const [coming, running] = ['1', '2'].map((status) => own.find((watch) => statusOf(watch) === status)!)
  const { id, name, type, startDate, endDate, team, range, explanation } = coming
  return {
    changeInformation: {
      filling: { changes: true, with: { 蹲守范围: '5' } },
      query: { id },
      record: {
        id,
        taskName: name,
        taskType: type,
        startDate,
        endDate,
        deptId: team.id,
        deptName: team.name,
        taskRange: range,
        taskExplain: explanation,
        listed: { pageNo: 1, taskStatus: '1' },
      },
    },
    SquatDeatil: { query: { taskId: running.id } },
    SquatGoUp: {
      query: {
        id: `${running.id}-1`,
        taskId: running.id,
        lineName: running.line.fullName,
        lineId: running.line.id,
      },
    },
    SquatReacoDeatil: { query: { id: running.records[0].id } },
  }
})
