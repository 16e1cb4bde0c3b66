import { screen, sheet } from '@/app/services/page-life'

/** Defects */
export default [
  sheet('/defect', { keepAlive: true, page: () => import('./StatisticsOverview.vue') }),
  sheet('/defectList', {
    life: 'kept-silent',
    keepAlive: true,
    opener: 'defect',
    page: () => import('./StatisticsList.vue'),
  }),
  sheet('/defectDetails', { life: 'plain', page: () => import('./StatisticsDetail.vue') }),
  screen('/defectManager', { life: 'arrow', page: () => import('./DefectList.vue') }),
  screen('/recondition', { page: () => import('./RepairList.vue') }),
  screen('/reconditionDetail', { page: () => import('./RepairDetail.vue') }),
  screen('/reconditionCheck', { page: () => import('./RepairEntry.vue') }),
  screen('/addDefect', { page: () => import('./DefectReport.vue') }),
  screen('/defectDetail', { page: () => import('./DefectDetail.vue') }),
  screen('/defectToHidden', { page: () => import('./DangerConversion.vue') }),
  screen('/pigNeweonhole', { page: () => import('./DefectArchive.vue') }),
  screen('/defectCheck', { page: () => import('./DefectHandling.vue') }),
  screen('/trackProcess', { page: () => import('./DefectHandling.vue') }),
  screen('/applyClose', { page: () => import('./DefectHandling.vue') }),
]
