/*
 * Hands the routes to `everyScreen` together with what certain screens need to open, taken from
 * the sandbox's walkers and patrols.
 */
import { demoWalkers } from '@sandbox/areas/map-home/state'
import { patrolsOf } from '@sandbox/areas/patrol/state'
import { world } from '@/testing'
import { everyScreen } from '@/testing/every-screen'
import routes from './routes'

everyScreen(routes, () => {
  const { person, lng, lat, at } = demoWalkers()[0]
  // Serves both as a person in the list and as the record of the track; the offline person beside
  // it has nothing but a name.
  const row = {
    user_id: person.id,
    user_name: person.name,
    company_name: '云汉公司',
    dept_name: '输电运维一班',
    enname: person.role,
    GB_longitude: lng,
    GB_latitude: lat,
    record_time: at,
  }
  const { id } = patrolsOf(world)[0]
  return {
    locationNow: { unhurried: true },
    location: { unhurried: true },
    positionlist: { record: { onLine: [row], offLine: [{ user_name: '孙岩' }] }, local: true },
    trackView: { record: row, leaves: true },
    replay: { record: { user_id: person.id, ydxj_type: '3' }, leaves: true },
    inspectionDetails: { query: { id }, record: { id, lineName: '500kV云汉一线' } },
  }
})
