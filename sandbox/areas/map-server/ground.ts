/*
 * Draws one tile of the base map as SVG. The tile's numbers become a view, each layer turns the
 * terrain, waters, roads and places near it into path data, and the layers are joined from the
 * ground upwards. Drawing coordinates are quarters of a pixel, hence the many factors of 4 and the
 * 1024 units of a tile. Line simplification is cached for the whole module; the rest is worked out
 * anew for each tile.
 */
import { height, patch, roads, towns, village, villageCell, waters, type Way } from '../../province/land'
import { border, lakes, places } from '../../province/places'
import type { Point } from '../../province/plane'
import { noise } from '../../province/random'
import { area, sample } from './contour'
import { cells, houses, lanes, streets, tracks } from './close-up'
import { themes, type Theme } from './themes'
import {
  near,
  nearby,
  outlineOf,
  picture,
  pixel,
  smooth,
  straight,
  simplify,
  tileView,
  type View,
} from './view'

/** The base map: tiles of land, water, woods, towns and roads, calm enough to carry the lines. */

/** Slopes and field tracks: slightly darker than the ground they cross. */
const shade = '#2f4a2018'

/** Pixels a kilometre takes. */
const scaleOf = (zoom: number) => 2 ** (zoom - 7)

/** Enough octaves that the smallest waves of a field are some pixels wide. */
const octaves = (size: number, zoom: number) =>
  Math.max(1, Math.round(Math.log2((size * scaleOf(zoom)) / 10)))

/**
 * An empty path yields no element at all, so callers may pass on whatever the contours return.
 */
const fill = (path: string, colour: string) => (path ? `<path d="${path}" fill="${colour}"/>` : '')
/**
 * The width is given in pixels: 0.8 becomes 3 units.
 */
const stroke = (path: string, colour: string, width: number) =>
  path ? `<path d="${path}" fill="none" stroke="${colour}" stroke-width="${Math.round(width * 4)}"/>` : ''

/** Simplified once for every zoom, so that the pieces in neighbouring tiles agree. */
const simplifiedWays = new Map<string, Way[]>()
/**
 * The cache knows a set by name and zoom only, so a name must always stand for the same ways.
 * Above zoom 12 the full detail is kept.
 */
function ways(name: string, all: () => Way[], zoom: number) {
  const key = `${name} ${zoom}`
  if (!simplifiedWays.has(key)) {
    const simplifyWay = ({ rank, path }: Way) => ({ rank, path: simplify(path, scaleOf(zoom), 4) })
    simplifiedWays.set(key, zoom > 12 ? all() : all().map(simplifyWay))
  }
  return simplifiedWays.get(key)!
}

/**
 * Cuts the ways of a rank down to the pieces near the view. The margin grows with half the line's
 * width, so that a wide line running just outside the tile still shows its edge inside.
 */
const curves = (all: Way[], rank: number, view: View, width = 1) =>
  all
    .filter((way) => way.rank === rank)
    .flatMap(({ path }) => nearby(path, view, width / 2 + 8))
    .map((piece) => smooth(piece.map((point) => pixel(view, point))))
    .join('')

/**
 * The larger of a width in pixels that grows slowly and a true width in kilometres. Rank 3 takes 3
 * pixels at zoom 7, while at zoom 12 the true 0.5 km wins with 16 against 6.
 */
const riverWidth = (rank: number, zoom: number) =>
  Math.max([0, 0.5, 1.2, 3][rank] * (1 + (zoom - 7) * 0.2), [0, 0.012, 0.1, 0.5][rank] * scaleOf(zoom))
/**
 * The same rule for roads: a motorway, rank 3, has about 3 pixels at zoom 12, and its true width
 * of about 17 takes over by zoom 16.
 */
const roadWidth = (rank: number, zoom: number) =>
  Math.max(
    [0.8, 1, 1.4, 2][rank] * (1 + (zoom - 9) * 0.17),
    [0.006, 0.01, 0.018, 0.034][rank] * scaleOf(zoom),
  )
