/*
 * Lists the area's screens, each with a page component that is imported when its `page` function
 * is called. Five sheets share their options through `overMap`; the remaining entries name their
 * own `life`.
 */
import { screen, sheet } from '@/app/services/lives'

/**
 * Spread into each sheet that uses it, so a change here reaches all five; `as const` keeps `life`
 * a literal type instead of a plain string.
 */
const overMap = { life: 'until-map', tellsMap: true } as const

/** UAV and helicopter patrol */
export default [
  sheet('/uavImage', { ...overMap, page: () => import('./SampleLibrary.vue') }),
  sheet('/helicopter', { ...overMap, page: () => import('./Helicopter.vue') }),
  sheet('/uavPatrolPlan', { ...overMap, page: () => import('./PlanList.vue') }),
  sheet('/insert_uav_plan', { ...overMap, page: () => import('./PlanForm.vue') }),
  sheet('/uavPatrolTask', { ...overMap, page: () => import('./TaskList.vue') }),
  sheet('/autograph', { life: 'visit', page: () => import('./Signature.vue') }),
  screen('/uav', { life: 'visit', page: () => import('./FlightList.vue') }),
  screen('/poiltTask', { life: 'arrow', page: () => import('./PilotTasks.vue') }),
]
