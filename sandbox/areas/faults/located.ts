/** The devices on the towers that locate faults, the trips that they have located, and their curves. */
import {
  endpoints,
  timesBetween,
  ok,
  paged,
  random,
  timeText,
  type Paged,
  type Services,
  type World,
} from '../../kit'
import { province, type Line, type Tower } from '../../province'
import { once } from '../../province/once'
import { between } from '../alarms/times'
import { highestCurrent, kilovolts, running } from '../grid/state'
import { loadsOf } from '../grid/loads'
import { isOutage, millisecondsOf, tripsOf, type Trip } from './state'

/**
 * Simulates fault locators and answers for their tree, their lists and their curves. Devices are
 * derived from the running lines, while trips come from the shared state of `world`. `locatorOf`
 * joins the two, and every view of a single trip passes through it, so a trip without a device
 * yields null. Random figures are seeded by line or trip id, which keeps a curve the same from one
 * request to the next.
 */
interface Locator {
  code: string
  line: Line
  tower: Tower
  phase: string
  online: boolean
}

/** Lines from 220 kV on have them at both ends, one on each wire. */
const locators = once(() =>
  running
    .filter((line) => kilovolts(line) >= 220)
    .flatMap((line) => {
      // The seed is the line's id, so a device's online state doesn't depend on which other lines
      // exist.
      const rng = random(`locators ${line.id}`)
      const phases = line.voltage.name.startsWith('±') ? ['极Ⅰ', '极Ⅱ'] : ['A相', 'B相', 'C相']
      return [line.towers[1], line.towers.at(-2)!].flatMap((tower) =>
        phases.map((phase, index): Locator => ({
          code: `FB${tower.id}${index + 1}`,
          line,
          tower,
          phase,
          online: rng() < 0.93,
        })),
      )
    }),
)

/**
 * Only trips of source 1, an index into `sources`, have a locator. Both ends of the line match the
 * phase, and `find` takes the first, at the second tower. Trips entered by hand have an empty
 * phase and match none, so code behind this check can rely on `towers[0]`.
 */
export const locatorOf = (trip: Trip) =>
  trip.source === 1
    ? locators().find(({ line, phase }) => line === trip.line && phase === trip.phase)
    : undefined

/**
 * Trips older than two days count as verified; this is a comparison of time texts, not a stored
 * state.
 */
const verified = ({ at }: Trip) => (at < timeText(-2) ? '已核实' : '未核实')
const maker = '衡光科技公司'
const since = '2020-05-18'

function faultRow(trip: Trip) {
  // The assertion holds because the list passes only trips for which `locatorOf` found a device.
  const { code, online } = locatorOf(trip)!
  return {
    key_id: trip.id,
    fault_id: trip.id,
    equip_code: code,
    line_name: trip.line.fullName,
    tower_name: trip.towers[0].number,
    office_name: trip.line.city.name,
    fault_reason: `${trip.cause}（${trip.detail}）`,
    fsl_type_name: trip.phase,
    create_time: trip.at,
    verify_status: verified(trip),
    use_flag: online ? 0 : 1,
  }
}

const deviceRow = ({ code, line, tower, phase, online }: Locator) => ({
  equip_code: code,
  equip_name: `${phase}故障定位装置`,
  maintenance_unit: line.city.name,
  voltage: line.voltage.name,
  lineName: line.fullName,
  towerBH: tower.number,
  manufactory_name: maker,
  run_date: since,
  use_flag: online ? 0 : 1,
})

function tree() {
  const all = locators()
  // Devices share lines and towers, so the sets reduce them to one node each. Parents are linked
  // by `pid`: root '0', then city, line and tower. The root's name shows all devices first, then
  // those online.
  const lines = [...new Set(all.map(({ line }) => line))]
  const towers = [...new Set(all.map(({ tower }) => tower))]
  return [
    {
      id: '0',
      pid: '',
      name: `${province.name}(${all.length}/${all.filter(({ online }) => online).length})`,
    },
    ...province.cities.map(({ id, name }) => ({ id, pid: '0', name, officeLevel: '2' })),
    ...lines.map(({ id, city, fullName }) => ({ id, pid: city.id, name: fullName, officeLevel: 7 })),
    ...towers.map(({ id, lineId, number }) => ({
      id,
      pid: lineId,
      name: province.line(lineId)!.name + number,
      officeLevel: 5,
    })),
  ]
}

/** Every sample is named "time&number"; between them stand marks without either. */
function samples(count: number, label: (index: number) => string, value: (index: number) => number) {
  // The leading 'start' and 0 keep both axes equally long, so 200 samples give 201 entries.
  // `value` runs once per index in ascending order, which matters to callers that draw random
  // numbers in it.
  const indexes = Array.from({ length: count }, (_, index) => index)
  return {
    xAxis_data: ['start', ...indexes.map((index) => `${label(index)}&${index}`)],
    yAxis_data: { data: [0, ...indexes.map((index) => Math.round(value(index)))] },
  }
}

