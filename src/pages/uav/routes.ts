import { screen, sheet } from '@/app/services/page-life'

/** UAV and helicopter patrol */
export default [
  sheet('/uavImage'),
  sheet('/uavPatrolPlan'),
  sheet('/insert_uav_plan'),
  sheet('/uavPatrolTask'),
  sheet('/autograph'),
  sheet('/helicopter'),
  screen('/uav'),
  screen('/poiltTask'),
]
