/*
 * Declares the routes of this area as one exported list, each entry joining a path to a `life` and
 * a function that imports its page. Because the imports are dynamic, a page's code is fetched only
 * when that function is called. Entries used under several paths are kept in constants.
 */
import { screen, sheet } from '@/app/services/lives'

const board = { life: 'visit-or-map', page: () => import('./PositionBoard.vue') } as const
/**
 * Only the page is shared here: `/trackView` gives it the life `visit`, `/replay` gives it
 * `until-map` and `tellsMap`.
 */
const replay = () => import('./TrackReplay.vue')
const patrolsOfKind = { life: 'visit', page: () => import('./PatrolsOfKind.vue') } as const

/** Who patrols where, and the figures of their work */
export default [
  screen('/locationNow', board),
  screen('/location', board),
  screen('/positionlist', { life: 'detours', page: () => import('./PositionList.vue') }),
  screen('/trackView', { life: 'visit', page: replay }),
  sheet('/replay', { life: 'until-map', tellsMap: true, page: replay }),

  sheet('/movefix', { life: 'until-map', tellsMap: true, page: () => import('./PatrolFigures.vue') }),
  sheet('/personList', { life: 'visit', page: () => import('./StaffList.vue') }),
  sheet('/cycleTour', patrolsOfKind),
  sheet('/qjSpecialTour', patrolsOfKind),
  sheet('/watchTour', patrolsOfKind),
  sheet('/linedwList', { life: 'visit', page: () => import('./ArrivalList.vue') }),
  sheet('/testingmanage', { life: 'run', page: () => import('./DetectionList.vue') }),

  sheet('/inspectionRecord', { life: 'until-map', tellsMap: true, page: () => import('./RecordList.vue') }),
  sheet('/inspectionDetails', { life: 'visit', page: () => import('./RecordDetail.vue') }),
  sheet('/lineAnalysis', { life: 'visit', page: () => import('./ArrivalAnalysis.vue') }),
]
