/*
 * Declares three pages as sheets, each with its own life, whose components are imported only when
 * `page` is called.
 */
import { sheet } from '@/app/services/lives'

/** The map home's own small pages */
export default [
  sheet('/home', {
    name: 'Home',
    life: 'from-first-return',
    tellsMap: true,
    page: () => import('./Home.vue'),
  }),
  sheet('/map', {
    name: 'Map',
    life: 'until-map',
    page: () => import('./PointCloud.vue'),
  }),
  sheet('/ydxjPerson', { life: 'visit', tellsMap: true, page: () => import('./PatrollerCard.vue') }),
]
