import { screen, sheet } from '@/app/services/page-life'

/** Inspection oversight and personnel */
export default [
  sheet('/replay'),
  sheet('/movefix'),
  sheet('/personList'),
  sheet('/cycleTour'),
  sheet('/qjSpecialTour'),
  sheet('/watchTour'),
  sheet('/linedwList'),
  sheet('/testingmanage'),
  sheet('/inspectionRecord'),
  sheet('/inspectionDetails'),
  sheet('/lineAnalysis'),
  screen('/positionlist'),
  screen('/trackView'),
  screen('/locationNow'),
  screen('/location'),
]
