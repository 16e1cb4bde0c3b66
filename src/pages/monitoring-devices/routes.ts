import { sheet } from '@/app/services/page-life'

/** Online monitoring: spacers, balls, galloping, insulators, overview */
export default [
  sheet('/monitorDevice'),
  sheet('/conditionMonitor'),
  sheet('/monitorDetails'),
  sheet('/smartSpacer'),
  sheet('/spacerDeatil'),
  sheet('/stateBall'),
  sheet('/ballDeatile'),
  sheet('/sumall'),
  sheet('/linedance'),
  sheet('/linedanceNew'),
  sheet('/insulator'),
  sheet('/insulatorDetail'),
  sheet('/linedanceDetail'),
]
