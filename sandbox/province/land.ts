/*
 * Builds the ground from a few fixed courses, the places and seeded noise. `waters`, `roads` and
 * `valleys` are computed once and then shared; the first call of `height` builds the valleys,
 * which in turn need the waters. `patch` measures how far a point lies inside round spots, and
 * `village` uses it to keep off the lakes. Apart from the longitudes and latitudes written out
 * here, which pass through `toPlane` first, coordinates are those of the plane, where y grows to
 * the south.
 */
import { once } from './once'
import { lakes, places, type Place, type Spot } from './places'
import { bend, distance, pushOutside, toPlane, type Point } from './plane'
import { hash, noise, random } from './random'

/**
 * The ground of the province: hills, rivers, lakes, roads and villages. Only maps need it, so it is created
 * on first use.
 */
export interface Way {
  /** River: 3 the great river, 2 its arms, 1 streams. Road: 3 motorway, 2 main road, 1 country road, 0 lane. */
  rank: number
  path: Point[]
}

/**
 * Pairs of longitude and latitude. The great river comes in two pieces that share the point
 * 111.4,29.95, and arms that join it end on one of its points; keep these equal when a course is
 * moved, or the rivers come apart.
 */
const rivers: [rank: number, course: string][] = [
  [
    3,
    '107,30.9 108.2,30.7 108.8,30.5 109.4,30.42 109.75,30.2 110.1,30.26 110.5,30.04 110.95,30.08 111.4,29.95',
  ],
  [3, '111.4,29.95 111.8,30.12 112.2,30.2 112.7,30.08 114.5,30.3'],
  [2, '110.9,33.6 110.85,32.4 110.5,31.9 110.66,31.35 110.6,30.8 110.5,30.04'],
  [2, '111.9,33.5 111.82,32 111.95,31.5 111.55,30.95 111.7,30.5 111.8,30.12'],
  [2, '108.6,33.4 109.2,31.9 109.3,31.3 109.12,30.82 109.4,30.42'],
  [2, '114,31.5 112.4,31.1 112.2,30.7 112.2,30.2'],
  [2, '110.2,28.5 110.6,29.6 110.95,30.08'],
]

/**
 * Each pair holds the first letters of two cities, which `roads` looks up in `places`.
 */
const motorways = '云北 云青 云柳 云临 云鹿 北青 青安 柳安 柳泽 泽丰 丰临 临鹿 鹿岚 岚北'.split(' ')

export const waters = once((): Way[] => {
  const rng = random('rivers')
  const points = (course: string) =>
    course.split(' ').map((pair) => toPlane(pair.split(',').map(Number) as Point))
  const found: Way[] = rivers.map(([rank, course]) => ({
    rank,
    path: bend(points(course), rng, 0.28, 0.9),
  }))
  // Streams run from anywhere to the nearest water, so that they gather into a tree.
  for (let i = 0; i < 130; i++) {
    const source = toPlane([107.8 + rng() * 5.6, 28.9 + rng() * 4.4])
    let mouth = source
    let least = Infinity
    // `found` already holds the earlier streams, so a later one may end in them as well as in a
    // river.
    for (const { path } of found)
      for (const point of path) {
        const away = distance(source, point)
        if (away < least) [mouth, least] = [point, away]
      }
    // A source within 9 of some water is dropped, which leaves fewer than 130 streams if it
    // happens.
    if (least > 9) found.push({ rank: 1, path: bend([source, mouth], rng, 0.3, 0.9) })
  }
  return found
})

const counties = places.flatMap((city) => city.parts)
export const towns = [...places, ...counties, ...counties.flatMap((county) => county.parts)]

export const roads = once((): Way[] => {
  const rng = random('roads')
  const road = (rank: number, from: Place, to: Place) => ({
    rank,
    path: bend([from.at, to.at], rng, rank === 3 ? 0.1 : 0.14, rank === 3 ? 5 : 2.5).map((at) =>
      pushOutside(at, lakes, 1.35),
    ),
  })
  const city = (letter: string) => places.find((place) => place.name.startsWith(letter))!
  // Leaves out the first county of each city: it gets no main road, though its towns still get
  // their country roads.
  const country = places.flatMap((place) => place.parts.slice(1))
  const neighbours = country.map((county) => {
    const others = country.filter((other) => other !== county)
    return others.reduce((a, b) => (distance(a.at, county.at) < distance(b.at, county.at) ? a : b))
  })
  return [
    ...motorways.map((link) => road(3, city(link[0]), city(link[1]))),
    ...places.flatMap((place) => place.parts.slice(1).map((county) => road(2, place, county))),
    ...country.flatMap((county, index) => {
      // Two counties that are each other's nearest would get the same road twice. If those at
      // index 4 and 7 choose each other, the road is made at 4 and skipped at 7.
      const other = neighbours[index]
      const mutual = neighbours[country.indexOf(other)] === county
      return mutual && country.indexOf(other) < index ? [] : [road(2, county, other)]
    }),
    ...counties.flatMap((county) => county.parts.map((town) => road(1, county, town))),
  ]
})