/**
 * The zoom from which each rank is drawn: rank 0 from 12, rank 3 from 7.
 */
const roadFrom = [12, 11, 9, 7]

interface Named {
  name: string
  at: Point
}

/** A name beside its dot, or over its place when it has none. */
function label(view: View, { name, at }: Named, size: number, dot = false) {
  const [x, y] = pixel(view, at)
  // Allows one em for each character and one to spare, in drawing units.
  const width = (name.length + 1) * size * 4
  // A name partly outside is still drawn, because the neighbouring tile shows the rest of it; only
  // names wholly out of reach are skipped.
  const away = x < -width || x > view.width * 4 + width || y < -size * 4 || y > (view.height + size) * 4
  if (away) return ''
  const [left, baseline] = [dot ? x + size * 2.2 : x, y + size * 1.4].map(Math.round)
  const anchor = dot ? '' : ' text-anchor="middle"'
  const mark = dot ? `<circle cx="${x}" cy="${y}" r="${size * 0.9}" stroke-width="4"/>` : ''
  return `${mark}<text x="${left}" y="${baseline}" font-size="${size * 4}"${anchor}>${name}</text>`
}

function labels(view: View, zoom: number, theme: Theme) {
  // The list is a function so that it is built only from its zoom on; villages are not generated
  // at all below 13. Dots mark the places until zoom 12 unless the caller says otherwise.
  const names = (from: number, all: () => Named[], size: number, dot = zoom < 13) =>
    zoom < from
      ? ''
      : all()
          .map((one) => label(view, one, size, dot))
          .join('')
  const counties = () => places.flatMap((city) => city.parts.slice(zoom < 12 ? 1 : 0))
  const villages = () => cells(view, villageCell).flatMap(([column, row]) => village(column, row) ?? [])
  const cities = () => (zoom > 6 ? places : places.filter((city) => city.size > 7))
  // Later groups lie over earlier ones, so city names end up on top.
  const text = [
    `<g fill="${theme.waterText}">${names(10, () => lakes, 11, false)}</g>`,
    names(13, villages, 11, false),
    names(11, () => counties().flatMap((county) => county.parts), 11),
    names(9, counties, zoom < 11 ? 11 : 13),
    `<g font-weight="600">${names(0, cities, zoom < 8 ? 12 : 14)}</g>`,
  ]
  return (
    `<g xml:lang="zh-CN" font-family="system-ui,'Noto Sans CJK SC',sans-serif" fill="${theme.text}" ` +
    `stroke="#fff" stroke-width="11" stroke-linejoin="round" paint-order="stroke">${text.join('')}</g>`
  )
}

/** Woods that break up into copses and clearings at high zoom, and the lines of the slopes. */
function hills(view: View, zoom: number, theme: Theme) {
  const copses = (x: number, y: number) => (zoom < 12 ? 0 : noise(x, y, 1.8, octaves(1.8, zoom), 71) * 0.7)
  // The terrain's detail stops growing at zoom 12; from there on the copses alone break up the
  // edges of the woods.
  const woods = sample((x, y) => height(x, y, octaves(60, Math.min(zoom, 12))) + copses(x, y), view, 8)
  // Forest is the higher level of the same samples, so it lies within the wood painted below it.
  const grown = fill(area(woods, 0.1), theme.wood) + fill(area(woods, 0.42), theme.forest)
  if (zoom < 12) return grown
  const slopes = sample((x, y) => height(x, y, octaves(60, zoom) - 1), view, 16)
  const rise = zoom < 14 ? 0.08 : 0.04
  // Levels are whole multiples of the rise, not steps from the tile's own lowest point, so lines
  // meet at tile edges. Heights from 0.13 to 0.5 with a rise of 0.08 give multiples 2 to 6, and a
  // flat tile gives a count of 0.
  const first = Math.ceil(slopes.lowest / rise)
  const count = Math.floor(slopes.highest / rise) - first + 1
  const lines = Array.from({ length: count }, (_, index) => area(slopes, (first + index) * rise)).join('')
  return grown + stroke(lines, shade, 0.8)
}