/** 50 Hz: the load, three cycles of short-circuit current from 60 ms on, then the open breaker */
function currentShareAt(ms: number) {
  // Half a wave takes 10 ms, so a cycle takes 20 ms. At 60 ms the sine is 0 and the decaying
  // offset adds its full 3; at 65 ms the sum is 5 + 3 × e^-0.2, about 7.5 times the line's highest
  // current.
  const wave = Math.sin((ms / 10) * Math.PI)
  if (ms < 60) return wave * 0.6
  return ms < 120 ? 5 * wave + 3 * Math.exp((60 - ms) / 25) : 0
}

/**
 * A missing or blank filter becomes '', which every text includes, so it lets everything through.
 */
const contains = (text: string, part = '') => text.includes(part.trim())

export function located(services: Services, world: World) {
  const { post } = endpoints(services, '/kavoSdgz/holographic/distributed')
  // `field` names the request field that holds the trip's id, as the endpoints differ in it.
  const tripEndpoint = (path: string, field: string, handler: (trip: Trip, locator: Locator) => unknown) =>
    post(path, (fields) => {
      const trip = tripsOf(world).find(({ id }) => id === fields[field])
      const locator = trip && locatorOf(trip)
      return ok(locator ? handler(trip, locator) : null)
    })

  post('getDistributedTree', () => ok(tree()))

  post<Paged<Partial<Record<string, string>>>>('page', (body) => {
    const { company_id, line_id, fbsTowerId, line_name, fault_reason, ...rest } = body.params ?? {}
    // One path serves two lists: with a tower it answers the devices there, otherwise the located
    // trips.
    if (fbsTowerId) {
      const devices = locators().filter(
        ({ tower, line, code }) =>
          tower.id === fbsTowerId &&
          contains(line.city.name, rest.ywdw) &&
          contains(line.fullName, rest.xlmc) &&
          contains(code, rest.zzbm),
      )
      return paged(devices, body, deviceRow)
    }
    // `locatorOf` as the last condition also guards `faultRow`, which would fail on a trip without
    // a device.
    const faults = tripsOf(world).filter(
      (trip) =>
        (!company_id || trip.line.city.id === company_id) &&
        (!line_id || trip.line.id === line_id) &&
        contains(trip.line.fullName, line_name) &&
        contains(trip.cause + trip.detail, fault_reason) &&
        between(trip.at, rest.start_time, rest.end_time) &&
        locatorOf(trip),
    )
    return paged(faults, body, faultRow)
  })

  tripEndpoint('getDistributedDetails', 'id', (trip, { code, online }) => ({
    ywdw: trip.line.city.name,
    verify_status: verified(trip),
    manufactory: maker,
    voltage_level: trip.line.voltage.name,
    use_flag: online ? '在线' : '离线',
    run_date: since,
    equip_code: code,
  }))

  // Amperes, hour by hour; without a range those of the last day
  post('getFhdlData', ({ equip_code, start_time, end_time }) => {
    const locator = locators().find(({ code }) => code === equip_code)
    // An offline or unknown device yields empty axes rather than an error.
    if (!locator?.online) return ok({ xAxis_data: [], yAxis_data: [] })
    const hour = 3_600_000
    // A chosen day starts at local midnight; otherwise the range starts 24 hours before the
    // current full hour.
    const first = start_time
      ? millisecondsOf(`${start_time} 00:00:00`)
      : new Date().setMinutes(0, 0, 0) - 24 * hour
    // The end is capped at the present, so no load is shown for hours to come.
    const last = Math.min(Date.now(), end_time ? millisecondsOf(`${end_time} 23:59:59`) : Infinity)
    const times = timesBetween(first, last, hour)
    const { shareOf } = loadsOf(world)
    const data = times.map((at) => Math.round(shareOf(locator.line, at) * highestCurrent(locator.line)))
    return ok({
      xAxis_data: times.map((at) => timeText(0, at).slice(5, 16)),
      yAxis_data: [{ name: '负荷电流', data }],
    })
  })

  // One sample per millisecond: 60 of load, 60 of fault and 80 of zero. Trips that became outages
  // are drawn 1.2 times as strong.
  tripEndpoint('powerFrequency', 'fault_id', (trip) =>
    samples(
      200,
      (ms) => `${ms}ms`,
      (ms) => currentShareAt(ms) * highestCurrent(trip.line) * (isOutage(trip) ? 1.2 : 1),
    ),
  )

  // The travelling wave, and its ever weaker echoes from the fault
  tripEndpoint('oscillogram', 'fault_id', ({ id, towers: [{ index: far }] }) => {
    const rng = random(`wave ${id}`)
    // Zero before the front arrives, then a steep rise to exactly 1 at step 2 and a slow decay.
    const pulse = (steps: number) => (steps < 0 ? 0 : (steps / 2) * Math.exp(1 - steps / 2))
    // Each echo is reversed and 0.45 times as high as the one before, and comes later the higher
    // the tower's index. With index 40 the gap is 30 + 10 = 40 steps, so fronts start at steps 30,
    // 70, 110 and 150, the first at 30 × 5 = 150 μs.
    const echoes = (step: number) =>
      [0, 1, 2, 3].reduce((sum, echo) => sum + (-0.45) ** echo * pulse(step - 30 - echo * (30 + far / 4)), 0)
    return samples(
      240,
      (step) => `${step * 5}μs`,
      (step) => 1800 * echoes(step) + 30 * (rng() - 0.5),
    )
  })
}
