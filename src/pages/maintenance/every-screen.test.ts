/*
 * Hands `everyScreen` the maintenance routes and a callback that gives, by route name, what a
 * screen is opened with: a record, a query or input to fill in. Project screens share one record,
 * and rectification screens take theirs from one acceptance plan.
 */
import { acceptancesOf, projectsOf } from '@sandbox/areas/maintenance/state'
import { world } from '@/testing'
import { everyScreen } from '@/testing/every-screen'
import { ContentKinds } from './projects/kinds'
import routes from './routes'

everyScreen(routes, () => {
  const { id, name, unit, type, builder, cross, funding, supervisor } = projectsOf(world)[0]
  // The first project of the test world, under the field names of `MaintenanceProject`.
  const record = {
    id,
    engineerName: name,
    ywdwId: unit.id,
    ywdwName: unit.name,
    engineerType: type,
    constructUnitId: builder,
    isCrossCode: cross,
    organization: funding,
    supervisionUnitCode: supervisor,
  }
  const ofProject = [
    ...['contentPlanDetails', 'contentToPlan', ...Object.keys(ContentKinds)],
    ...['controlList', 'dayplanArrange', 'dayplanView', 'dayplanWork'],
  ]
  const plan = acceptancesOf(world)[0]
  const ofPlan = { query: { plan_id: plan.id, proname: plan.name, remark: plan.remarks, entype: '1' } }
  // `id` is the item's here, but `proname` is still its plan's.
  const ofItem = { query: { id: plan.items[0].id, proname: plan.name, entype: '1' } }
  return {
    ...Object.fromEntries(ofProject.map((route) => [route, { record }])),
    SaltTightnessTest: { local: true },
    rectificationList: ofPlan,
    addedRectification: ofPlan,
    rectificationDeatil: ofItem,
    editContent: { record: { ...record, listed: { pageNo: 1 } }, filling: { changes: true } },
    rectificationModify: { ...ofItem, filling: { changes: true } },
  }
})
