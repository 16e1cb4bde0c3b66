/*
 * Lists the routes of the defects' pages, each with its path, its `life` and the page to load. The
 * pages are given as functions, so the code of a page is imported only when its function is
 * called. The review, the follow-up and the request to close share one component, so a change to
 * it reaches all three.
 */
import { screen, sheet } from '@/app/services/lives'

/**
 * Both statistics paths use this one object, so a change here applies to each of them.
 */
const statistics = {
  life: 'until-map' as const,
  tellsMap: true,
  page: () => import('./StatisticsOverview.vue'),
}

/** Defects */
export default [
  // One page counts defects and hidden dangers.
  sheet('/defect', statistics),
  sheet('/hiddenDanger', statistics),
  sheet('/defectList', { life: 'detours', page: () => import('./StatisticsList.vue') }),
  sheet('/defectDetails', { life: 'visit', page: () => import('./StatisticsDetail.vue') }),
  screen('/defectManager', { life: 'arrow', page: () => import('./DefectList.vue') }),
  screen('/recondition', { life: 'visit', page: () => import('./RepairList.vue') }),
  screen('/reconditionDetail', { life: 'visit', page: () => import('./RepairDetail.vue') }),
  screen('/reconditionCheck', { life: 'visit', page: () => import('./RepairEntry.vue') }),
  screen('/addDefect', { life: 'visit', page: () => import('./DefectReport.vue') }),
  screen('/defectDetail', { life: 'visit', page: () => import('./DefectDetail.vue') }),
  screen('/defectToHidden', { life: 'visit', page: () => import('./DangerConversion.vue') }),
  screen('/pigNeweonhole', { life: 'visit', page: () => import('./DefectArchive.vue') }),
  screen('/defectCheck', { life: 'visit', page: () => import('./DefectHandling.vue') }),
  screen('/trackProcess', { life: 'visit', page: () => import('./DefectHandling.vue') }),
  screen('/applyClose', { life: 'visit', page: () => import('./DefectHandling.vue') }),
]
