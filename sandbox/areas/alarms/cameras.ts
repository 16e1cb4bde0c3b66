/*
 * Answers what the cameras have sent: voltages and types to filter by, the latest picture of each
 * camera, and one camera's pictures together with its alarms. Regular pictures are not stored;
 * their times and keys are computed from day and device, while those taken on request are kept per
 * world. An image is drawn from its key, and the keys under alarm/ are drawn here. Times are text
 * of fixed width, so comparing the text compares the times.
 */
import {
  endpoints,
  dayText,
  lazyState,
  ok,
  paged,
  timeText,
  type Paged,
  type Services,
  type World,
} from '../../kit'
import { province, type Device } from '../../province'
import { deviceTypes } from '../../province/devices'
import { addPictures, landscape } from '../common/pictures'
import { alarmsOf, kinds, pictureOf } from './state'
import { onLine, placeOf, voltagesAmong } from './rows'
import { between, latestFirst } from './times'

export const takesPictures = ({ type }: Device) => ['010', '020', '002', '017'].includes(type)
export const camerasOnline = () => province.devices.filter((one) => one.online && takesPictures(one))

/** A picture every second hour of a day, from midnight on; a device that is offline sends none. */
export function picturesOn(day: string, device: Device) {
  // Pictures later than now are left out, so today's list grows during the day while a past day
  // has all twelve.
  const now = timeText()
  const hours = device.online ? Array.from({ length: 12 }, (_, index) => index * 2) : []
  // The minute comes from the hour: 16 % 7 is 2, so 16 gives 16:02:12. Midnight is exactly
  // 00:00:00, so an online device has a picture from the day's first second on. The same day and
  // device give the same keys again.
  return hours
    .map((hour) => `${day} ${String(hour).padStart(2, '0')}:0${hour % 7}:${hour ? '12' : '00'}`)
    .filter((at) => at <= now)
    .map((at) => ({ at, key: `device/${device.id}/${at.replace(/\D/g, '')}` }))
}

/** The pictures taken on request, the latest first */
export const capturesOf = lazyState((): { device: Device; at: string; key: string }[] => [])

/** A day's pictures with those taken on request, the latest first */
export const sentOn = (world: World, day: string, device: Device) =>
  [
    ...capturesOf(world).filter((one) => one.device === device && one.at.startsWith(day)),
    ...picturesOn(day, device),
  ].sort(latestFirst)

/**
 * The one time fills three fields, and file_url holds the picture's key.
 */
const pictureRow = (device: Device, { at, key }: { at: string; key: string }) => ({
  ...placeOf(device),
  file_url: key,
  transfer_oss: 0,
  disk_path: '',
  create_time: at,
  createTime: at,
  diagnose_time: at,
})