function water(view: View, zoom: number, theme: Theme) {
  // Without a lake nearby the costly sampling is skipped and only rivers are drawn.
  const close = near(lakes, view)
  const shores = (x: number, y: number) => patch(close, x, y, octaves(8, zoom), 0.7)
  const rivers = (zoom < 9 ? [2, 3] : [1, 2, 3]).map((rank) => {
    const width = riverWidth(rank, zoom)
    return stroke(curves(ways('water', waters, zoom), rank, view, width), theme.water, width)
  })
  return (close.length ? fill(area(sample(shores, view, 8), 0), theme.water) : '') + rivers.join('')
}

function buildings(view: View, zoom: number, theme: Theme) {
  // Below zoom 16 no towns are passed, yet houses still adds those of the villages. The block of
  // 0.16 must match the one that network uses for streets, or houses would stand on them.
  const walls = houses(view, zoom < 16 ? [] : near(towns, view), 0.16)
  return fill(
    walls.map((corners) => `${straight(corners.map((at) => pixel(view, at)))}z`).join(''),
    theme.house,
  )
}

function network(view: View, zoom: number, theme: Theme) {
  // Lanes and streets are generated only once rank 0 is shown. The wide block is four times the
  // narrow one, so the streets of zoom 13 keep their places when finer ones join them.
  const small =
    zoom < roadFrom[0] ? [] : [...lanes(view), ...streets(near(towns, view), zoom < 14 ? 0.64 : 0.16)]
  const all = [...small, ...ways('road', roads, zoom)]
  const ranks = [0, 1, 2, 3].filter((rank) => zoom >= roadFrom[rank])
  const path = (rank: number) =>
    `<path id="road${rank}" d="${curves(all, rank, view, roadWidth(rank, zoom))}" fill="none"/>`
  // Each path serves twice: wide for the edges of the road, narrow for its surface.
  const drawn = (rank: number, colour: string, more: number) =>
    `<use href="#road${rank}" stroke="${colour}" stroke-width="${Math.round((roadWidth(rank, zoom) + more) * 4)}"/>`
  // All edges come before any surface, so that roads open into each other where they meet. Ranks
  // ascend, which puts the larger roads on top; the casing shows 0.8 pixels on either side.
  return [
    `<defs>${ranks.map(path).join('')}</defs>`,
    ...ranks.map((rank) => drawn(rank, theme.casing, 1.6)),
    ...ranks.map((rank) => drawn(rank, rank === 3 ? theme.motorway : '#fff', 0)),
  ].join('')
}

/** The neighbouring provinces are dimmed by a mask: the whole picture minus the province. */
const veil = (view: View, theme: Theme) =>
  `<path d="M-99-99H1123V1123H-99z${outlineOf(border, view)}" fill="${theme.beyond}" fill-opacity=".86" ` +
  'fill-rule="evenodd"/>'

export function ground(themeName: string, zoom: number, column: number, row: number) {
  const theme = themes[themeName]
  const view = tileView(zoom, column, row)
  const close = near(towns, view)
  const built = (x: number, y: number) => patch(close, x, y, octaves(4, zoom), 0.35)
  // Painted from first to last. The veil follows everything that belongs to the ground, and the
  // labels come after it so that names are not dimmed.
  const layers = [
    `<rect width="1024" height="1024" fill="${theme.land}"/>`,
    hills(view, zoom, theme),
    zoom >= 15 ? stroke(curves(tracks(view), 0, view), shade, 1.2) : '',
    zoom >= 8 && close.length ? fill(area(sample(built, view, 8), 0), theme.built) : '',
    water(view, zoom, theme),
    zoom >= 14 ? buildings(view, zoom, theme) : '',
    network(view, zoom, theme),
    veil(view, theme),
    labels(view, zoom, theme),
  ]
  return picture(view, layers.join(''))
}
