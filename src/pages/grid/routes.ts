import { sheet } from '@/app/services/page-life'

/** Grid operation overview */
export default [
  sheet('/lineList', { name: 'LineList' }),
  sheet('/flowList'),
  sheet('/lineDetail', { name: 'LineDetail', life: 'fresh', page: () => import('./LineDetail.vue') }),
  sheet('/xlgmList'),
  sheet('/xlgmStatistics'),
  sheet('/powerflow', { keepAlive: true }),
  sheet('/flow'),
  sheet('/powerRisk'),
  sheet('/cityriskmsg'),
  sheet('/riskdeatils'),
  sheet('/provicerisk'),
  sheet('/leadUsersView'),
  sheet('/leadUsersList'),
]
