/*
 * Collects reports that a tower stands elsewhere than registered, lists them and settles them. The
 * three routes share the array and the map that `createPositions` holds. A report enters at the
 * front with state '1'; a review moves it once to '2' or '3', and only '2' writes a position to
 * the map. The tower object itself stays as it is, so a reader has to ask `placeOf` to see an
 * approved position.
 */
import { ok, refused, type Services } from './app'
import { province } from './province'
import { once } from './province/once'
import { random } from './province/random'
import type { Person, Tower } from './province/types'
import { caller, fieldsOf, pageOf, timeText, type World } from './world'

/** Somebody stood at a tower and found that it is registered elsewhere. */
interface Proposal {
  id: string
  tower: Tower
  person: Person
  at: string
  lng: number
  lat: number
  /** As `confirmResult` says it: waits, approved, rejected */
  state: '1' | '2' | '3'
}

/** Where the towers stand: as the ledger has it, until a proposal for another position is approved. */
export function createPositions() {
  const proposals = once(demoProposals)
  // Keyed by tower id, so a later approval for the same tower replaces the earlier position.
  const approved = new Map<string, { lng: number; lat: number }>()
  return {
    /** Newest first */
    get proposals() {
      return proposals()
    },
    approve: ({ tower, lng, lat }: Proposal) => void approved.set(tower.id, { lng, lat }),
    placeOf: (tower: Tower) => approved.get(tower.id) ?? tower,
  }
}

/** Proposals for tower positions and their audit. */
export function positions(services: Services, { positions, newId }: World) {
  services.post('/mobileBackstage/appTowerCheck/reportApplication', async (c) => {
    const person = caller(c)
    const { towerId = '', longitude, latitude } = await fieldsOf(c)
    const tower = province.tower(towerId)
    // A missing field becomes NaN and an empty one 0; both fail the check below.
    const [lng, lat] = [Number(longitude), Number(latitude)]
    if (!tower) return c.json(refused('杆塔不存在'))
    if (!lng || !lat) return c.json(refused('经纬度不正确'))
    positions.proposals.unshift({
      id: newId('position'),
      tower,
      person,
      at: timeText(),
      lng,
      lat,
      state: '1',
    })
    return c.json(ok())
  })

  services.post('/mobileBackstage/appTowerCheck/getTowerCheckList', async (c) => {
    const { city } = caller(c)
    const { pageNo, pageSize, confirmResult, voltageId, lineId, towerId } = await fieldsOf(c)
    // The spread copies each proposal, so `line` is not added to the stored ones. An empty filter
    // lets everything pass. Cities are compared by identity, so both sides must hold the same
    // object.
    const found = positions.proposals
      .map((proposal) => ({ ...proposal, line: province.line(proposal.tower.lineId)! }))
      .filter(
        ({ state, tower, line }) =>
          (!city || line.city === city) &&
          (!confirmResult || state === confirmResult) &&
          (!voltageId || line.voltage.code === voltageId) &&
          (!lineId || line.id === lineId) &&
          (!towerId || tower.id === towerId),
      )
    // `lng` and `lat` are the position in force, `longitude` and `latitude` the proposed one.
    const rows = found.map(({ id, tower, line, person, at, lng, lat }) => ({
      id,
      towerId: tower.id,
      lineName: line.fullName,
      towerName: tower.number,
      applyUserName: person.name,
      createDateStr: at,
      lng: positions.placeOf(tower).lng,
      lat: positions.placeOf(tower).lat,
      longitude: lng,
      latitude: lat,
    }))
    return c.json(ok(pageOf(rows, pageNo, Number(pageSize)), { count: rows.length }))
  })

  services.post('/mobileBackstage/appTowerCheck/review', async (c) => {
    caller(c)
    const { id, confirmResult } = await fieldsOf(c)
    const proposal = positions.proposals.find((one) => one.id === id)
    if (!proposal) return c.json(refused('该申请不存在'))
    // Without this, a second review could reject a proposal whose position is already in the map.
    if (proposal.state !== '1') return c.json(refused('该申请已审核'))
    if (confirmResult !== '2' && confirmResult !== '3') return c.json(refused('审核结果不正确'))
    proposal.state = confirmResult
    if (confirmResult === '2') positions.approve(proposal)
    return c.json(ok(confirmResult === '2' ? '审核通过' : '已驳回'))
  })
}

/** On every second line somebody found a tower 30 to 300 metres beside its place, lately or some weeks ago. */
function demoProposals(): Proposal[] {
  const chance = random('positions')
  const midnight = new Date().setHours(0, 0, 0, 0)
  return province.lines
    .filter((_, index) => index % 2 === 0)
    .map((line, index) => {
      const tower = line.towers[Math.floor(chance() * line.towers.length)]
      const people = province.people.filter(({ team }) => team === line.team)
      const [way, metres] = [chance() * 2 * Math.PI, 30 + 270 * chance()]
      // A degree of latitude is about 111 km, so 300 metres are 0.0027 degrees. Degrees of
      // longitude are shorter by the cosine of the latitude, hence the division below.
      const degrees = metres / 111_000
      // Squaring the draw for `at` favours recent days: 0.5 gives -8, in a range from -1 to -30.
      // The hour lies between 8 and 17.
      return {
        id: `position-${index}`,
        tower,
        person: people[Math.floor(chance() * people.length)],
        at: timeText(-1 - Math.floor(30 * chance() ** 2), midnight + (8 + 9 * chance()) * 3_600_000),
        lng: round(tower.lng + (degrees * Math.cos(way)) / Math.cos((tower.lat * Math.PI) / 180)),
        lat: round(tower.lat + degrees * Math.sin(way)),
        state: '1' as const,
      }
    })
    .sort((a, b) => b.at.localeCompare(a.at))
}

/**
 * Six decimals keep about 0.1 metres.
 */
const round = (degrees: number) => Math.round(degrees * 1e6) / 1e6
