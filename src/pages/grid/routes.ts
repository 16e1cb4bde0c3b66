/*
 * Lists the sheets of the grid screens, each with its path, how long it lives and the page it
 * loads. Pages are given as functions around `import()`, so their code is fetched only when the
 * function is called.
 */
import { sheet } from '@/app/services/lives'

/**
 * Shared by the four overview screens; `as const` keeps `life` a literal type instead of any
 * string.
 */
const overview = { life: 'until-map', tellsMap: true } as const
/**
 * Three paths open this same list, so a change here affects all of them.
 */
const risks = { life: 'visit', page: () => import('./risks/RiskList.vue') } as const

/** Grid operation overview */
export default [
  sheet('/xlgmStatistics', { ...overview, page: () => import('./lines/ScaleStatistics.vue') }),
  sheet('/xlgmList', { life: 'visit', page: () => import('./lines/ScaleList.vue') }),
  sheet('/lineList', { name: 'LineList', life: 'visit', page: () => import('./lines/LineList.vue') }),
  sheet('/lineDetail', {
    name: 'LineDetail',
    life: 'visit',
    tellsMap: true,
    page: () => import('./lines/LineDetail.vue'),
  }),
  sheet('/flow', { ...overview, page: () => import('./load/TodaysLoad.vue') }),
  sheet('/flowList', { life: 'visit', page: () => import('./load/LoadList.vue') }),
  sheet('/powerflow', { life: 'run', page: () => import('./load/PowerFlow.vue') }),
  sheet('/powerRisk', { ...overview, page: () => import('./risks/RiskOverview.vue') }),
  sheet('/riskdeatils', risks),
  sheet('/cityriskmsg', risks),
  sheet('/provicerisk', risks),
  sheet('/leadUsersView', { ...overview, page: () => import('./users/UsersOverview.vue') }),
  sheet('/leadUsersList', { life: 'visit', page: () => import('./users/UsersList.vue') }),
]
