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
  screen('/offLineMsg'),
  screen('/offLineList'),
  screen('/offLineUpload'),
  screen('/offLineHidden'),
  screen('/offLineDefect'),
  screen('/lineStatus'),
  screen('/towerListView'),
  screen('/PositionCorrection', { page: () => import('./positions/PositionProposal.vue') }),
  screen('/standardCheck', { page: () => import('./positions/ProposalList.vue') }),
  screen('/checkDetail', { page: () => import('./positions/ProposalAudit.vue') }),
  screen('/smartnavigation', { page: () => import('./navigation/SmartNavigation.vue') }),
  screen('/navigationNew'),
  screen('/seePdf'),
]
