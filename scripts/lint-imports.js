/** The linter's rules for imports: they run down the README's table, never up, never in a circle, and into another area only by its `api.ts`. */
import { readFileSync, statSync } from 'node:fs'
import { join, posix, relative, sep } from 'node:path'
import { fileURLToPath } from 'node:url'

const root = fileURLToPath(new URL('..', import.meta.url))

/** Two stacks, each from top to bottom; neither imports the other. A file belongs to the longest name that it begins with. */
const stacks = [
  ['src/app/', 'src/pages/', 'src/components/', 'src/app/services/', 'src/shell/', 'src/map/', 'src/api/'],
  ['sandbox/', 'sandbox/areas/', 'sandbox/kit.ts', 'sandbox/world.ts', 'sandbox/province/'],
]
const floors = stacks
  .flatMap((names, stack) => names.map((name, depth) => ({ name, stack, depth })))
  .sort((a, b) => b.name.length - a.name.length)
const floorOf = (file) => floors.find(({ name }) => file.startsWith(name))
function runsUp(file, target) {
  const [from, to] = [floorOf(file), floorOf(target)]
  return from && to && from.stack === to.stack && to.depth < from.depth
}
const forTests = (file) => /\.test\.ts$|\/testing(\/|\.ts$)/.test(file)

const areaOf = (file) => file.match(/^src\/pages\/([^/]+)\//)?.[1]

/** What was read from the disk holds for a few seconds: an editor keeps the linter running. */
const known = new Map()
let knownSince = 0
function remembered(key, find) {
  if (!known.has(key)) known.set(key, find())
  return known.get(key)
}

const isFile = (file) =>
  remembered(`is ${file}`, () => {
    try {
      return statSync(join(root, file)).isFile()
    } catch {
      return false
    }
  })

/** The file of ours that an import names, if any */
function resolve(from, source) {
  const name = source.replace(/\?.*/, '')
  if (!/^(\.|@\/|@sandbox\/)/.test(name)) return
  const path = name.startsWith('.')
    ? posix.join(posix.dirname(from), name)
    : name.replace(/^@\//, 'src/').replace(/^@/, '')
  return [path, `${path}.ts`, posix.join(path, 'index.ts')].find(isFile)
}

const comments = /^\s*(\/\/|\/?\*).*/gm
const runningImports =
  /^(?:import|export)\s+(?!type\s)(?:[\w\s,*{}$]+\sfrom\s+)?'([^']+)'|(?<!typeof )\bimport\(\s*'([^']+)'/gm

/** The files that a file loads, at once or later; types are not loaded. */
const loadedBy = (file) =>
  remembered(`loads ${file}`, () =>
    [...readFileSync(join(root, file), 'utf8').replace(comments, '').matchAll(runningImports)].flatMap(
      ([, atOnce, later]) => resolve(file, atOnce ?? later) ?? [],
    ),
  )

/** A chain of imports from one file to another. One that runs upwards is a fault of its own, told where it stands. */
function way(from, to, seen = new Set()) {
  if (from === to) return [to]
  if (seen.has(from)) return
  seen.add(from)
  for (const next of loadedBy(from)) {
    const rest = !runsUp(from, next) && way(next, to, seen)
    if (rest) return [from, ...rest]
  }
}

/** A rule that asks `fault` about each import of one of our files */
const rule = (fault) => ({
  meta: { type: 'problem', schema: [] },
  create(context) {
    if (Date.now() - knownSince > 10_000) {
      known.clear()
      knownSince = Date.now()
    }
    const file = relative(root, context.filename).replaceAll(sep, '/')
    const check = (node) => {
      const target = typeof node.source?.value === 'string' && resolve(file, node.source.value)
      const typesOnly = node.type === 'TSImportType' || (node.importKind ?? node.exportKind) === 'type'
      const message = target && fault(file, target, typesOnly)
      if (message) context.report({ node: node.source, message })
    }
    return {
      'ImportDeclaration, ImportExpression, TSImportType, ExportNamedDeclaration, ExportAllDeclaration':
        check,
    }
  },
})

export default {
  rules: {
    downwards: rule((file, target) => {
      if (forTests(file)) return
      if (forTests(target)) return `Only tests import ${target}.`
      const [from, to] = [floorOf(file), floorOf(target)]
      if (!from || !to) return
      if (from.stack !== to.stack)
        return 'The application and the stand-in services know nothing of each other.'
      if (runsUp(file, target)) return `Imports run downwards: ${to.name} lies above ${from.name}.`
    }),
    'by-api': rule((file, target) => {
      const [from, to] = [areaOf(file), areaOf(target)]
      if (!from || !to || from === to || target.endsWith('/api.ts')) return
      // A route table may name a screen that serves two areas.
      if (file.endsWith('/routes.ts') && target.endsWith('.vue')) return
      return `Of the area ${to}, import only an api.ts: open its screens by their routes, and move what is shared down.`
    }),
    'no-circle': rule((file, target, typesOnly) => {
      const back = !typesOnly && !runsUp(file, target) && way(target, file)
      return back && `A circle of imports: ${[file, ...back].join(' → ')}`
    }),
  },
}
