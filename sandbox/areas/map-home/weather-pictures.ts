import type { Context } from 'hono'
import { timesBetween } from '../../kit'
import { border } from '../../province/places'
import { area, sample, type Field } from '../map-server/contour'
import { boxView, outlineOf, picture } from '../map-server/view'
import { rain, startOfDay, storm, temperature, wind } from './weather'

/** The weather pictures of a moment, in the colours of the application's legends. */
interface Map {
  /** The ground it covers: west,south,east,north. The application's settings name the same. */
  box: string
  value(x: number, y: number, at: number): number
  /** From which value on, in which colour */
  classes: [from: number, colour: string][]
  /** Minutes from picture to picture */
  step: number
}

const provinceBox = '108,29,113.5,33.5'
const classes = (text: string) =>
  text.split(' ').map((entry): [number, string] => {
    const [from, colour] = entry.split('#')
    return [Number(from), `#${colour}`]
  })

const maps: Record<string, Map> = {
  radar: {
    box: '106,27.3,115.2,34.8',
    // Reflectivity in dBZ
    value: (x, y, at) => 14 + 56 * storm(x, y, at),
    classes: classes(
      '10#9BE7F4 15#4FC3F7 20#1E88E5 25#43D15B 30#1FA33B 35#0B7A2A 40#FFEB3B 45#F9A825 50#F4511E 55#D50000 60#AD1457',
    ),
    step: 6,
  },
  gwPics: {
    box: provinceBox,
    value: temperature,
    classes: classes(
      '-99#6F37D6 -10#5131DD -8#0033C9 -6#0B48FF -4#3366FF -2#6088FF 0#95AFFF 2#BFCFFF 4#B0D8F9 6#64C9FB 8#09DFF7 ' +
        '10#24D9C7 12#04B5B0 14#068765 16#03B363 18#2FBF01 20#35D802 22#41FF05 24#96FF00 26#D2FF00 28#ECF812 30#FFF600 ' +
        '32#FFD800 34#FF8400 35#FF4400 37#E80000 40#B90202',
    ),
    step: 60,
  },
  dfPics: {
    box: provinceBox,
    value: wind,
    classes: classes(
      '0#E3F2FD 5.5#A5D6F7 8#5CB3F0 10.8#4CC38A 13.9#F7D94C 17.2#F59E2E 20.8#E5532D 24.5#A3195B',
    ),
    step: 60,
  },
  jyPics: {
    box: provinceBox,
    value: rain,
    classes: classes('0.1#C5F2C0 1#6FD56B 2.5#2BA84A 5#63B8FF 10#1565D8 20#C23BE0 40#7A0F4E'),
    step: 60,
  },
}

/** The moment of the newest picture of a kind */
export function newest(kind: string, now = Date.now()) {
  const step = maps[kind].step * 60_000
  return startOfDay(now) + Math.floor((now - startOfDay(now)) / step) * step
}

/** The picture of a kind for a moment; none when the store has none for it. */
export function weatherPicture(kind: string, at: number) {
  const map = maps[kind]
  if (!map || !(at <= Date.now()) || (at - startOfDay(at)) % (map.step * 60_000)) return
  const size = kind === 'radar' ? 960 : 720
  const view = boxView('EPSG:4326', map.box, size, size)!
  const field: Field = (x, y) => map.value(x, y, at)
  const samples = sample(field, view, 9)
  const drawn = map.classes.map(([from, colour]) => {
    const path = area(samples, from)
    return path && `<path d="${path}" fill="${colour}"/>`
  })
  if (kind === 'radar') return picture(view, `<g opacity=".72">${drawn.join('')}</g>`)
  return picture(
    view,
    `<clipPath id="province"><path d="${outlineOf(border, view)}"/></clipPath>` +
      `<g clip-path="url(#province)" opacity=".58">${drawn.join('')}</g>`,
  )
}

/** The picture under its path in the store: "…/gwPics/2026/202605/20260501/2026050115.png", "…RADAR_202605011506_0.png" */
export function storedWeather(c: Context, path: string) {
  const time = /(\d{4})(\d\d)(\d\d)(\d\d)(\d\d)?(?:_0)?\.png$/.exec(path) ?? []
  const [year, month, day, hours, minutes] = time.slice(1).map((part) => Number(part ?? 0))
  const at = new Date(year, month - 1, day, hours, minutes)
  const kind = Object.keys(maps).find((name) => path.includes(`/${name}/`))
  const svg = kind && weatherPicture(kind, at.getTime())
  if (!svg) return c.notFound()
  return c.body(svg, 200, { 'Content-Type': 'image/svg+xml', 'Cache-Control': 'max-age=86400' })
}

/** The lowest and the highest temperature over the province in a span of time */
export function extremes(from: number, to: number) {
  const view = boxView('EPSG:4326', provinceBox, 360, 360)!
  let [lowest, highest] = [Infinity, -Infinity]
  for (const at of timesBetween(from, to, 3 * 3_600_000)) {
    const samples = sample((x, y) => temperature(x, y, at), view, 24)
    lowest = Math.min(lowest, samples.lowest)
    highest = Math.max(highest, samples.highest)
  }
  return { lowest, highest }
}
