/*
 * Lists the routes for crossings, pairing each path with a lifetime and a page. The pages are
 * given as functions around `import()`, so loading this list doesn't load their components.
 * `/strideYhOverview` and `/strideYhList` show the same component and differ only in their path.
 */
import { screen, sheet } from '@/app/services/lives'

/** Crossings */
export default [
  sheet('/threeSpansDetail', {
    life: 'until-map',
    tellsMap: true,
    page: () => import('./CrossingOverview.vue'),
  }),
  sheet('/stride', { life: 'until-map', tellsMap: true, page: () => import('./CrossingStatistics.vue') }),
  sheet('/strideDevice', { life: 'visit', page: () => import('./DeviceList.vue') }),
  sheet('/strideDetail', { life: 'run', page: () => import('./PointList.vue') }),
  sheet('/strideListNew', { life: 'until-map', tellsMap: true, page: () => import('./CrossingLedger.vue') }),
  sheet('/updateStride', { life: 'visit', page: () => import('./CrossingEdit.vue') }),
  sheet('/strideYhOverview', { life: 'visit', page: () => import('./DangersAlone.vue') }),
  sheet('/strideYhList', { life: 'visit', page: () => import('./DangersAlone.vue') }),
  screen('/threeSpans', { life: 'arrow', page: () => import('./PatrolList.vue') }),
]