/** How low the ground lies for rivers, lakes and towns: 1 beside them, 0 from some kilometres away. */
const valleys = once(() => {
  const cell = 2
  const [left, top] = toPlane([107, 33.8])
  const [right, bottom] = toPlane([114.2, 28.2])
  const columns = Math.ceil((right - left) / cell)
  const rows = Math.ceil((bottom - top) / cell)
  const depths = new Float32Array(columns * rows)
  // Presses a round hollow into the grid, 1 deep in the middle and 0 at the radius. Halfway out
  // `away` is 0.25, which gives 0.75 squared, or 0.5625. The loops are clipped to the grid, so a
  // point outside it does no harm.
  const lower = ([x, y]: Point, radius: number) => {
    const reach = Math.ceil(radius / cell)
    const column = Math.round((x - left) / cell)
    const row = Math.round((y - top) / cell)
    for (let r = Math.max(0, row - reach); r <= Math.min(rows - 1, row + reach); r++)
      for (let c = Math.max(0, column - reach); c <= Math.min(columns - 1, column + reach); c++) {
        const away = ((left + c * cell - x) ** 2 + (top + r * cell - y) ** 2) / radius ** 2
        // Taking the maximum keeps overlapping hollows from adding up beyond 1, as along a river.
        if (away < 1) depths[r * columns + c] = Math.max(depths[r * columns + c], (1 - away) ** 2)
      }
  }
  // Uses every third point of a path. The rank picks the radius; the 0 only fills the place of
  // rank 0, which no water has.
  for (const { rank, path } of waters())
    path.forEach((point, index) => index % 3 || lower(point, [0, 5, 9, 13][rank]))
  for (const { at, size } of lakes) lower(at, size * 1.8)
  for (const { at, size } of towns) lower(at, size * 2 + 3)
  return (x: number, y: number) => {
    // Stopping one cell before the last leaves a neighbour to the right and below for the
    // interpolation. Points outside the grid get the values at its edge.
    const c = Math.min(columns - 2, Math.max(0, (x - left) / cell))
    const r = Math.min(rows - 2, Math.max(0, (y - top) / cell))
    const at = Math.floor(r) * columns + Math.floor(c)
    const across = c % 1
    const upper = depths[at] * (1 - across) + depths[at + 1] * across
    const lower = depths[at + columns] * (1 - across) + depths[at + columns + 1] * across
    return upper + (lower - upper) * (r % 1)
  }
})

/**
 * The point where the general rise of the land is 0; 420 further west it reaches 1.
 */
const [middleX, middleY] = toPlane([110.9, 31])

/** Height of the ground, about -1 to 1: plains in the south-east, mountains in the north and west. */
export function height(x: number, y: number, octaves: number) {
  const rise = (middleX - x) / 420 + (middleY - y) / 700
  return rise + noise(x, y, 60, octaves, 7) - valleys()(x, y) * 0.5
}

/** Above 0 inside one of the spots: each a round patch with a rough edge. */
export function patch(spots: Spot[], x: number, y: number, octaves: number, roughness: number) {
  let most = -1
  for (const { at, size } of spots) {
    const away = Math.sqrt((at[0] - x) ** 2 + (at[1] - y) ** 2) / size
    // Farther out, `1 - away` is below minus `roughness`, so noise of at most 1 could not lift it
    // above 0. Far from all spots the result stays -1.
    if (away < 1 + roughness)
      most = Math.max(most, 1 - away + noise(x, y, size * 0.8, octaves, 37) * roughness)
  }
  return most
}

/** Villages stand in the cells of a grid, one in most of them. */
export const villageCell = 2.8
const firstLetters = '上下东西新老石白青黄双大小长高前后南北中'
const lastLetters = '湾坪塘冲岭河畈庄铺溪洲垭垅桥井坡沟屋'

export function village(column: number, row: number): { name: string; at: Point } | null {
  // The offset keeps the village off the cell's edges: in column 10, x lies between 28.42 and
  // 30.38. Everything is derived from column, row and a seed, so a cell gives the same village
  // whenever it is asked.
  const x = (column + 0.15 + hash(column, row, 1) * 0.7) * villageCell
  const y = (row + 0.15 + hash(column, row, 2) * 0.7) * villageCell
  if (hash(column, row, 5) > 0.85 || patch(lakes, x, y, 2, 0.7) > -0.05) return null
  if (towns.some(({ at, size }) => distance(at, [x, y]) < size * 1.3)) return null
  const letter = (letters: string, seed: number) =>
    letters[Math.floor(hash(column, row, seed) * letters.length)]
  return { name: `${letter(firstLetters, 3)}${letter(lastLetters, 4)}村`, at: [x, y] }
}
