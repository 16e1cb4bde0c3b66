import { inside, type Point } from '../../province/plane'

/**
 * The filters that map requests carry: comparisons with "=", AND, OR, brackets, and INTERSECTS with a polygon.
 * Fields and their values are the map server's own (`VOLTAGE`, `UNIT`, `YEARINFO`, `GEO`).
 */
export interface Filter {
  keeps(record: Record<string, unknown>, path?: Point[]): boolean
}

type Test = Filter['keeps']

/** Chinese text may arrive as its GBK bytes, a character for each. */
function decoded(text: string) {
  const bytes = Uint8Array.from(text, (char) => char.charCodeAt(0))
  const single = [...text].every((char, index) => char.charCodeAt(0) === bytes[index])
  return single ? new TextDecoder('gbk').decode(bytes) : text
}

/** The filter that a text says; null when it says none that can be read. An empty text keeps everything. */
export function readFilter(text: string): Filter | null {
  if (!text.trim()) return { keeps: () => true }
  const tokens = text.match(/'(?:[^']|'')*'|[\w.+-]+|\S/g) ?? []
  let next = 0

  const takes = (word: string) => tokens[next]?.toUpperCase() === word && Boolean(++next)
  const need = (word: string) => {
    if (!takes(word)) throw new SyntaxError(`${word} expected`)
  }
  const number = () => {
    const value = Number(tokens[next++])
    if (Number.isNaN(value)) throw new SyntaxError('number expected')
    return value
  }
  const any = (): Test => {
    const tests = [all()]
    while (takes('OR')) tests.push(all())
    return (...row) => tests.some((test) => test(...row))
  }
  const all = (): Test => {
    const tests = [one()]
    while (takes('AND')) tests.push(one())
    return (...row) => tests.every((test) => test(...row))
  }
  const one = (): Test => {
    if (takes('(')) {
      const test = any()
      need(')')
      return test
    }
    if (takes('INTERSECTS')) return touches()
    const field = tokens[next++]
    if (!/^[a-z_]\w*$/i.test(field ?? '')) throw new SyntaxError('field expected')
    need('=')
    const value = tokens[next]?.startsWith("'")
      ? decoded(tokens[next++].slice(1, -1).replaceAll("''", "'"))
      : String(number())
    return (record) => String(record[field]) === value
  }
  const touches = (): Test => {
    for (const word of ['(', 'GEO', ',', 'POLYGON', '(', '(']) need(word)
    const ring: Point[] = []
    do ring.push([number(), number()])
    while (takes(','))
    for (const word of [')', ')', ')']) need(word)
    return (_, path = []) => crosses(path, ring)
  }

  try {
    const keeps = any()
    return next === tokens.length ? { keeps } : null
  } catch (error) {
    if (error instanceof SyntaxError) return null
    throw error
  }
}

/** On which side of a line from a to b the point lies. */
const side = (a: Point, b: Point, point: Point) =>
  Math.sign((b[0] - a[0]) * (point[1] - a[1]) - (b[1] - a[1]) * (point[0] - a[0]))

function crosses(path: Point[], ring: Point[]) {
  return path.some((to, index) => {
    if (inside(to, ring)) return true
    const from = path[index - 1]
    if (!from) return false
    return ring.some((end, corner) => {
      const start = ring[corner - 1] ?? ring[ring.length - 1]
      return side(from, to, start) !== side(from, to, end) && side(start, end, from) !== side(start, end, to)
    })
  })
}
