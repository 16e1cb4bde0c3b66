/*
 * Supplies what each screen about hidden dangers needs to be opened by the shared check of all
 * routes. The entries are keyed by route name and give the query, the user where it matters, and
 * how the form is to be filled in. The ids refer to records of the sandbox, so they must exist
 * there in a state that suits the screen.
 */
import { dangerById } from '@sandbox/areas/hidden-dangers/state'
import { world } from '@/testing'
import { everyScreen } from '@/testing/every-screen'
import routes from './routes'

const danger = (dangerId: string) => ({ query: { dangerId } })
/**
 * For forms that are opened to change an existing record.
 */
const changed = (dangerId: string) => ({ ...danger(dangerId), filling: { changes: true } })

// The sandbox is prepared in the same function that returns the entries, so Weipai finds HD2
// without a camera and one can be bound.
everyScreen(routes, () => {
  // No camera is bound to it yet.
  dangerById(world, 'HD2')!.cameras = []
  return {
    HiddenDetail: danger('HD4'),
    faultPage: { query: { item: 'HD1' } },
    pigeonhole: {
      query: { id: 'HD1', bigTypeId: '1', bigTypeName: '机械碰线' },
      filling: { changes: true },
    },
    HiddenConnect: { ...danger('HD2'), filling: { changes: true, first: ['新增线路'] } },
    Weipai: danger('HD2'),
    TailAfterServer: danger('HD2'),
    RankChange: {
      query: { dangerId: 'HD2', dangerGradeId: '2', dangerGradeName: '严重' },
      filling: { changes: true },
    },
    ApplyForClose: danger('HD2'),
    CloseCheck: danger('HD7'),
    HiddenCheck: changed('HD2'),
    HiddenCheckShortOut: changed('HD3'),
    HiddenCheckTree: changed('HD4'),
    HiddenCheckFish: changed('HD5'),
    HiddenCheckFire: changed('HD6'),
    addRemiburse: danger('HD4'),
    Reimbursement: { query: { id: 'VHD4' }, filling: { changes: true } },
    ReimburseDetail: { query: { id: 'VHD4' } },
    inspectorRectification: { as: 'chenli' },
    inspectorRectificationAdd: { as: 'chenli', query: { dangerId: 'HD2', entertype: '1' } },
    inspectorRectificationDetail: { as: 'chenli', query: { id: 'OHD3' } },
    inspectorRectificationCheck: { query: { repairId: 'OHD2', status: '3' } },
    yhDetails: { query: { id: 'HD8' } },
  }
})
