/*
 * Answers four map requests about equipment from demo data drawn for the province's cities and
 * counties. Laser cannons and de-icing devices are built as lists and returned whole, or filtered
 * by key. The wire sets for shorting a line aren't in a list: each request works them out from a
 * de-icing device's key, which carries the county id. The "RB-" put in front of that id and the
 * one stripped later must therefore stay the same.
 */
import { endpoints, dayText, okResult, picker, type Services } from '../../kit'
import { province } from '../../province'
import { once } from '../../province/once'
import { random } from '../../province/random'
import type { Unit } from '../../province/types'
import { timeOnDay } from '../alarms/times'

/** A day of the last years */
const dayIn = (rng: () => number, years: number) => dayText(-10 - Math.floor(rng() * years * 365))

/** Laser cannons burn off what hangs in the wires; each city company keeps some. */
export const cannons = once(() => {
  const rng = random('cannons')
  // floor(rng() * 3) gives 0 to 2, so a city gets two to four, at most 0.25 degrees of longitude
  // and 0.2 of latitude away from it. Rows 4, 13, 22 and so on come back below with the same
  // key_id, which therefore doesn't identify a single row.
  const rows = province.cities.flatMap((city) =>
    Array.from({ length: 2 + Math.floor(rng() * 3) }, (_, index) => ({
      key_id: `JGP-${city.id}-${index + 1}`,
      longitude: city.lng + (rng() - 0.5) * 0.5,
      latitude: city.lat + (rng() - 0.5) * 0.4,
      ssds: city.name,
      model: ['LR-300', 'LR-500', 'YK-200T'][Math.floor(rng() * 3)],
      manufacturer: ['云岭激光装备公司', '衡光科技公司'][Math.floor(rng() * 2)],
      date: dayIn(rng, 6),
      upload_time: timeOnDay(1 + Math.floor(rng() * 9), (8 + rng() * 9) / 24),
    })),
  )
  // The register holds some devices twice, from an earlier place.
  return [
    ...rows,
    ...rows.filter((_, index) => index % 9 === 4).map((row) => ({ ...row, longitude: row.longitude + 0.2 })),
  ]
})

/**
 * Swaps the last character of the place for 变, so 青山县 would give 青山变. The station fields append 电站
 * to complete the word 变电站.
 */
const substation = (unit: Unit) => `${unit.place.slice(0, -1)}变`

/** De-icing devices stand in the substations of the hill counties. */
export const deicers = once(() => {
  const rng = random('deicers')
  const pick = picker(rng)
  return province.counties
    .filter(() => rng() < 0.7)
    .map((county) => {
      const lines = province.lines.filter((line) => line.county === county)
      const neighbours = province.counties.filter(
        (other) => other !== county && other.parentId === county.parentId,
      )
      const name = substation(county)
      // Decides name and type together. Only a mobile device fills zcbdz, with the substation of
      // another county under the same parent.
      const fixed = rng() < 0.6
      return {
        key_id: `RB-${county.id}`,
        // One of them is on its way and has no place.
        LON: county.id.endsWith('24') ? '' : county.lng + (rng() - 0.5) * 0.12,
        LAT: county.id.endsWith('24') ? '' : county.lat + (rng() - 0.5) * 0.1,
        name: `${name}${fixed ? '固定式' : '移动式'}直流融冰装置`,
        type: fixed ? '固定式' : '移动式',
        tfbdz: `${name}电站`,
        zcbdz: fixed ? '' : `${substation(pick(neighbours))}电站`,
        buid_date: dayIn(rng, 9),
        rl: `${pick([25, 40, 60, 120])}MW`,
        fgxl: lines.map(({ fullName }) => fullName).join('、'),
        zdpz: pick(['电动闸刀', '手动闸刀', '电动闸刀、可远方操作']),
        rbxl: lines
          .slice(0, 2)
          .map(({ fullName }) => fullName)
          .join('、'),
      }
    })
})

/** The sets of wires with which a line is shorted at its far end, to melt its ice */
function shortConnections(id: string) {
  const county = province.unit(id.replace('RB-', ''))
  if (!county) return []
  const rng = random(id)
  const leaders = province.people.filter((person) => person.county === county && person.role === 'ZYBZ')
  return province.lines
    .filter((line) => line.county === county)
    .flatMap((line) =>
      [1, 2].map((order) => {
        // Without leaders the index is 0 and the entry undefined, so name and phone become empty
        // texts below.
        const leader = leaders[Math.floor(rng() * leaders.length)]
        return {
          djxbm: `${line.id}-DJ${order}`,
          fgyfbxl: line.fullName,
          djtw: line.towers[Math.floor(rng() * line.towers.length)].number,
          cfwz: `${line.team.name}库房${order}号柜`,
          lxr: leader?.name ?? '',
          tel: leader?.mobile ?? '',
          ywdw: `${line.city.name}${line.team.name}`,
        }
      }),
    )
}

export function equipment(services: Services) {
  const { get } = endpoints(services).open
  get('kavoSdgk/line/getJgp', () => okResult(cannons()))
  get('kavoSdgk/line/getRbzz', () => okResult(deicers()))
  get('kavoSdgk/line/getRbzzById', ({ id }) => okResult(deicers().filter(({ key_id }) => key_id === id)))
  get('kavoSdgk/line/getRbdjxById', ({ id }) => okResult(shortConnections(id)))
}
