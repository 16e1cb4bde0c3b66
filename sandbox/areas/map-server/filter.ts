import { inside, type Point } from '../../province/plane'

/**
 * The filters that map requests carry: comparisons with "=", AND, OR, brackets, and INTERSECTS with a polygon.
 * Fields and their values are the map server's own (`VOLTAGE`, `UNIT`, `YEARINFO`, `GEO`).
 */
export interface Filter {
  matches(record: Record<string, unknown>, path?: Point[]): boolean
}

type Predicate = Filter['matches']

/** Chinese text may arrive as its GBK bytes, a character for each. */
function decoded(text: string) {
  const bytes = Uint8Array.from(text, (char) => char.charCodeAt(0))
  const single = [...text].every((char, index) => char.charCodeAt(0) === bytes[index])
  return single ? new TextDecoder('gbk').decode(bytes) : text
}

/** Parses a filter by recursive descent; returns null on a syntax error. An empty text matches everything. */
export function parseFilter(text: string): Filter | null {
  if (!text.trim()) return { matches: () => true }
  const tokens = text.match(/'(?:[^']|'')*'|[\w.+-]+|\S/g) ?? []
  let next = 0

  const accept = (token: string) => tokens[next]?.toUpperCase() === token && Boolean(++next)
  const expect = (token: string) => {
    if (!accept(token)) throw new SyntaxError(`${token} expected`)
  }
  const number = () => {
    const value = Number(tokens[next++])
    if (Number.isNaN(value)) throw new SyntaxError('number expected')
    return value
  }
  const parseOr = (): Predicate => {
    const tests = [parseAnd()]
    while (accept('OR')) tests.push(parseAnd())
    return (...row) => tests.some((test) => test(...row))
  }
  const parseAnd = (): Predicate => {
    const tests = [parseTerm()]
    while (accept('AND')) tests.push(parseTerm())
    return (...row) => tests.every((test) => test(...row))
  }
  const parseTerm = (): Predicate => {
    if (accept('(')) {
      const test = parseOr()
      expect(')')
      return test
    }
    if (accept('INTERSECTS')) return parseIntersects()
    const field = tokens[next++]
    if (!/^[a-z_]\w*$/i.test(field ?? '')) throw new SyntaxError('field expected')
    expect('=')
    const value = tokens[next]?.startsWith("'")
      ? decoded(tokens[next++].slice(1, -1).replaceAll("''", "'"))
      : String(number())
    return (record) => String(record[field]) === value
  }
  const parseIntersects = (): Predicate => {
    for (const token of ['(', 'GEO', ',', 'POLYGON', '(', '(']) expect(token)
    const ring: Point[] = []
    do ring.push([number(), number()])
    while (accept(','))
    for (const token of [')', ')', ')']) expect(token)
    return (_, path = []) => crosses(path, ring)
  }

  try {
    const matches = parseOr()
    return next === tokens.length ? { matches } : null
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
