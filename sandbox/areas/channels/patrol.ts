/** The micro-cameras' pictures as the patrol services return them: as absolute URLs. */
import type { Context } from 'hono'
import {
  endpoints,
  dayText,
  ok,
  paged,
  pictureUrl,
  inUserCompany,
  type Fields,
  type Services,
  type World,
} from '../../kit'
import type { Device, Person } from '../../province'
import { sentOn } from '../alarms/cameras'
import { alarmsOf, pictureOf } from '../alarms/state'
import { deviceById, devicesWith, distinct, lastReportText } from '../monitoring/state'

/**
 * The lists of cameras and of their lines start here, so they share one check of the user's
 * company. Called without fields, it returns all the cameras that the user may see.
 */
const camerasOf = (user: Person, { voltageId, lineId, towerId }: Fields = {}) =>
  devicesWith({ type: '010', voltage: voltageId, line: lineId, tower: towerId }).filter(({ line }) =>
    inUserCompany(user, line),
  )

export function patrolPictures(services: Services, world: World) {
  const { post } = endpoints(services, '/mobileBackstage/appPic')

  /** The latest first: its warnings, or the ordinary pictures of these days before today */
  const keysOf = (device: Device, alarmState: string, days = [0]) =>
    alarmState === '1'
      ? alarmsOf(world)
          .filter((alarm) => alarm.device === device && alarm.pictured)
          .map(pictureOf)
      : days.flatMap((ago) => sentOn(world, dayText(-ago), device)).map(({ key }) => key)

  // Takes the first key of each device, which is the latest one, and drops devices that have none.
  // The callers therefore page or return only cameras with a picture to show.
  const latest = (c: Context, devices: Device[], alarmState: string) =>
    devices.flatMap((device) => {
      const [key] = keysOf(device, alarmState)
      return key ? [{ key_id: device.id, equip_name: device.name, file_url: pictureUrl(c, key) }] : []
    })

  post('getPicRealList', (fields, user, c) =>
    paged(latest(c, camerasOf(user, fields), fields.alarm_state), fields),
  )
  // Without a line the answer is empty, not the pictures of all lines. The state 0 asks for
  // ordinary pictures, and only for today's.
  post('getLineEquipPicByLineId', ({ lineId }, user, c) =>
    ok(lineId ? latest(c, camerasOf(user, { lineId }), '0') : []),
  )

  // Keeps one camera for each line to get the distinct lines, then counts the cameras of each line
  // anew with the same company check.
  post('getLineEquipInfo', (_fields, user) =>
    ok(
      distinct(camerasOf(user), ({ line }) => line).map(({ id, fullName }) => ({
        lineId: id,
        lineName: fullName,
        equipCount: camerasOf(user, { lineId: id }).length,
      })),
    ),
  )

  post('getEquipInfo', (fields, user) =>
    paged(camerasOf(user, fields), fields, (device) => ({
      key_id: device.id,
      equip_name: device.name,
      create_time: lastReportText(device),
    })),
  )

  post('getFileByEquid', (fields, _user, c) => {
    const device = deviceById(fields.equip_id)
    // Ordinary pictures reach back over today and the two days before it, while warnings ignore
    // the days and come from the whole alarm list. An unknown device gives an empty page.
    const keys = device ? keysOf(device, fields.alarm_state, [0, 1, 2]) : []
    return paged(keys, fields, (key) => ({ equip_id: fields.equip_id, file_url: pictureUrl(c, key) }))
  })
}
