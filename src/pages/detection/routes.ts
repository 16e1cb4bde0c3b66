import { screen } from '@/app/services/page-life'

/** Detection and grounding maintenance */
export default [
  screen('/checkPlan'),
  screen('/checkPlanDetail'),
  screen('/checkInspectionList'),
  screen('/DetectionTask'),
  screen('/DetectionRedTask'),
  screen('/GroundCheck'),
  screen('/InfraredCheck'),
  screen('/RedTest'),
  screen('/SaveRecord'),
  screen('/addCheckPlan'),
  screen('/earthExcavation'),
  screen('/earthExcavationAdd'),
  screen('/earthExcavationDetail'),
  screen('/earthExcavationAudit'),
  screen('/earthExcavationAddDefects'),
  screen('/groundImprovement'),
  screen('/groundImprovementAdd'),
  screen('/groundImprovementDetail'),
  screen('/groundImprovementAudit'),
  screen('/groundImprovementRetest'),
]
