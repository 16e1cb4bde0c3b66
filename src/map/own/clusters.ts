/** How close together markers gather, in pixels. */
const reach = 60

interface Place {
  x: number
  y: number
}

/**
 * Groups places on the flat world that lie close together when it is `scale` pixels wide: each within reach of the
 * first of its group. Cells as wide as the reach keep the search to the neighbourhood.
 */
export function gather<P extends Place>(places: P[], scale: number): P[][] {
  const near = reach / scale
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
