/*
 * Runs the shared every-screen test over the alarm routes, with records and a query for the
 * screens listed below.
 */
import { alarmsOf } from '@sandbox/areas/alarms/state'
import { placeOf } from '@sandbox/areas/alarms/rows'
import { world } from '@/testing'
import { everyScreen } from '@/testing/every-screen'
import routes from './routes'

everyScreen(routes, () => {
  // Needs a handled alarm of another kind than 'ice' in the world; without one the destructuring
  // throws.
  const { id, device } = alarmsOf(world).find(({ handled, kind }) => handled && kind !== 'ice')!
  const camera = { record: placeOf(device) }
  return {
    alarmback: { record: { recordid: id }, query: { userid: world.province.person('zhaolei')!.id } },
    warndeatil: camera,
    senddetail: camera,
    calcdetail: camera,
  }
})
