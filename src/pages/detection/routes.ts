/*
 * Lists the routes of detection and grounding, each with a `life` and a page that is imported when
 * it is needed. Tests and other modules refer to these screens by name, the path without its
 * slash, so changing a path affects them too.
 */
import { screen } from '@/app/services/lives'

/**
 * Two task routes share this page.
 */
const tasks = () => import('./TaskList.vue')
/**
 * Excavations and rectifications share this list but not its `life`: after a visit to the patrol
 * home, the `run` list is asked with its old filter and the `arrow` list without it.
 */
const works = () => import('./grounding/WorkList.vue')

/** Detection and grounding maintenance */
export default [
  screen('/checkPlan', { life: 'arrow', page: () => import('./PlanList.vue') }),
  screen('/addCheckPlan', { life: 'run', page: () => import('./PlanForm.vue') }),
  screen('/checkPlanDetail', { life: 'visit', page: () => import('./PlanDetail.vue') }),
  screen('/DetectionTask', { life: 'arrow', page: tasks }),
  screen('/DetectionRedTask', { life: 'arrow', page: tasks }),
  screen('/SaveRecord', { life: 'detours', page: () => import('./GroundEntry.vue') }),
  screen('/RedTest', { life: 'detours', page: () => import('./InfraredEntry.vue') }),
  screen('/checkInspectionList', { life: 'arrow', page: () => import('./RecordList.vue') }),
  screen('/GroundCheck', { life: 'visit', page: () => import('./GroundRecord.vue') }),
  screen('/InfraredCheck', { life: 'visit', page: () => import('./InfraredRecord.vue') }),

  screen('/earthExcavation', { life: 'run', page: works }),
  screen('/earthExcavationAdd', { life: 'visit', page: () => import('./grounding/ExcavationForm.vue') }),
  screen('/earthExcavationDetail', { life: 'visit', page: () => import('./grounding/ExcavationDetail.vue') }),
  screen('/earthExcavationAudit', {
    life: 'detours',
    // `excavationReportAt` finds the open draft of this report by the name `earthExcavationAudit`
    // and the `towerId` in its query, so both must stay as they are.
    page: () => import('./grounding/ExcavationReport.vue'),
  }),
  screen('/earthExcavationAddDefects', { life: 'visit', page: () => import('./grounding/DefectEditor.vue') }),
  screen('/groundImprovement', { life: 'arrow', page: works }),
  screen('/groundImprovementAdd', { life: 'visit', page: () => import('./grounding/RectificationForm.vue') }),
  screen('/groundImprovementDetail', {
    life: 'detours',
    page: () => import('./grounding/RectificationDetail.vue'),
  }),
  screen('/groundImprovementAudit', {
    life: 'visit',
    page: () => import('./grounding/RectificationReport.vue'),
  }),
  screen('/groundImprovementRetest', { life: 'detours', page: () => import('./grounding/Retest.vue') }),
]
