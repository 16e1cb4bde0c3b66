/** The linter's rules for imports, those for types only included. */

/** Two stacks, each from top to bottom */
const application = [
  '^src/app/(?!services/)',
  '^src/pages/',
  '^src/components/',
  '^src/app/services/',
  '^src/shell/',
  '^src/map/',
  '^src/api/',
]
const standIn = [
  '^sandbox/(?!areas/|kit|world|province/)',
  '^sandbox/areas/',
  '^sandbox/kit',
  '^sandbox/world',
  '^sandbox/province/',
]
/**
 * Matches a file such as grid.test.ts, and also a testing folder or a testing.ts.
 */
const tests = '[.]test[.]ts$|/testing[/.]'
/**
 * The group captures the area's folder, which the last rule reuses as $1 so that an area may
 * import its own files.
 */
const area = '^src/pages/([^/]+)/'

const rule = (name, from, to) => ({ name, severity: 'error', from, to })

/**
 * Gives one rule to each layer but the first. The index counts from the sliced array: for
 * '^src/pages/' it is 0, so slice(0, 1) forbids just the entry above it.
 */
const downwards = (layers) =>
  layers
    .slice(1)
    .map((path, above) =>
      rule('imports run downwards', { path, pathNot: tests }, { path: layers.slice(0, above + 1) }),
    )

export default {
  forbidden: [
    ...downwards(application),
    ...downwards(standIn),
    rule(
      'the application and the stand-in services know nothing of each other',
      { path: '^(src|sandbox)/', pathNot: tests },
      { pathNot: '^$1/' },
    ),
    rule('only tests import tests', { pathNot: tests }, { path: tests }),
    rule('no circles', {}, { circular: true }),
    rule(
      'of another area, import only an api.ts',
      { path: area },
      { path: '^src/pages/', pathNot: ['^src/pages/$1/', '/api[.]ts$'] },
    ),
  ],
  options: {
    includeOnly: '^(src|sandbox)/',
    tsConfig: { fileName: 'tsconfig.json' },
    tsPreCompilationDeps: true,
  },
}
