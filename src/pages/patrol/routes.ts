/*
 * Lists the patrol screens, each with its path, its `life` and a function that imports its page,
 * so that the table itself pulls in no page. Several paths share a page: both report paths open
 * `PatrolReport.vue`, both scan results `ScanResult.vue`, and three paths lead to
 * `NothingHere.vue`. Paths are used as literal text elsewhere, as in `/spectionUp?type=0` after a
 * scan, so even an odd spelling has to stay as it is.
 */
import { screen } from '@/app/services/lives'

/** Patrol execution */
export default [
  screen('/inspectionIndex', { life: 'run', page: () => import('./PatrolHome.vue') }),
  screen('/QuickInspection', { life: 'detours', page: () => import('./PatrolReport.vue') }),
  screen('/spectionUp', { life: 'detours', page: () => import('./PatrolReport.vue') }),
  screen('/materialObject', { life: 'visit', page: () => import('./NearestTower.vue') }),
  screen('/scanCodePage', { life: 'visit', page: () => import('./CodeScanner.vue') }),
  screen('/lineScanResult', { life: 'arrow', page: () => import('./ScanResult.vue') }),
  screen('/towerScanResult', { life: 'arrow', page: () => import('./ScanResult.vue') }),
  screen('/offLineMsg', { life: 'visit', page: () => import('./offline/OfflineCache.vue') }),
  screen('/offLineList', { life: 'visit', page: () => import('./offline/OfflineMenu.vue') }),
  screen('/offLineUpload', { life: 'visit', page: () => import('./offline/OfflineUpload.vue') }),
  screen('/offLineHidden', { life: 'visit', page: () => import('./navigation/NothingHere.vue') }),
  screen('/offLineDefect', { life: 'visit', page: () => import('./navigation/NothingHere.vue') }),
  screen('/lineStatus', { life: 'arrow', page: () => import('./arrival/LineArrivals.vue') }),
  screen('/towerListView', { life: 'visit', page: () => import('./arrival/TowerArrivals.vue') }),
  screen('/PositionCorrection', { life: 'visit', page: () => import('./positions/PositionProposal.vue') }),
  screen('/standardCheck', { life: 'visit', page: () => import('./positions/ProposalList.vue') }),
  screen('/checkDetail', {
    life: 'visit',
    // Reached from a card of `/standardCheck`, which is also where the user returns after a
    // decision; a refused audit stays here.
    page: () => import('./positions/ProposalAudit.vue'),
  }),
  screen('/smartnavigation', { life: 'visit', page: () => import('./navigation/SmartNavigation.vue') }),
  screen('/navigationNew', { life: 'visit', page: () => import('./navigation/NothingHere.vue') }),
  screen('/seePdf', { life: 'visit', page: () => import('./Manual.vue') }),
]
