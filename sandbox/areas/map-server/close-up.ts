/*
 * Computes small ways and house outlines in plane coordinates, without keeping any state.
 * Positions come from hashes of cell, block or street numbers, so two tiles that meet the same
 * cell work out the same shapes. Lanes and tracks link the nodes of neighbouring cells, while
 * streets and houses are laid out on a straight grid and then turned by the angle of their town.
 */
import { village, villageCell, type Way } from '../../province/land'
import type { Place } from '../../province/places'
import type { Point } from '../../province/plane'
import { hash } from '../../province/random'
import type { View } from './view'

/** What a map shows at high zoom: lanes, streets and houses, generated for the picture's view only. */

/** The cells of an endless grid that lie in the picture or beside it. */
export function cells(view: View, size: number, margin = 1) {
  // First and last cell touched, widened by the margin: a start of 10, length 5, size 2 and margin
  // 1 give cells 4 to 8. Rounding down also holds for negative coordinates.
  const span = (start: number, length: number) => {
    const first = Math.floor(start / size) - margin
    const count = Math.floor((start + length) / size) + margin - first + 1
    return Array.from({ length: count }, (_, index) => first + index)
  }
  const rows = span(view.top, view.height / view.perY)
  return span(view.left, view.width / view.perX).flatMap((column) => rows.map((row): Point => [column, row]))
}

/**
 * Null means that the cell has no node, so no path starts or ends there.
 */
type NodeAt = (column: number, row: number) => Point | null

/** Curved paths from the node of a cell to those of its neighbours, some of them left out. */
function web(view: View, size: number, nodeAt: NodeAt, share: number): Way[] {
  const ways: Way[] = []
  // Two cells of margin, because a path may begin well outside the picture and still cross it.
  for (const [column, row] of cells(view, size, 2)) {
    const here = nodeAt(column, row)
    if (!here) continue
    // Only right, down and the diagonal between them; the other directions are covered when the
    // neighbour has its turn, so no pair is linked twice.
    for (const [right, down] of [
      [1, 0],
      [0, 1],
      [1, 1],
    ]) {
      const there = hash(column, row, 11 + right + 2 * down) < share && nodeAt(column + right, row + down)
      if (!there) continue
      const [dx, dy] = [there[0] - here[0], there[1] - here[1]]
      // A point part of the way along, pushed sideways by up to a fifth of the distance. From (0,
      // 0) to (10, 0) with a hash of 0.75, the shift is 0.1 and the point at 0.3 is (3, 1).
      const between = (way: number): Point => {
        const shift = (hash(column, row, 20 + 10 * way + right + 2 * down) - 0.5) * 0.4
        return [here[0] + dx * way - dy * shift, here[1] + dy * way + dx * shift]
      }
      ways.push({ rank: 0, path: [here, between(0.3), between(0.7), there] })
    }
  }
  return ways
}

export const lanes = (view: View) =>
  web(view, villageCell, (column, row) => village(column, row)?.at ?? null, 0.5)

const fieldCell = 0.7
/**
 * Each cell has a node somewhere inside it, so field tracks are thinned by the share alone.
 */
const corner: NodeAt = (column, row) => [
  (column + hash(column, row, 41)) * fieldCell,
  (row + hash(column, row, 42)) * fieldCell,
]
export const tracks = (view: View) => web(view, fieldCell, corner, 0.45)

/** A town's own grid: rotated by its own angle around its centre. */
function townGrid({ at, name }: Place) {
  // Depends on the first two characters of the name only, so it is the same in every tile.
  const angle = hash(name.charCodeAt(0), name.charCodeAt(1)) * 1.2
  const [cos, sin] = [Math.cos(angle), Math.sin(angle)]
  return {
    out: (along: number, across: number): Point => [
      at[0] + along * cos - across * sin,
      at[1] + along * sin + across * cos,
    ],
    // The inverse of out: from the plane to distances along and across the grid, measured from the
    // centre.
    back: ([x, y]: Point): Point => [
      (x - at[0]) * cos + (y - at[1]) * sin,
      (y - at[1]) * cos - (x - at[0]) * sin,
    ],
  }
}

export function streets(near: Place[], block: number): Way[] {
  return near.flatMap((place) => {
    const { out } = townGrid(place)
    // Streets on both sides of the centre: size 5 and block 0.64 give indices -7 to 7, each with
    // one street in either direction.
    const count = Math.floor(place.size / block)
    return Array.from({ length: 2 * count + 1 }, (_, index) => index - count).flatMap((index) => {
      // Half the chord of the town's circle at this distance from the centre. Each end stops at 50
      // to 90 percent of it, so the outskirts look ragged.
      const reach = Math.sqrt(place.size ** 2 - (index * block) ** 2)
      const end = (seed: number) => reach * (0.5 + 0.4 * hash(index, seed))
      return [
        { rank: 0, path: [out(index * block, -end(1)), out(index * block, end(2))] },
        { rank: 0, path: [out(-end(3), index * block), out(end(4), index * block)] },
      ]
    })
  })
}

/** Four corners around a centre, rotated with the town's grid. */
const house = (
  out: (along: number, across: number) => Point,
  x: number,
  y: number,
  width: number,
  depth: number,
) => [
  out(x - width / 2, y - depth / 2),
  out(x + width / 2, y - depth / 2),
  out(x + width / 2, y + depth / 2),
  out(x - width / 2, y + depth / 2),
]

export function houses(view: View, near: Place[], block: number): Point[][] {
  const found: Point[][] = []
  const [width, height] = [view.width / view.perX, view.height / view.perY]
  // In blocks. Half of width plus height is never less than half the diagonal, so the square
  // covers the picture at any rotation.
  const reach = Math.ceil((width + height) / 2 / block) + 1
  for (const place of near) {
    const { out, back } = townGrid(place)
    const [x, y] = back([view.left + width / 2, view.top + height / 2]).map((value) =>
      Math.floor(value / block),
    )
    for (let column = x - reach; column <= x + reach; column++)
      for (let row = y - reach; row <= y + reach; row++) {
        // Measured from the middle of the block; houses stop at 80 percent of the town's size.
        if (Math.hypot(column + 0.5, row + 0.5) * block > place.size * 0.8) continue
        for (const quarter of [0, 1, 2, 3]) {
          // One hash for each quarter of a block decides whether it is built on and how large the
          // house is.
          const size = hash(column * 2 + (quarter & 1), row * 2 + (quarter >> 1), 61)
          if (size < 0.25) continue
          // House centres lie at 0.28 and 0.72 of a block, which keeps the walls off the streets
          // on the block's edges and off each other.
          const at = (index: number, side: number) => (index + 0.28 + 0.44 * side) * block
          found.push(
            house(
              out,
              at(column, quarter & 1),
              at(row, quarter >> 1),
              block * 0.34 * size,
              block * (0.42 - 0.2 * size),
            ),
          )
        }
      }
  }
  for (const [column, row] of cells(view, villageCell, 0)) {
    const place = village(column, row)
    if (!place) continue
    // Only place and name matter to the rotation; size and parts merely complete the type.
    const { out } = townGrid({ ...place, size: 0, parts: [] })
    for (let index = 0; index < 26; index++) {
      const [along, across] = [hash(column, row, 100 + index) - 0.5, hash(column, row, 200 + index) - 0.5]
      // Rounding puts the houses in rows 0.05 apart: 0.3 across becomes 2 rows, or 0.1.
      found.push(house(out, along * 0.55, Math.round(across * 7) * 0.05, 0.022, 0.014))
    }
  }
  return found
}
