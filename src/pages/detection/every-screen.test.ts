/*
 * Gives the detection routes to the shared `everyScreen` check, with the user, query, record or
 * field values with which particular screens are opened. The callback takes its ids from the
 * sandbox's plans and ground work, so the screens open on things that exist there.
 */
import { groundWorkOf, lineOf, plansOf } from '@sandbox/areas/detection/state'
import { world } from '@/testing'
import { everyScreen } from '@/testing/every-screen'
import routes from './routes'

everyScreen(routes, () => {
  const [infrared, ground] = plansOf(world)
  const { excavations, rectifications } = groundWorkOf(world)
  // The second excavation is skipped: the first is opened for its report, the third for its
  // details.
  const [{ id, tower, executor }, , corroded] = excavations
  const place = { lineName: lineOf({ tower }).fullName, towerId: tower.id, towerName: tower.number }
  const worker = { as: executor.loginName }
  /** The first task of a plan that nobody has done yet */
  const taskOf = ({ id, tasks }: typeof ground) => {
    // The plan must still have a task without a record, or reading `task.id` below fails.
    const task = tasks.find(({ record }) => !record)!
    const record = { id: task.id, planId: id, lineName: place.lineName, startTowerId: task.tower.id }
    return { as: task.tester!.loginName, record }
  }
  // Reported, and to be measured again
  const { retest: _done, ...mended } = rectifications[3]
  // Destructuring leaves the original object untouched, so the copy without `retest` has to take
  // its place in the list.
  rectifications[3] = mended
  const { city } = world.province.person('chenli')!
  // The voltage and line that are filled in come from one line in chenli's own city, so they fit
  // together.
  const { voltage, fullName } = world.province.lines.find((line) => line.city === city)!
  const leader = { as: 'chenli', filling: { with: { 电压等级: voltage.name, 线路: fullName } } }
  return {
    addCheckPlan: { query: { val: '1' } },
    checkPlanDetail: { record: { id: ground.id, planType: '2', lineName: place.lineName } },
    SaveRecord: taskOf(ground),
    RedTest: { ...taskOf(infrared), filling: { first: ['新增'], with: { 温度: '25' } } },
    GroundCheck: { query: { id: ground.tasks[0].id } },
    InfraredCheck: { query: { id: infrared.tasks[0].id } },
    earthExcavation: { as: 'chenli' },
    earthExcavationAdd: leader,
    groundImprovementAdd: leader,
    groundImprovement: { as: 'sunyan' },
    earthExcavationDetail: { as: 'chenli', query: { id: corroded.id, endFlag: '0' } },
    earthExcavationAudit: { ...worker, query: { id, towerId: tower.id } },
    earthExcavationAddDefects: { query: place },
    groundImprovementDetail: { query: { id: rectifications[1].id } },
    groundImprovementAudit: { ...worker, query: { id: rectifications[0].id } },
    groundImprovementRetest: {
      as: mended.executor.loginName,
      query: { id: mended.id, ...place, type: 'add' },
    },
  }
})
