import { dangerById } from '@sandbox/areas/hidden-dangers/state'
import { world } from '@/testing'
import { everyScreen } from '@/testing/every-screen'
import routes from './routes'

const danger = (dangerId: string) => ({ query: { dangerId } })

everyScreen(routes, () => {
  // No camera is bound to it yet.
  dangerById(world, 'HD2')!.cameras = []
  return {
    HiddenDetail: danger('HD4'),
    faultPage: { query: { item: 'HD1' } },
    pigeonhole: { query: { id: 'HD1', bigTypeId: '1', bigTypeName: '机械碰线' } },
    HiddenConnect: { ...danger('HD2'), filling: { first: ['新增线路'] } },
    Weipai: danger('HD2'),
    TailAfterServer: danger('HD2'),
    RankChange: danger('HD2'),
    ApplyForClose: danger('HD2'),
    CloseCheck: danger('HD7'),
    HiddenCheck: danger('HD2'),
    HiddenCheckShortOut: danger('HD3'),
    HiddenCheckTree: danger('HD4'),
    HiddenCheckFish: danger('HD5'),
    HiddenCheckFire: danger('HD6'),
    addRemiburse: danger('HD4'),
    Reimbursement: { query: { id: 'VHD4' } },
    ReimburseDetail: { query: { id: 'VHD4' } },
    inspectorRectification: { as: 'chenli' },
    inspectorRectificationAdd: { as: 'chenli', query: { dangerId: 'HD2', entertype: '1' } },
    inspectorRectificationDetail: { as: 'chenli', query: { id: 'OHD3' } },
    inspectorRectificationCheck: { query: { repairId: 'OHD2', status: '3' } },
    yhDetails: { query: { id: 'HD8' } },
  }
})
