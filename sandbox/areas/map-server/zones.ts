import { height } from '../../province/land'
import { border, lakes, places, type Spot } from '../../province/places'
import { inside } from '../../province/plane'
import { noise } from '../../province/random'
import { area, sample, type Field } from './contour'
import { parseFilter } from './filter'
import { outlineOf, picture, type View } from './view'

/** The zoning maps: the province in classes of ice, wind, birds, galloping, lightning and pollution. */
interface Zoning {
  layer: string
  /** The edition that a filter names; empty when the layer has only one. */
  YEARINFO: string
  /** One a class, the lowest first: the colours of the application's legends. */
  colours: string[]
  /** How much of a class's ground, with all above it, belongs to the classes above. */
  rise: number
  field: Field
}

const hills: Field = (x, y) => height(x, y, 2)
/** High in and around the spots, the larger the further. */
const around =
  (spots: Spot[]): Field =>
  (x, y) =>
    spots.reduce((sum, { at, size }) => sum + size / (size + ((at[0] - x) ** 2 + (at[1] - y) ** 2) / 40), 0)
const nearTowns = around(places)
const nearWater = around(lakes)

const iced: Field = (x, y) => hills(x, y) + noise(x, y, 70, 2, 101) * 0.5
const windy: Field = (x, y) => hills(x, y) * 0.5 + nearWater(x, y) * 0.5 + noise(x, y, 90, 3, 111)
const nesting: Field = (x, y) => nearWater(x, y) - hills(x, y) * 0.5 + noise(x, y, 50, 3, 121)
const roosting: Field = (x, y) => nearWater(x, y) * 1.5 + noise(x, y, 40, 3, 122)
const galloping: Field = (x, y) => noise(x, y, 80, 3, 131) - hills(x, y) * 0.4
const stormy: Field = (x, y) => hills(x, y) * 0.6 + noise(x, y, 60, 3, 141)
const polluted: Field = (x, y) => nearTowns(x, y) * 1.4 + noise(x, y, 45, 3, 151) * 0.5

const ice = '#ffffff #b4b4b4 #ffff00 #ff9696 #c800ff #c86400 #00ff00 #ff0000'
const wind =
  '#ccffcc #ff9bc8 #ffc896 #c0c0c0 #00ff00 #00ffff #99ccff #ffff00 #ff6600 #ff00ff #6600cc #c80064 #ff0000 #0000ff'
const birds = '#b2fefc #ffffa3 #f89ef8'

const zoning = (layer: string, YEARINFO: string, colours: string, rise: number, field: Field): Zoning => ({
  layer,
  YEARINFO,
  colours: colours.split(' '),
  rise,
  field,
})
const zonings = [
  zoning('ice_30', '', ice, 0.52, iced),
  zoning('ice_50', '', ice, 0.6, iced),
  zoning('ice_100', '', ice, 0.67, iced),
  zoning('wind', '2019年30年一遇', wind, 0.64, windy),
  zoning('wind', '2019年50年一遇', wind, 0.7, windy),
  zoning('wind', '2019年100年一遇', wind, 0.76, windy),
  zoning('bird', '2016年鸟巢', birds, 0.45, nesting),
  zoning('bird', '2016年鸟粪', birds, 0.4, roosting),
  zoning('wave', '', '#ffffff #a8d5c2 #ffffa3 #f89ef8', 0.5, galloping),
  zoning('thumder', '', '#cccccc #3c82ff #57b6a9 #f7e637 #f39c35 #ff00ff #b22d7d', 0.66, stormy),
  zoning('pollutions', '', '#ffcc33 #e8e098 #f3e64b #99bf7b #65984b #c57baa #a5337f', 0.62, polluted),
]

/** From which value of its field each class begins, found by looking at the whole province once. */
const levelCache = new Map<Zoning, number[]>()
function levels(map: Zoning) {
  let found = levelCache.get(map)
  if (!found) {
    const values: number[] = []
    const [west, north] = [0, 1].map((axis) => Math.min(...border.map((point) => point[axis])))
    for (let x = west; x < west + 480; x += 10)
      for (let y = north; y < north + 420; y += 10) if (inside([x, y], border)) values.push(map.field(x, y))
    values.sort((a, b) => a - b)
    found = map.colours.map((_, index) =>
      index ? values[Math.floor(values.length * (1 - map.rise ** index))] : -1e6,
    )
    levelCache.set(map, found)
  }
  return found
}

export const isZoneLayer = (layer: string) => zonings.some((map) => map.layer === layer)

export function zonePicture(view: View, layer: string, filterText: string) {
  const filter = parseFilter(filterText)
  const map =
    filter && zonings.find((one) => one.layer === layer && filter.matches({ YEARINFO: one.YEARINFO }))
  const province = outlineOf(border, view)
  if (!map || !province) return picture(view, '')
  const samples = sample(map.field, view, 8)
  const classes = levels(map).map((level, index) => {
    const path = area(samples, level)
    return path && `<path d="${path}" fill="${map.colours[index]}"/>`
  })
  return picture(
    view,
    `<clipPath id="province"><path d="${province}"/></clipPath>` +
      `<g clip-path="url(#province)" opacity=".5">${classes.join('')}</g>`,
  )
}
