import { sheet } from '@/app/services/page-life'

/** Grid operation overview */
export default [
  sheet('/lineList', { name: 'LineList' }),
  sheet('/flowList'),
  sheet('/lineDetail', {
    name: 'LineDetail',
    life: 'visit',
    tellsMap: true,
    page: () => import('./LineDetail.vue'),
  }),
  sheet('/xlgmList'),
  sheet('/xlgmStatistics'),
  sheet('/powerflow'),
  sheet('/flow'),
  sheet('/powerRisk'),
  sheet('/cityriskmsg'),
  sheet('/riskdeatils'),
  sheet('/provicerisk'),
  sheet('/leadUsersView'),
  sheet('/leadUsersList'),
]
