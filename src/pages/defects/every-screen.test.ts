/*
 * Gives the shared screen check, for the defects' routes, the query each screen opens with, taken
 * from records in `world`, and a user where the state decides who may act.
 */
import { defectsOf, lineOf } from '@sandbox/areas/defects/state'
import { world } from '@/testing'
import { everyScreen } from '@/testing/every-screen'
import routes from './routes'

everyScreen(routes, () => {
  // Its repair must be in "0", because the repair screens take their ids from the same record.
  const { id, repair } = defectsOf(world).find(({ repair }) => repair?.status === '0')!
  const defect = { query: { id } }
  const { city } = world.province.person('chenli')!
  /** One in this state, and who may handle it */
  const inState = (state: string) => {
    // With no such defect in the user's city, reading `found.id` throws.
    const found = defectsOf(world).find((one) => one.status === state && lineOf(one).city === city)!
    return { as: 'chenli', query: { id: found.id } }
  }
  return {
    defectDetails: defect,
    defectDetail: defect,
    defectToHidden: inState('1'),
    pigNeweonhole: inState('1'),
    defectCheck: inState('3'),
    trackProcess: defect,
    applyClose: defect,
    reconditionDetail: { query: { id: repair!.id } },
    reconditionCheck: { query: { repairId: repair!.id, status: '3' } },
  }
})
