import { sheet } from '@/app/services/page-life'

/** Faults */
export default [
  sheet('/faultTrip'),
  sheet('/faultTripDetails'),
  sheet('/addNewFault'),
  sheet('/faultDistributed'),
  sheet('/faultDeatile'),
  sheet('/recourdFault'),
  sheet('/recourdDeatile'),
]
