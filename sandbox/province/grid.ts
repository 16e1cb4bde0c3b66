import { border, lakes, places, type Place } from './places'
import { distance, kilometres, toDegrees, toPlane, type Point } from './plane'
import { random } from './random'
import type { Line, Tower, Unit, Voltage } from './types'
import { cities, counties, teams } from './units'

/**
 * The lines and their towers. The trunk lines are named one by one; the rest grows from the towns: every city has a
 * backbone of 330 kV and feeds its counties at 220 kV, some counties feed a small town at 110 or 35 kV.
 */
export const voltages: Voltage[] = [
  { code: '91', name: '±1100kV', text: '直流1100kV' },
  { code: '37', name: '1000kV', text: '交流1000kV' },
  { code: '85', name: '±800kV', text: '直流800kV' },
  { code: '83', name: '±500kV', text: '直流500kV' },
  { code: '35', name: '500kV', text: '交流500kV' },
  { code: '34', name: '330kV', text: '交流330kV' },
  { code: '33', name: '220kV', text: '交流220kV' },
  { code: '32', name: '110kV', text: '交流110kV' },
  { code: '76', name: '±35kV', text: '直流35kV' },
  { code: '25', name: '35kV', text: '交流35kV' },
]

/** Mean distance of two towers in kilometres, by voltage. Wider than in the field: a page holds them all. */
const spans: Record<string, number> = {
  直流1100kV: 2.6,
  交流1000kV: 2.4,
  直流800kV: 2.4,
  直流500kV: 2.2,
  交流500kV: 2.1,
  交流330kV: 1.9,
  交流220kV: 1.3,
  交流110kV: 0.8,
  直流35kV: 0.6,
  交流35kV: 0.6,
}

/** The trunk lines: from a city, or the province's border near a point, to another. */
const trunks: [voltage: string, name: string, from: string | Point, to: string | Point, operator: string][] =
  [
    ['直流1100kV', '远泽线', [108.3, 32.3], '泽阳市', '送变电'],
    ['交流1000kV', '北泽一线', [110.62, 32.8], '泽阳市', '送变电'],
    ['交流1000kV', '北泽二线', [110.62, 32.8], '泽阳市', '送变电'],
    ['交流1000kV', '临安线', '临江市', [112.8, 31.35], '送变电'],
    ['直流800kV', '雪安线', [108.45, 30.95], [112.8, 31.3], '送变电'],
    ['直流800kV', '青川线', '青川市', [108.72, 30.35], '送变电'],
    ['直流800kV', '金丰线', [108.9, 29.9], '丰渡市', '送变电'],
    ['直流500kV', '临柳线', '临江市', '柳泉市', '省检'],
    ['直流500kV', '岚云线', '岚州市', '云汉市', '省检'],
  ]

/** The 500 kV ring, by the first letters of the two cities. */
const ring =
  '云青一 云青二 云柳一 云柳二 云临 云北 云鹿 北青 青安 柳安 柳泽 丰泽 临丰 临鹿 鹿岚 岚北 柳丰'.split(' ')
const keptByProvince = ['鹿岚', '岚北', '柳丰']

const nearestTo = (at: Point, points: Point[]) =>
  points.reduce((best, point) => (distance(at, point) < distance(at, best) ? point : best))

interface Station {
  /** "云汉" */
  name: string
  at: Point
}

/** A place's substation for a voltage: outside the town, each voltage on its own side. */
function station(place: Place, voltage: string): Station {
  const angle = random(place.name + voltage)() * 2 * Math.PI
  const away = place.size + 1 + place.size * 0.3
  return {
    name: place.name.slice(0, -1),
    at: [place.at[0] + away * Math.cos(angle), place.at[1] + away * Math.sin(angle)],
  }
}

/** A line's corners: straight stretches of some kilometres, slightly bent, that avoid cities and lakes. */
function cornersOf(name: string, from: Point, to: Point): Point[] {
  const rng = random(name.replace(/[一二]线$/, '线'))
  const length = distance(from, to)
  const [dx, dy] = [(to[0] - from[0]) / length, (to[1] - from[1]) / length]
  const across = ([x, y]: Point): Point => [
    (x - from[0]) * dx + (y - from[1]) * dy,
    (y - from[1]) * dx - (x - from[0]) * dy,
  ]
  const obstacles = [...places, ...lakes]
    .map(({ at, size }) => ({ middle: across(at), reach: size * 1.35 }))
    .filter(
      ({ middle, reach }) =>
        Math.abs(middle[1]) < reach + length * 0.15 && Math.abs(middle[0]) < length + reach,
    )

  /** How far to the side a line must keep at this distance along it, to pass every obstacle on the nearer side. */
  const sideOffset = (along: number, side: number) => {
    for (const { middle, reach } of obstacles) {
      const half = Math.sqrt(Math.max(0, reach ** 2 - (along - middle[0]) ** 2))
      if (Math.abs(side - middle[1]) < half) side = middle[1] + (middle[1] > 0 ? -half : half)
    }
    return side
  }

  const bow = (rng() - 0.5) * 0.16 * length
  const sway = (rng() - 0.5) * 0.1 * length
  const circuit = name.endsWith('二线') ? 0.15 : 0
  const stretches = Math.max(2, Math.round(length / 8))
  return Array.from({ length: stretches + 1 }, (_, index): Point => {
    const end = index === 0 || index === stretches
    const share = end ? index / stretches : (index + (rng() - 0.5) * 0.6) / stretches
    const curve = bow * Math.sin(Math.PI * share) + sway * Math.sin(2 * Math.PI * share) + (rng() - 0.5) * 1.6
    const along = share * length
    const side = (end ? 0 : sideOffset(along, curve)) + circuit
    return [from[0] + dx * along - dy * side, from[1] + dy * along + dx * side]
  })
}

