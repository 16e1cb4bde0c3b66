/*
 * Declares the maintenance and acceptance screens, giving each path a `life` and the component it
 * shows. Components are imported by functions, so their code is loaded when such a function is
 * called, not with this table. Screens that share a component also share one options object, and
 * only the path tells them apart.
 */
import { screen, sheet } from '@/app/services/lives'

/**
 * Used for the seven item forms for towers, conductors and grounding. `as const` keeps `life` as
 * the literal 'visit'; without it the property would widen to `string` in this separate object.
 */
const contentForm = {
  life: 'visit' as const,
  page: () => import('./projects/ContentForm.vue'),
}
/**
 * Adding and modifying an item use the same form.
 */
const itemForm = { life: 'visit', page: () => import('./acceptance/ItemForm.vue') } as const

/** Smart maintenance and acceptance */
export default [
  screen('/MaintenanceIndex', { life: 'visit-or-map', page: () => import('./MaintenanceHome.vue') }),

  screen('/maintenceFix', { life: 'arrow', page: () => import('./projects/ProjectList.vue') }),
  screen('/fixAddProject', { life: 'detours', page: () => import('./projects/NewProject.vue') }),
  screen('/editContent', { life: 'visit', page: () => import('./projects/ProjectEdit.vue') }),
  screen('/contentPlanDetails', { life: 'detours', page: () => import('./projects/ProjectDetail.vue') }),
  screen('/contentToPlan', {
    life: 'visit',
    page: () => import('./projects/PlanLinking.vue'),
  }),
  screen('/towerAddContent', contentForm),
  screen('/towerHadDown', contentForm),
  screen('/towerRemoveContent', contentForm),
  screen('/lineAddContent', contentForm),
  screen('/lineRemoveContent', contentForm),
  screen('/groundAddContent', contentForm),
  screen('/groundRemoveContent', contentForm),

  screen('/fixControl', { life: 'arrow', page: () => import('./days/ProgressList.vue') }),
  screen('/controlList', { life: 'visit', page: () => import('./days/ProgressMonth.vue') }),
  screen('/dayPlanning', { life: 'arrow', page: () => import('./days/PlanningList.vue') }),
  screen('/dayplanArrange', { life: 'visit', page: () => import('./days/PlanningBoard.vue') }),
  screen('/dayplanView', { life: 'visit', page: () => import('./days/PlanCalendar.vue') }),
  screen('/dayplanWork', { life: 'visit', page: () => import('./days/FieldWork.vue') }),

  screen('/acceptancePlan', { life: 'arrow', page: () => import('./acceptance/PlanList.vue') }),
  screen('/acceptancePlanCreate', { life: 'visit', page: () => import('./acceptance/NewPlan.vue') }),
  screen('/rectificationList', { life: 'visit', page: () => import('./acceptance/ItemList.vue') }),
  screen('/rectificationDeatil', { life: 'visit', page: () => import('./acceptance/ItemDetail.vue') }),
  screen('/addedRectification', itemForm),
  screen('/rectificationModify', itemForm),

  sheet('/DigitalList', {
    life: 'visit',
    tellsMap: true,
    // The only entry made with `sheet`, and the only one that sets `tellsMap`.
    page: () => import('./insulators/DetectionService.vue'),
  }),
  screen('/SaltTightnessTest', { life: 'visit', page: () => import('./insulators/SaltDensity.vue') }),
  screen('/ZeroValueTest', { life: 'visit', page: () => import('./insulators/ZeroValue.vue') }),
]
