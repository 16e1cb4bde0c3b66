/** The video cameras: where they stand, their live streams, and their pan-tilt heads. */
import {
  endpoints,
  lazyState,
  ok,
  pictureUrl,
  refused,
  type Fields,
  type Services,
  type World,
} from '../../kit'
import { province, type Device } from '../../province'
import { onLine } from '../alarms/rows'
import { devicesWith, distinct } from '../monitoring/state'
import { liveStream } from './stream'

/** One stands beside every twelfth micro-camera, on the same supply, and goes by its code. */
export const videoCameras = devicesWith({ type: '010' }).filter((_, index) => index % 12 === 11)
const cameraBy = (id: unknown) => videoCameras.find(({ code }) => code === id)

/** The movements that have been started and not stopped, by camera */
export const movementsOf = lazyState(() => new Map<Device, Set<string>>())

/**
 * The space in each two-word command becomes a no-break space, so "zoom in" is matched only when
 * it arrives with U+00A0 between the words. With an ordinary space it gets error 400.
 */
const commands = [
  'up',
  'down',
  'left',
  'right',
  'up left',
  'up right',
  'down letf',
  'down right',
  'zoom in',
  'zoom out',
].map((command) => command.replace(' ', '\u00a0'))

/**
 * The voltage, line and tower lists and the camera table all select through here, so the lists
 * offer only what has a camera. Without a runningTowerId the tower does not restrict the result.
 */
const camerasAt = ({ cityCode, dydj, lineId, runningTowerId }: Fields) =>
  videoCameras.filter(
    ({ line, tower }) =>
      onLine(line, cityCode, dydj, lineId) && (!runningTowerId || tower.id === runningTowerId),
  )

export function video(services: Services, world: World) {
  const { get } = endpoints(services, '/kavoSdgz/device/basLine')
  get('getAllOffice', () => ok(province.cities.map(({ name, pmsId }) => ({ name, pmsId }))))
  get('getDydjSelectByOfficePmsId', (fields) => ok(distinct(camerasAt(fields), ({ line }) => line.voltage)))
  get('getLineSelectByOfficePmsIdAndDydj', (fields) =>
    ok(distinct(camerasAt(fields), ({ line }) => line).map(({ id, fullName }) => ({ id, name: fullName }))),
  )
  // Until a line is chosen the list stays empty, rather than mixing towers of different lines.
  get('getTowerSelectByLineId', (fields) =>
    ok((fields.lineId ? camerasAt(fields) : []).map(({ tower }) => ({ id: tower.id, name: tower.number }))),
  )
  get('getCameraByLineIdOrRunningTowerId', (fields, _user, c) =>
    ok(
      camerasAt(fields).map(({ code, line, tower, online }) => ({
        value: new URL(`/live/${code}.flv`, c.req.url).href,
        lineName: line.fullName,
        towerNo: tower.number,
        officeName: line.city.name,
        dydj: line.voltage.name,
        status: online ? '1' : '0',
        show_pic: online ? pictureUrl(c, `video/${code}`) : '',
      })),
    ),
  )

  // The stream of a camera that is offline is empty.
  services.get('/live/:file', (c) => {
    // The suffix is optional: "X.flv" and "X" lead to the same camera.
    const camera = cameraBy(c.req.param('file').replace(/\.flv$/, ''))
    if (!camera) return c.text('no such stream', 404)
    return new Response(camera.online ? liveStream() : '', {
      headers: { 'Content-Type': 'video/x-flv', 'Cache-Control': 'no-store' },
    })
  })

  endpoints(services, '/kavoSdgz').post<Record<string, unknown>>(
    'streamingMedia/ptzControlUrl',
    ({ cameraid, command, stop }) => {
      const camera = cameraBy(cameraid)
      // `stop` must be the number 0 or 1; the text "1" is refused. This comes before the camera
      // lookup, so malformed input is refused even for an unknown camera.
      if (typeof command !== 'string' || (stop !== 0 && stop !== 1)) return refused('参数错误')
      // An unknown camera and one that is offline get the same answer. Like the errors below, it
      // travels inside a successful reply, in the field `error`.
      if (!camera?.online) return ok({ error: 404, errorstring: '设备不在线' })
      if (!commands.includes(command)) return ok({ error: 400, errorstring: '不支持的云台指令' })
      // A camera's first command finds no set yet, so the new one has to be stored again below.
      const moving = movementsOf(world).get(camera) ?? new Set()
      // Starting "up" and "left" and then stopping "up" leaves only "left". Repeating a start or
      // stopping an idle movement changes nothing.
      moving[stop ? 'delete' : 'add'](command)
      movementsOf(world).set(camera, moving)
      return ok({ error: 200, errorstring: 'OK', moving: [...moving] })
    },
  )
}
