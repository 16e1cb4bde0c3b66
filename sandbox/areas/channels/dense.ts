/** The devices in the dense channels, and today's alarms there. */
import { endpoints, dayText, ok, paged, type Paged, type Services, type World } from '../../kit'
import { province, type Line } from '../../province'
import { sentOn, takesPictures } from '../alarms/cameras'
import { alarmsOf, alarmStates, kinds, pictureOf } from '../alarms/state'
import { contextOf } from '../alarms/rows'
import { defectsOf } from '../defects/state'
import { ratedPower, sum } from '../grid/state'
import { loadsOf } from '../grid/loads'
import { dangersOf } from '../hidden-dangers/state'
import { lastReportText, typeName } from '../monitoring/state'
import { channels } from './state'

/**
 * An unknown name gives no lines, so the lists below return an empty page instead of failing.
 */
const linesOf = (name: unknown) => channels.find((channel) => channel.name === name)?.lines ?? []

/** The devices that take pictures */
const devicesOn = (lines: Line[]) =>
  province.devices.filter((one) => lines.includes(one.line) && takesPictures(one))

/** The things in each channel, counted by their kind */
function counted(kindsOn: (lines: Line[]) => string[]) {
  // One list of kinds for each channel, in the order of `channels`; both axes rely on that
  // position. If the first channel yields a, a, b and the second b, the counts are 3 and 1, the
  // series for a is 2, 0 and the one for b is 1, 1.
  const found = channels.map(({ lines }) => kindsOn(lines))
  return ok({
    xAsix: channels.map(({ id, name }, index) => ({ mjtd_id: id, name, count: found[index].length })),
    yAsix: [...new Set(found.flat())].map((name) => ({
      name,
      list: found.map((all) => all.filter((kind) => kind === name).length),
    })),
  })
}

export function denseChannels(services: Services, world: World) {
  const { get, post } = endpoints(services, '/kavoSdgz')

  // Without arguments this means today's unhandled alarms. Times are compared as text, which works
  // because they are written from the year down and a bare day sorts before every time on it.
  const alarmsOn = (lines: Line[], since = dayText(), wanted = '1') =>
    alarmsOf(world).filter(
      ({ device, at, state }) => lines.includes(device.line) && at >= since && state === wanted,
    )

  // Brings defects and dangers into one shape so that a single filter serves both. A danger that
  // spans several towers is placed by its first, and an entry without a tower matches no line.
  // Status 4 is left out.
  const openFindings = (lines: Line[]) =>
    [
      ...defectsOf(world),
      ...dangersOf(world).map(({ status, towers }) => ({ status, tower: towers[0] })),
    ].filter(({ status, tower }) => status !== '4' && lines.some(({ id }) => id === tower?.lineId))

  get('ydxj/deviceOverview', () => counted((lines) => devicesOn(lines).map(({ type }) => typeName(type))))
  get('ydxj/warningMessage', () => counted((lines) => alarmsOn(lines).map(({ kind }) => kinds[kind])))

  // A row for each section
  get('channel/getInfo', (fields) => {
    const found = channels.filter(({ name }) => name.includes(fields.MJTDNAME ?? ''))
    // Flattened before paging, so that a page counts sections and not channels. Only the section's
    // name and end towers belong to its own line. The other figures are for the whole channel and
    // repeat in each of its rows: `tdcd` is the length of the shortest line, while towers and
    // rated power are sums.
    const sections = found.flatMap(({ name, lines }) => lines.map((line) => ({ name, lines, line })))
    return paged(sections, fields, ({ name, lines, line }) => ({
      mjtdname: name,
      xlqd: `${line.fullName}${line.towers[0].number}～${line.towers.at(-1)!.number}`,
      kshzz: `可视化装置-${devicesOn(lines).length}`,
      towers: `杆塔-${sum(lines.map(({ towers }) => towers.length))}`,
      tdcd: `通道长度-${Math.min(...lines.map(({ length }) => length))}`,
      warns: `告警-${alarmsOn(lines).length}`,
      flowp: `潮流-${Math.round(loadsOf(world).powerOf(lines))}`,
      edzdssfh: `额定负荷-${sum(lines.map(ratedPower))}`,
      yhqx: `隐患缺陷-${openFindings(lines).length}`,
    }))
  })

  post<Paged<Record<string, string>>>('channel/getWarnList', (body) => {
    const { mjtd_name, startTime, deal_status } = body.params ?? {}
    // A request without a start time or state gets the defaults of `alarmsOn`, so it lists today's
    // unhandled alarms just as the counts above do.
    return paged(alarmsOn(linesOf(mjtd_name), startTime, deal_status), body, (alarm) => ({
      lineName: alarm.device.line.fullName,
      towerBH: alarm.device.tower.number,
      dealDesc: alarmStates[alarm.state],
      alarm_picurl: pictureOf(alarm),
      alarmTypeDesc: kinds[alarm.kind],
      alarm_context: contextOf(alarm),
      alarm_date: alarm.at,
    }))
  })

  get('channel/getMJTDDetails', (fields) =>
    paged(devicesOn(linesOf(fields.mjtdName)), fields, (device) => {
      // Read once, so that the time, the count and the keys in a row agree. A device that has sent
      // nothing today shows its last report instead, with a count of 0.
      const pictures = sentOn(world, dayText(), device)
      return {
        keyId: device.id,
        ssdsmc: fields.mjtdName,
        equipName: device.name,
        equipTypeName: typeName(device.type),
        lastTime: pictures[0]?.at ?? lastReportText(device),
        upCount: pictures.length,
        picList: pictures.map(({ key }) => key),
      }
    }),
  )
}
