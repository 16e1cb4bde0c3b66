/** The linter's rules for imports: they run down the README's table, never up, never in a circle, and into another area only by its `api.ts`. */
import { readFileSync, statSync } from 'node:fs'
import { join, posix, relative, sep } from 'node:path'
import { fileURLToPath } from 'node:url'

const root = fileURLToPath(new URL('..', import.meta.url))

/** Two stacks, each from top to bottom; neither imports the other. A file's layer is its longest prefix. */
const stacks = [
  ['src/app/', 'src/pages/', 'src/components/', 'src/app/services/', 'src/shell/', 'src/map/', 'src/api/'],
  ['sandbox/', 'sandbox/areas/', 'sandbox/kit.ts', 'sandbox/world.ts', 'sandbox/province/'],
]
const layers = stacks
  .flatMap((names, stack) => names.map((name, depth) => ({ name, stack, depth })))
  .sort((a, b) => b.name.length - a.name.length)
const layerOf = (file) => layers.find(({ name }) => file.startsWith(name))
function runsUp(file, target) {
  const [from, to] = [layerOf(file), layerOf(target)]
  return from && to && from.stack === to.stack && to.depth < from.depth
}
const isTestFile = (file) => /\.test\.ts$|\/testing(\/|\.ts$)/.test(file)

const areaOf = (file) => file.match(/^src\/pages\/([^/]+)\//)?.[1]

/** What was read from the disk is cached for a few seconds only: an editor keeps the linter running. */
const cache = new Map()
let cacheCreatedAt = 0
function cached(key, find) {
  if (!cache.has(key)) cache.set(key, find())
  return cache.get(key)
}

const isFile = (file) =>
  cached(`is ${file}`, () => {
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
const imports = /^(?:import|export)\s+(?:[\w\s,*{}$]+\sfrom\s+)?'([^']+)'|\bimport\(\s*'([^']+)'/gm

/** The files that a file imports: statically, dynamically or only for their types. */
const importsOf = (file) =>
  cached(`imports ${file}`, () =>
    [...readFileSync(join(root, file), 'utf8').replace(comments, '').matchAll(imports)].flatMap(
      ([, staticSource, dynamicSource]) => resolve(file, staticSource ?? dynamicSource) ?? [],
    ),
  )

/** A chain of imports from one file to another. One that runs upwards is left out: `downwards` reports it. */
function importChain(from, to, seen = new Set()) {
  if (from === to) return [to]
  if (seen.has(from)) return
  seen.add(from)
  for (const next of importsOf(from)) {
    const rest = !runsUp(from, next) && importChain(next, to, seen)
    if (rest) return [from, ...rest]
  }
}

/** A rule that calls `findProblem` for each import of one of our files, and reports the message that it returns */
const rule = (findProblem) => ({
  meta: { type: 'problem', schema: [] },
  create(context) {
    if (Date.now() - cacheCreatedAt > 10_000) {
      cache.clear()
      cacheCreatedAt = Date.now()
    }
    const file = relative(root, context.filename).replaceAll(sep, '/')
    const check = (node) => {
      const target = typeof node.source?.value === 'string' && resolve(file, node.source.value)
      const message = target && findProblem(file, target)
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
      if (isTestFile(file)) return
      if (isTestFile(target)) return `Only tests import ${target}.`
      const [from, to] = [layerOf(file), layerOf(target)]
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
    'no-circle': rule((file, target) => {
      const back = !runsUp(file, target) && importChain(target, file)
      return back && `A circle of imports: ${[file, ...back].join(' → ')}`
    }),
  },
}