/** What the cameras have sent. */
export function cameras(services: Services, world: World) {
  // Registers the drawing for keys that begin with alarm/.
  addPictures(services, 'alarm/', recognition)
  const { get, post, both } = endpoints(services, '/kavoSdgz/alarm/algorithmwarn')

  both('getpicvoltage', ({ maintenance_id }) => ok(voltagesAmong(camerasOnline(), maintenance_id)))

  get('getpictypecount', ({ lineId }) => {
    const all = camerasOnline().filter(({ line }) => !lineId || line.id === lineId)
    // Types without a camera online yield an empty array, which flatMap drops. The count is part
    // of the name, as in name(3).
    const counted = deviceTypes.flatMap(([value, name]) => {
      const count = all.filter(({ type }) => type === value).length
      return count ? [{ name: `${name}(${count})`, value }] : []
    })
    return ok([{ name: `全部(${all.length})`, value: '' }, ...counted])
  })

  // The latest picture of each camera
  post<Paged>('todayPicListNew', (body) => {
    const { imageResource, maintenance_id, dydj, line_id } = body.params ?? {}
    // The types arrive as one text: '010,020' lets two of them through, and without it no type is
    // excluded.
    const devices = camerasOnline().filter(
      ({ type, line }) =>
        (!imageResource || String(imageResource).split(',').includes(type)) &&
        onLine(line, maintenance_id, dydj, line_id),
    )
    // The first picture is the latest, as sentOn sorts them so. There is one for each device here,
    // because they are online and the day's first picture is due at midnight.
    return paged(devices, body, (device) => pictureRow(device, sentOn(world, dayText(), device)[0]))
  })

  both('getequippicandwarnpic', ({ equip_id, startTime = dayText(), endTime }) => {
    const device = province.devices.find(({ id }) => id === equip_id)
    if (!device) return ok([])
    const alarms = alarmsOf(world)
      .filter((alarm) => alarm.device === device && alarm.pictured && between(alarm.at, startTime, endTime))
      .map((alarm) => ({ at: alarm.at, key: pictureOf(alarm) }))
    // The pictures are those of the day in startTime's first ten characters; alarms come from the
    // whole span. Joining the two breaks the order, so they are sorted again.
    const pictures = [...sentOn(world, startTime.slice(0, 10), device), ...alarms].sort(latestFirst)
    return ok(pictures.map((picture) => pictureRow(device, picture)))
  })
}

/**
 * Body and base are the same for each machine; the arm's path makes the difference.
 */
const machine = (arm: string) =>
  `<path d="${arm}" fill="none" stroke="#e0a010" stroke-width="7" stroke-linejoin="round"/>` +
  '<path d="M14 112V84h30l8 14h26v14z" fill="#f0b420"/><rect x="10" y="112" width="72" height="13" rx="6" fill="#333"/>'
const smoke =
  '<path d="M55 122C20 85 60 70 50 45S95 0 115 22 95 60 92 80s-12 30-17 42z" fill="#777" opacity=".7"/>'
/**
 * Drawn for the frame of 130 by 130 and keyed by the kind of alarm. A kind without a drawing
 * leaves the frame empty.
 */
const threats: Record<string, string> = {
  1: machine('M50 98 112 12v42'),
  2: machine('M56 100 88 52l28 42-14 12'),
  3: '<path d="M40 125V8M8 26h112M40 8 8 26M40 8l80 18M98 26v40" fill="none" stroke="#e0a010" stroke-width="5"/>',
  4: machine('M50 98 40 44l46-28 30 48'),
  5: '<path d="M0 40q65 16 130 0" stroke="#444" fill="none"/><path d="M52 47h26l14 56-24-14-22 22z" fill="#3f6fd8"/>',
  6: machine('M70 104h34v16'),
  9: smoke,
  10: `${smoke}<path d="M30 125q4-30 18-40 0 18 12 20 2-26 18-36-2 26 22 56z" fill="#f2601a"/>`,
  ice: '<path d="M0 50q65 30 130 0M30 62v26M56 66v38M82 64v24M104 60v32" fill="none" stroke="#fff" stroke-width="9" stroke-linecap="round"/>',
}

/** The camera's view, with a frame around what was recognised */
function recognition(key: string) {
  // The key reads alarm/kind/camera/name.
  const [, kind, camera, name] = key.split('/')
  // Skips the name's first character and spreads the number after it over nine places from 60 to
  // 444: 25 % 9 is 7, which gives 396. Without a number it is 60.
  const left = 60 + ((parseInt(name?.slice(1)) || 0) % 9) * 48
  const frame =
    `<g transform="translate(${left} 270)">${threats[kind] ?? ''}` +
    '<rect width="130" height="130" fill="none" stroke="#f22" stroke-width="3"/>' +
    `<rect y="-26" width="130" height="26" fill="#f22"/><text x="6" y="-7" font-size="18" fill="#fff">${kinds[kind] ?? ''}</text></g>`
  // Put in before the closing tag, so the frame lies on top of the landscape.
  return landscape(camera ?? key).replace('</svg>', `${frame}</svg>`)
}
