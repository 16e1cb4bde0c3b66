/**
 * `npm run bench`: how fast the built application is, each figure beside its target. "Slowed" means a processor that
 * Chromium slows 4 times, which is about a field phone. On a machine that is busy otherwise the times say little.
 */
import { join } from 'node:path'
import type { BrowserContext, Page } from 'playwright-core'
import { build } from 'vite'
import { serve } from '../../sandbox/serve'
import { application, router, signIn } from '../phone'

interface Script {
  name: string
  bytes: number
}

/**
 * One application serves all the measurements. They run one after the other and open phones of
 * their own, so it is closed only after the last figure.
 */
const app = await application()
const here = import.meta.dirname

/**
 * The script is added before a page opens, because init scripts run only in documents loaded
 * afterwards; the measurements rely on its `bench` object. With a login name the phone is handed
 * over once the address has left the login: `#/login` doesn't match the pattern, `#/index` does.
 */
async function newPhone(loginName?: string) {
  const phone = await app.phone({ deviceScaleFactor: 3 })
  await phone.addInitScript({ path: join(here, 'in-page.js') })
  const page = loginName ? await signIn(phone, loginName) : await phone.newPage()
  if (loginName) await page.waitForURL(/#(?!\/login)/)
  return { phone, page }
}

/**
 * The rate belongs to this page's session, not to the whole phone. Callers that sign in first slow
 * the page afterwards, so that the preparation runs at full speed.
 */
async function throttleCpu(page: Page) {
  const session = await page.context().newCDPSession(page)
  await session.send('Emulation.setCPUThrottlingRate', { rate: 4 })
}

/** Builds a page of this folder as the application is built, and serves it beside the stand-in services. */
async function serveOwnPage(name: string) {
  // Each page needs a folder of its own, since the build empties its target and an earlier page
  // may still be served.
  const outDir = join('node_modules/.bench', name)
  const rolldownOptions = { input: join(here, `${name}.html`) }
  await build({
    mode: 'bench',
    logLevel: 'error',
    build: { outDir, emptyOutDir: true, copyPublicDir: false, rolldownOptions },
  })
  // Port 0 avoids a clash with the other servers, which keep running until the process exits.
  const { port } = await serve(0, outDir)
  return `http://localhost:${port}/scripts/bench/${name}.html`
}

/**
 * Sorts a copy, so the caller's list keeps its order. An even count gives the upper of the two
 * middle values: 1, 2, 3, 4 gives 3. An empty list gives undefined.
 */
const median = (values: number[]) => [...values].sort((a, b) => a - b)[values.length >> 1]
/**
 * 300 ms against 250 ms reads "1.20 times (300 ms against 250 ms)".
 */
const ratio = (time: number, bare: number) =>
  `${(time / bare).toFixed(2)} times (${time.toFixed(0)} ms against ${bare.toFixed(0)} ms)`
const kilobytes = (scripts: Script[]) => scripts.reduce((sum, { bytes }) => sum + bytes, 0) / 1000

/** Opens a page on a phone that has never seen it, until a field can be typed in. */
async function start(address: string) {
  // A new phone for each start keeps the cache of an earlier run from shortening the time.
  const { phone, page } = await newPhone()
  await throttleCpu(page)
  await page.goto(address)
  const time = await page.evaluate<number>('bench.usable')
  const scripts = await page.evaluate<Script[]>(`bench.scripts(${time})`)
  await phone.close()
  return { time, scripts }
}

async function loginSize() {
  const { scripts } = await start('/#/login')
  return `${kilobytes(scripts).toFixed(0)} KB`
}

async function startOfLogin() {
  const bare = await serveOwnPage('bare')
  const own: number[] = []
  const other: number[] = []
  // The two pages take turns, so that a change in the machine's load during the runs touches both.
  // Nine runs give the median a true middle.
  for (let run = 0; run < 9; run++) {
    own.push((await start('/#/login')).time)
    other.push((await start(bare)).time)
  }
  return ratio(median(own), median(other))
}

/** Strings that only these libraries contain, and that survive minification */
const heavy = /leaflet-container|_echarts_instance_|GlobalWorkerOptions|mpegts/

async function heaviestScreen() {
  const { phone, page } = await newPhone('zhaolei')
  // What the application prefetches when idle doesn't count towards a screen's size.
  await phone.addInitScript('window.requestIdleCallback = () => 0')
  const scriptsOf = async (page: Page, path: string) => {
    // The path is repeated in the query because a change of the hash alone would not load a new
    // document, and the scripts of the screen before would be counted too.
    await page.goto(`/?${path}#${path}`)
    return page.evaluate<Script[]>('bench.settled().then(() => bench.scripts())')
  }
  const names = (scripts: Script[]) => scripts.map(({ name }) => name)

  const routes = await page.evaluate<{ path: string; sheet?: boolean }[]>(
    `${router}.getRoutes().map(({ path, meta }) => ({ path, sheet: meta.sheet }))`,
  )
  // Already loaded when a screen opens: what the start fetches, at once or when idle, and for a sheet also the map.
  await scriptsOf(page, '/login')
  await page.waitForTimeout(2000)
  const login = names(await page.evaluate('bench.scripts()'))
  const map = names(await scriptsOf(page, '/index'))
  const texts = new Map<string, Promise<string>>()
  const textOf = (name: string) => {
    // The map holds promises, not finished texts: when several pages ask for the same script at
    // once, they share one request.
    if (!texts.has(name))
      texts.set(
        name,
        phone.request.get(name).then((response) => response.text()),
      )
    return texts.get(name)!
  }

  const screens: { path: string; size: number }[] = []
  await onSeveralPages(phone, routes, async (page, { path, sheet }) => {
    // If the login loads a and b, the map a, b and c, and a sheet a, b, c and d, only d counts for
    // the sheet. For a screen that is no sheet, c would count as well.
    const alreadyLoaded = sheet ? [...login, ...map] : login
    const own = (await scriptsOf(page, path)).filter(({ name }) => !alreadyLoaded.includes(name))
    const libraries = await Promise.all(own.map(({ name }) => textOf(name)))
    // One script with a heavy library takes the whole screen out of the ranking, not just that
    // script's bytes. Libraries among the already loaded scripts don't matter here.
    if (!libraries.some((text) => heavy.test(text))) screens.push({ path, size: kilobytes(own) })
  })
  await phone.close()
  const [first, ...others] = screens.sort((a, b) => b.size - a.size)
  const next = others.slice(0, 3).map(({ path, size }) => `${path} ${size.toFixed(0)}`)
  return `${first.size.toFixed(0)} KB more (${first.path}; then ${next.join(', ')})`
}

async function onSeveralPages<T>(
  phone: BrowserContext,
  jobs: T[],
  work: (page: Page, job: T) => Promise<void>,
) {
  // The workers share this copy and take jobs from its end. No job is taken twice, since nothing
  // else runs between a `pop` and its result. A falsy job would end a worker early, so jobs should
  // be objects, as the routes are.
  const queue = [...jobs]
  const worker = async () => {
    const page = await phone.newPage()
    for (let job = queue.pop(); job; job = queue.pop()) await work(page, job)
  }
  await Promise.all(Array.from({ length: 8 }, worker))
}

async function taps() {
  const address = await serveOwnPage('taps')
  const phone = await app.phone({ deviceScaleFactor: 3 })
  await phone.addInitScript({ path: join(here, 'in-page.js') })
  const page = await signIn(phone, 'zhaolei', undefined, address)
  const tiles = page.locator('.tile-grid button')
  await tiles.first().waitFor()
  await page.evaluate('bench.settled()')
  await throttleCpu(page)

  /** The median of three taps, each on a screen that is built afresh */
  async function timeOf(tap: string) {
    const times: number[] = []
    for (let run = 0; run < 3; run++) {
      const time = await page.evaluate<number | undefined>(`bench.tap(() => ${tap})`)
      // An entry that opens nothing, or a screen without content, ends the runs. If that happens
      // on the first tap, the result is undefined and the entry is left out of the figures.
      if (!time || (await page.getByText('此页面没有内容').isVisible())) break
      times.push(time)
      // `click()` returns undefined, so `bench.paint()` is awaited whether or not there is a back
      // button.
      await page.evaluate(`document.querySelector('.page .back')?.click() ?? bench.paint()`)
      await page.evaluate(`bench.paint().then(() => ${router}.push('/inspectionIndex'))`)
      await tiles.first().waitFor()
    }
    // A run that broke off skipped its way back, and the next entry can be tapped only on the
    // patrol home.
    await page.evaluate(`${router}.push('/inspectionIndex')`)
    await tiles.first().waitFor()
    return times.length ? median(times) : undefined
  }

  const times: { name: string; time: number }[] = []
  const [bare, fetching]: number[][] = [[], []]
  for (let index = 0; index < (await tiles.count()); index++) {
    const name = (await tiles.nth(index).innerText()).trim()
    const time = await timeOf(`document.querySelectorAll('.tile-grid button')[${index}].click()`)
    if (time) times.push({ name, time })
    // The two bare screens are timed at entries 0, 6, 12 and so on, spread over the whole
    // measurement rather than taken in one block, so that they meet similar conditions as the
    // entries.
    if (index % 6) continue
    bare.push((await timeOf(`${router}.push('/bare')`))!)
    fetching.push((await timeOf(`${router}.push('/bareAsking')`))!)
  }
  await phone.close()
  // Without a single time, `reduce` below would throw a less helpful error, as it has no initial
  // value.
  if (!times.length) throw new Error('no entry of the menu opens a screen')
  const worst = times.reduce((a, b) => (a.time > b.time ? a : b))
  const middle = median(times.map(({ time }) => time))
  return (
    `median ${ratio(middle, median(bare))}, worst ${(worst.time / median(bare)).toFixed(2)} (${worst.name}), ` +
    `of ${times.length}; against one that asks for its rows ${ratio(middle, median(fetching))}`
  )
}

async function towers() {
  const address = await serveOwnPage('towers')
  const { phone, page } = await newPhone()
  await page.goto(address)
  await page.waitForFunction('window.move')
  await throttleCpu(page)
  const [labelled, plain]: number[][] = [[], []]
  // Nine pairs: labelled moves take the even steps 0 to 16, plain ones the odd steps 1 to 17. No
  // step number is used twice, and the two kinds alternate.
  for (let step = 0; step < 18; step += 2) {
    labelled.push(await page.evaluate<number>(`move(${step}, true)`))
    plain.push(await page.evaluate<number>(`move(${step + 1}, false)`))
  }
  await phone.close()
  return ratio(median(labelled), median(plain))
}

async function people() {
  const address = await serveOwnPage('people')
  const { phone, page } = await newPhone()
  await page.goto(address)
  await page.waitForFunction('window.pan')
  await throttleCpu(page)
  const [withPeople, empty]: number[][] = [[], []]
  // Both kinds are measured at the same five zooms, so the medians compare like with like.
  for (const zoom of [8, 9, 10, 11, 12]) {
    // Once for the tiles, which both then find loaded.
    await page.evaluate(`pan(${zoom}, false)`)
    withPeople.push(await page.evaluate<number>(`pan(${zoom}, true)`))
    empty.push(await page.evaluate<number>(`pan(${zoom}, false)`))
  }
  await phone.close()
  return ratio(median(withPeople), median(empty))
}

async function caching() {
  const { phone, page } = await newPhone('zhaolei')
  // 20,000 towers spread over 400 lines make 50 for each. Number 401 gets the id `L1-401` and
  // belongs to line `L1`.
  const data = Array.from({ length: 20_000 }, (_, i) => ({
    towerId: `L${i % 400}-${i}`,
    GTBH: `#${i}`,
    lineId: `L${i % 400}`,
  }))
  await page.route('**/offlineTower*', (route) => route.fulfill({ json: { code: 200, data } }))
  await throttleCpu(page)
  // `void` drops the promise of the navigation, so `evaluate` returns at once and `bench.alive`
  // can start watching while the screen is still opening.
  await page.evaluate(`void ${router}.push('/offLineMsg')`)
  const { time, still } = await page.evaluate<{ time: number; still: number }>(`bench.alive('缓存完毕', 3)`)
  await phone.close()
  return `${(time / 1000).toFixed(1)} s, the page never still for more than ${still.toFixed(0)} ms`
}

async function memory() {
  const { phone, page } = await newPhone('zhaolei')
  const session = await phone.newCDPSession(page)
  const paths = await page.evaluate<string[]>(`${router}.getRoutes().map(({ path }) => path)`)
  const visited = paths.filter((path) => !['/', '/login'].includes(path)).slice(0, 100)

  // Opens the screens in turn, going back to the patrol home after each, and then measures. The
  // pause lets late work finish, and the forced collection removes garbage, so that the heap size
  // shows what is still referenced.
  const openAndLeave = async () => {
    for (const path of visited) {
      await page.evaluate(`${router}.push('${path}').then(bench.paint)`)
      await page.waitForTimeout(50)
      await page.evaluate(`${router}.push('/inspectionIndex').then(bench.paint)`)
    }
    await page.waitForTimeout(1000)
    await session.send('HeapProfiler.collectGarbage')
    const { usedSize } = await session.send('Runtime.getHeapUsage')
    return { heap: usedSize / 1e6, nodes: (await session.send('Memory.getDOMCounters')).nodes }
  }
  // The first rounds load code and fill the screens that are kept on purpose, some of them from their second visit on.
  for (let round = 0; round < 3; round++) await openAndLeave()
  // Each call returns the state at its end, so the difference is what one full round adds after
  // the three that warm up.
  const before = await openAndLeave()
  const after = await openAndLeave()
  await phone.close()
  // Zero counts as positive: 0 gives "+0", and -1.26 with one digit gives "−1.3".
  const signed = (number: number, digits = 0) =>
    `${number < 0 ? '−' : '+'}${Math.abs(number).toFixed(digits)}`
  return `${signed(after.heap - before.heap, 1)} MB and ${signed(after.nodes - before.nodes)} elements of ${before.heap.toFixed(0)} MB`
}

const figures: [name: string, target: string, measure: () => Promise<string>][] = [
  ['JavaScript until the login can be used, gzipped', '70 KB', loginSize],
  ['Heaviest further screen without map, chart, PDF or video', '40 KB more', heaviestScreen],
  ['Start to usable login against a bare page, slowed', '1.2 times', startOfLogin],
  ['Tap to first rows from the patrol home against a bare screen, slowed', 'median 1.5, none over 3', taps],
  ['1,000 labelled towers after a map move against as many without labels, slowed', '1.5 times', towers],
  ['A frame of panning over 2,000 clustered people against an empty map, slowed', '1.5 times', people],
  ['20,000 towers copied to the phone, slowed', '5 s', caching],
  ['Memory that 100 further screens leave behind', 'none', memory],
]

// `npm run bench -- Tap` measures only the figures with that word.
for (const [name, target, measure] of figures.filter(([name]) => name.includes(process.argv[3] ?? ''))) {
  // A failed measurement becomes a line of its own with the first line of its message, and the
  // remaining figures are still measured.
  const figure = await measure().catch(({ message }) => `not measured: ${message.split('\n')[0]}`)
  console.log(`${name}: ${figure}  [target: ${target}]`)
}
await app.close()
// The servers started by `serveOwnPage` are still listening and would keep the process alive.
process.exit()
