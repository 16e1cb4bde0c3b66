import { sheet } from '@/app/services/page-life'

/** The map home's own small pages */
export default [
  sheet('/home', { name: 'Home', page: () => import('./Home.vue') }),
  sheet('/map', {
    name: 'Map',
    life: 'kept-silent',
    keepAlive: true,
    page: () => import('./PointCloud.vue'),
  }),
  sheet('/ydxjPerson', { page: () => import('./PatrollerCard.vue') }),
]