const round = (degrees: number) => Math.round(degrees * 1e5) / 1e5
const pad = (value: number) => String(Math.floor(value)).padStart(2, '0')

/** Places the towers: one on every corner, the others evenly between. */
function placeTowers(lineId: string, span: number, corners: Point[]): Tower[] {
  const towers: Tower[] = []
  const add = (lng: number, lat: number) => {
    const index = towers.length
    const number = String(index + 1).padStart(3, '0')
    towers.push({
      id: `${lineId}-${number}`,
      number: `#${number}`,
      lineId,
      index,
      lng: round(lng),
      lat: round(lat),
    })
  }
  let [lng, lat] = toDegrees(corners[0])
  add(lng, lat)
  for (let i = 1; i < corners.length; i++) {
    const [nextLng, nextLat] = toDegrees(corners[i])
    const steps = Math.max(1, Math.round(distance(corners[i - 1], corners[i]) / span))
    for (let step = 1; step <= steps; step++)
      add(lng + ((nextLng - lng) * step) / steps, lat + ((nextLat - lat) * step) / steps)
    lng = nextLng
    lat = nextLat
  }
  return towers
}

function createLines() {
  const lines: Line[] = []
  const add = (
    voltageText: string,
    name: string,
    from: Station,
    to: Station,
    county: Unit,
    operator?: string,
  ) => {
    const id = `L${String(lines.length + 1).padStart(3, '0')}`
    const voltage = voltages.find((one) => one.text === voltageText)!
    const city = cities.find((unit) => unit.id === county.parentId)!
    const ownTeams = teams.filter((unit) => unit.parentId === county.id && unit.name.startsWith('输电'))
    const towers = placeTowers(id, spans[voltageText], cornersOf(name, from.at, to.at))
    const kind = voltageText.startsWith('直流') ? '换流站' : '变电站'
    const rng = random(name + id)
    lines.push({
      id,
      name,
      fullName: voltage.name + name,
      voltage,
      city,
      county,
      team: ownTeams[lines.length % ownTeams.length],
      operator: operator ?? city.name,
      ends: [from.name + kind, to.name + kind],
      length: Math.round(
        towers.reduce((sum, tower, i) => sum + (i ? kilometres(towers[i - 1], tower) : 0), 0),
      ),
      since: name.includes('在建')
        ? ''
        : `${1996 + Math.floor(rng() * 28)}-${pad(1 + rng() * 12)}-${pad(1 + rng() * 28)}`,
      towers,
    })
  }

  const cityOf = (start: string) => places.findIndex((place) => place.name.startsWith(start))
  const districtOf = (city: number) => counties.find((unit) => unit.parentId === cities[city].id)!

  for (const [voltage, name, from, to, operator] of trunks) {
    // A station beyond the border goes by its letter in the line's name.
    const end = (place: string | Point, letter: string) =>
      typeof place === 'string'
        ? station(places[cityOf(place)], voltage)
        : { name: `${letter}原`, at: nearestTo(toPlane(place), border) }
    const home = [from, to].find((place) => typeof place === 'string')
    add(
      voltage,
      name,
      end(from, name[0]),
      end(to, name[1]),
      home ? districtOf(cityOf(home)) : counties[0],
      operator,
    )
  }
  for (const link of ring) {
    const [from, to] = [cityOf(link[0]), cityOf(link[1])]
    const ends = [station(places[from], '500kV'), station(places[to], '500kV')]
    const operator = keptByProvince.includes(link) ? '省检' : undefined
    add(
      '交流500kV',
      link === '柳丰' ? '柳丰线（在建）' : `${link}线`,
      ends[0],
      ends[1],
      districtOf(from),
      operator,
    )
  }
  places.forEach((city, index) => {
    const feed = station(city, '500kV')
    const units = counties.filter((unit) => unit.parentId === cities[index].id)
    city.parts.forEach((county, order) => {
      const name = county.name.slice(0, 2)
      const gate = station(county, '220kV')
      const [town] = county.parts
      if (order) add('交流220kV', `${name}线`, feed, gate, units[order])
      else for (const circuit of ['一线', '二线']) add('交流220kV', name + circuit, feed, gate, units[order])
      const small = (['交流110kV', '交流35kV', '', index < 2 ? '直流35kV' : '交流110kV'] as const)[order % 4]
      if (small) add(small, `${town.name.slice(0, 2)}线`, gate, station(town, small), units[order])
    })
  })
  // A city company's people see its backbone first on their map.
  places.forEach((city, index) => {
    const far = city.parts.reduce((a, b) => (distance(city.at, a.at) > distance(city.at, b.at) ? a : b))
    const [from, to] = [city, far].map((end) => station(end, '交流330kV'))
    add('交流330kV', `${city.name[0]}${far.name[0]}干线`, from, to, districtOf(index))
  })
  return lines
}

export const lines = createLines()
