import { defectsOf } from '@sandbox/areas/defects/state'
import { world } from '@/testing'
import { everyScreen } from '@/testing/every-screen'
import routes from './routes'

everyScreen(routes, () => {
  const { id, repair } = defectsOf(world).find(({ repair }) => repair)!
  const defect = { query: { id } }
  return {
    defectDetails: defect,
    defectDetail: defect,
    defectToHidden: defect,
    pigNeweonhole: defect,
    defectCheck: defect,
    trackProcess: defect,
    applyClose: defect,
    reconditionDetail: { query: { id: repair!.id } },
    reconditionCheck: { query: { repairId: repair!.id, status: '3' } },
  }
})
