import { screen } from '@/app/services/page-life'

/** Patrol execution */
export default [
  screen('/inspectionIndex', { life: 'run', page: () => import('./PatrolHome.vue') }),
  screen('/QuickInspection', { page: () => import('./PatrolReport.vue') }),
  screen('/spectionUp', { page: () => import('./PatrolReport.vue') }),
  screen('/materialObject', { page: () => import('./NearestTower.vue') }),
  screen('/scanCodePage', { page: () => import('./CodeScanner.vue') }),
  screen('/lineScanResult', { life: 'arrow', page: () => import('./ScanResult.vue') }),
  screen('/towerScanResult', { life: 'arrow', page: () => import('./ScanResult.vue') }),
  screen('/offLineMsg', { page: () => import('./offline/OfflineCache.vue') }),
  screen('/offLineList', { page: () => import('./offline/OfflineMenu.vue') }),
  screen('/offLineUpload', { page: () => import('./offline/OfflineUpload.vue') }),
  screen('/offLineHidden', { page: () => import('./offline/OfflineReport.vue') }),
  screen('/offLineDefect', { page: () => import('./offline/OfflineReport.vue') }),
  screen('/lineStatus', { life: 'arrow', page: () => import('./arrival/LineArrivals.vue') }),
  screen('/towerListView', { page: () => import('./arrival/TowerArrivals.vue') }),
  screen('/PositionCorrection', { page: () => import('./positions/PositionProposal.vue') }),
  screen('/standardCheck', { page: () => import('./positions/ProposalList.vue') }),
  screen('/checkDetail', { page: () => import('./positions/ProposalAudit.vue') }),
  screen('/smartnavigation', { page: () => import('./navigation/SmartNavigation.vue') }),
  screen('/navigationNew'),
  screen('/seePdf', { page: () => import('./Manual.vue') }),
]
