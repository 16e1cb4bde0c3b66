/*
 * Ties each keep-watch path to a page component and to the `life` that its screen has. The
 * components sit behind dynamic imports, so a page's code loads only once its `page` function is
 * called. Links must repeat the paths letter by letter, `/SquatDeatil` included.
 */
import { screen } from '@/app/services/lives'

/** Keep-watch tasks */
export default [
  screen('/squatTask', { life: 'arrow', page: () => import('./PlanList.vue') }),
  screen('/keepWatchCreate', {
    life: 'visit-or-map',
    page: () => import('./TaskCreation.vue'),
  }),
  screen('/changeInformation', {
    life: 'visit-or-map',
    page: () => import('./TaskEdit.vue'),
  }),
  screen('/SquatDeatil', { life: 'visit', page: () => import('./TaskDetail.vue') }),
  screen('/MySquat', { life: 'visit-or-map', page: () => import('./DayTasks.vue') }),
  screen('/SquatReacordList', { life: 'arrow', page: () => import('./RecordList.vue') }),
  screen('/SquatReacoDeatil', { life: 'visit-or-map', page: () => import('./RecordDetail.vue') }),
  screen('/SquatGoUp', { life: 'visit', page: () => import('./WatchReport.vue') }),
]
