/*
 * Hands the shared screen check this area's routes, with the records and form choices its screens
 * are opened with, mostly read from the sandbox's world.
 */
import { tripsOf } from '@sandbox/areas/faults/state'
import { locatorOf } from '@sandbox/areas/faults/located'
import { world } from '@/testing'
import { everyScreen } from '@/testing/every-screen'
import routes from './routes'

everyScreen(routes, () => {
  // Not just any trip will do: equip_code needs one for which locatorOf finds a device.
  const trip = tripsOf(world).find(locatorOf)!
  const fault = {
    key_id: trip.id,
    fault_id: trip.id,
    equip_code: locatorOf(trip)!.code,
    line_name: trip.line.fullName,
  }
  const { city, voltage } = trip.line
  return {
    addNewFault: { filling: { with: { 运维单位: city.name, 电压等级: voltage.name } } },
    faultDeatile: { record: fault },
    recourdDeatile: { record: { name: '云青一线录波器', tripInfos: [{ name: '纵联差动保护', time: 12 }] } },
  }
})
