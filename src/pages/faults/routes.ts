import { sheet } from '@/app/services/lives'

/** Faults */
export default [
  sheet('/faultTrip', { life: 'until-map', tellsMap: true, page: () => import('./TripStatistics.vue') }),
  sheet('/faultTripDetails', { life: 'visit', page: () => import('./TripList.vue') }),
  sheet('/addNewFault', { life: 'visit', page: () => import('./TripEntry.vue') }),
  sheet('/faultDistributed', { life: 'until-map', tellsMap: true, page: () => import('./LocatedList.vue') }),
  sheet('/faultDeatile', { life: 'visit', page: () => import('./LocatedDetail.vue') }),
  sheet('/recourdFault', { life: 'until-map', tellsMap: true, page: () => import('./RecordingList.vue') }),
  sheet('/recourdDeatile', { life: 'visit', page: () => import('./RecordingBrief.vue') }),
]
