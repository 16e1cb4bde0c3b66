import { groundWorkOf, lineOf, plansOf } from '@sandbox/areas/detection/state'
import { world } from '@/testing'
import { everyScreen } from '@/testing/every-screen'
import routes from './routes'

everyScreen(routes, () => {
  const [infrared, ground] = plansOf(world)
  const { excavations, rectifications } = groundWorkOf(world)
  const [{ id, tower }, , corroded] = excavations
  const place = { lineName: lineOf({ tower }).fullName, towerId: tower.id, towerName: tower.number }
  const task = { record: { id: ground.tasks[4].id, lineName: place.lineName, startTowerId: tower.id } }
  return {
    addCheckPlan: { query: { val: '1' } },
    checkPlanDetail: { record: { id: ground.id, planType: '2', lineName: place.lineName } },
    SaveRecord: task,
    RedTest: task,
    GroundCheck: { query: { id: ground.tasks[0].id } },
    InfraredCheck: { query: { id: infrared.tasks[0].id } },
    earthExcavation: { as: 'chenli' },
    groundImprovement: { as: 'sunyan' },
    earthExcavationDetail: { as: 'chenli', query: { id: corroded.id, endFlag: '0' } },
    earthExcavationAudit: { query: { id, towerId: tower.id } },
    earthExcavationAddDefects: { query: place },
    groundImprovementDetail: { query: { id: rectifications[1].id } },
    groundImprovementAudit: { query: { id: rectifications[0].id } },
    groundImprovementRetest: { query: { id: rectifications[0].id, ...place, type: 'add' } },
  }
})
