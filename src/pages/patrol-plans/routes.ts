/*
 * Maps the addresses of the patrol plan screens to their pages, each with the life its screen is
 * given. Pages are imported inside functions, so building this list loads none of them. Several
 * addresses share a page, and the life belongs to the address: `RecordSearch.vue` is 'arrow' under
 * one and 'visit-or-map' under another. The spelling of a path is part of the address that other
 * code opens, such as `/PatroDetail`, so it can't be changed here alone.
 */
import { screen } from '@/app/services/lives'

/**
 * Three addresses take this same loader. The module is evaluated once however many of them are
 * opened, so anything kept at its top level would be shared between them.
 */
const assignTowers = () => import('./AssignTowers.vue')

/** Patrol plans, tasks and records */
export default [
  screen('/PowerPlan', { life: 'visit-or-map', page: () => import('./PowerPlans.vue') }),
  screen('/FaultTour', { life: 'visit-or-map', page: () => import('./TowerTasks.vue') }),
  screen('/FaultTourList', { life: 'arrow', page: () => import('./TaskPlans.vue') }),
  screen('/PatroDetail', { life: 'visit', page: () => import('./RecordDetail.vue') }),
  screen('/PatrolRecord', { life: 'visit-or-map', page: () => import('./RecordList.vue') }),
  screen('/PeriodTour', { life: 'visit-or-map', page: () => import('./TowerTasks.vue') }),
  screen('/PeriodTourList', { life: 'arrow', page: () => import('./TaskPlans.vue') }),
  screen('/SpecialTour', { life: 'visit-or-map', page: () => import('./TowerTasks.vue') }),
  screen('/SpecialTourPlanList', { life: 'arrow', page: () => import('./TaskPlans.vue') }),
  screen('/TaskPools', { life: 'visit-or-map', page: () => import('./TowerTasks.vue') }),
  screen('/SpecialTourList', { life: 'arrow', page: () => import('./RecordSearch.vue') }),
  screen('/SpecialTourMe', { life: 'visit-or-map', page: () => import('./RecordSearch.vue') }),
  screen('/ydxjPlan', { life: 'arrow', page: () => import('./PlanList.vue') }),
  screen('/planDetail', { life: 'visit-or-map', page: () => import('./PlanDetail.vue') }),
  screen('/regionTour', { life: 'arrow', page: () => import('./SpecialPlan.vue') }),
  screen('/zoneTour', { life: 'visit-or-map', page: () => import('./SpecialPlan.vue') }),
  screen('/falutMove', { life: 'visit-or-map', page: () => import('./LinePlan.vue') }),
  screen('/powerClass', { life: 'visit-or-map', page: () => import('./LinePlan.vue') }),
  screen('/fzZhiPai', { life: 'arrow', page: () => import('./AssignPlans.vue') }),
  screen('/fzDeatile', { life: 'visit-or-map', page: assignTowers }),
  screen('/landDeatil', { life: 'visit-or-map', page: assignTowers }),
  screen('/sdZhiPai', { life: 'arrow', page: () => import('./AssignPlans.vue') }),
  screen('/zyZhiPai', { life: 'arrow', page: () => import('./AssignPlans.vue') }),
  screen('/zyDeatil', { life: 'visit-or-map', page: assignTowers }),
]
