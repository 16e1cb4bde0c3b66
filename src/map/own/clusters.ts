/** Markers within this many pixels form a cluster. */
const clusterRadius = 60

interface Place {
  x: number
  y: number
}

/**
 * Groups projected points that lie close together when the world is `scale` pixels wide: each within the radius of its
 * group's first point. A grid of cells as wide as the radius limits the search to the neighbourhood.
 */
export function gather<P extends Place>(places: P[], scale: number): P[][] {
  const near = clusterRadius / scale
  const groups: P[][] = []
  const cells = new Map<string, P[][]>()
  const cell = (column: number, row: number) => cells.get(`${column} ${row}`) ?? []

  for (const place of places) {
    const [column, row] = [Math.floor(place.x / near), Math.floor(place.y / near)]
    const around = [-1, 0, 1].flatMap((i) => [-1, 0, 1].flatMap((j) => cell(column + i, row + j)))
    const group = around.find(([first]) => Math.hypot(first.x - place.x, first.y - place.y) < near)
    if (group) {
      group.push(place)
      continue
    }
    groups.push([place])
    cells.set(`${column} ${row}`, [...cell(column, row), groups.at(-1)!])
  }
  return groups
}
