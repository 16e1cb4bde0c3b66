/**
 * Keeps the visits (`visit.ts`) of screens that have been left, for as long as their lives (`lives.ts`) say. A kept screen
 * comes back as it was left if it is opened with the same arguments; otherwise it is built afresh.
 *
 * `ScreenView` stands in for the router's view: it renders the current visit and holds the others in a `KeepAlive`.
 */
import { computed, defineComponent, h, KeepAlive, provide, shallowReactive, type Component } from 'vue'
import type { RouteLocationNormalized, Router, RouteRecordNormalized } from 'vue-router'
import { draftOf, isWaiting, leaveDraft, type Draft } from './drafts'
import { named, toast } from './feedback'
import type { ScreenLife, SheetLife } from './lives'
import { closeUnownedPopups } from './popups'
import { subjectsOf } from './subjects'
import { wasSignedOut } from './user'
import { newVisit, visitKey, type Visit } from './visit'

interface CachedScreen {
  visit: Visit
  /** What it was opened with, as JSON */
  argsKey: string
  life: ScreenLife | SheetLife
  /** 0 fills the phone, 1 lies in the sheet over the map */
  depth: number
  /** Its index in the history */
  position: number
  /** `frame` wraps the screen in a component with this unique name, because `KeepAlive` includes by name. */
  id: string
  frame: Component
}

const cache = shallowReactive(new Set<CachedScreen>())
const isAlive = ({ visit }: CachedScreen) => visit.shown || !visit.ended
/** Sheets with the life "from-first-return" that have been left for another screen */
const leftOnce = new Set<string>()
let lastId = 0

/** For tests, which begin without kept screens: drops these, even with requests in flight. */
export function dropScreens(matches: (name: string) => boolean = () => true) {
  for (const cached of cache) {
    if (!matches(cached.visit.name)) continue
    // A response that arrives later must not navigate.
    cached.visit.shown = false
    cache.delete(cached)
  }
  leftOnce.clear()
}

/** Returns the topmost visit that is shown. */
export const shownVisit = () =>
  [...cache].filter(({ visit }) => visit.shown).sort((a, b) => b.depth - a.depth)[0]?.visit as
    Visit | undefined

/** Whether the user looks at this screen, and at this draft of it; or at another screen that shows the draft */
export const isViewed = (visit: Visit, draft = visit.draft) =>
  draft ? [visit, shownVisit()].some((one) => one?.shown && one.draft?.id === draft.id) : visit.shown

/** What its user calls a form, or a `record` on a screen, when they look at something else, such as the next of its kind */
export const nameOf = (visit: Visit, draft = visit.draft, record = '') =>
  [draft?.title || visit.title, ...(record || !draft ? [record] : subjectsOf(draft))]
    .filter(Boolean)
    .join(' ')

/** Shows an error message. If the user has left the screen meanwhile, a toast names that screen, and the `record`. */
export function tellFailure(
  visit: Visit,
  message: string,
  showError: (message: string) => void = toast,
  draft?: Draft,
  record = '',
) {
  if (isViewed(visit, draft)) return showError(message)
  toast.fail(named(nameOf(visit, draft, record), draft ? `${message}，内容已留在“未提交”` : message))
}

export function installPageLife(router: Router) {
  router.afterEach((to, _from, failure) => {
    if (failure) return
    closeUnownedPopups()
    for (const cached of cache) if (!isAlive(cached)) cache.delete(cached)
    const entry = (history.state ?? {}) as HistoryEntry
    const entered = to.matched.map((route, depth) => enter(route, depth, to, entry))
    for (const cached of cache) if (!entered.includes(cached)) deactivate(cached, to, entry.position ?? 0)
    if (to.name === 'Index') leftOnce.clear()
  })
}

interface HistoryEntry {
  position?: number
  /** The record that the screen was opened with, as JSON */
  record?: string
  /** The draft that its form shows */
  draft?: string
}

/** Names the draft in the history, so that the way back and a restart find it. */
export function nameInHistory({ name, draft }: Visit) {
  if (name && draft && history.state?.draft !== draft.id)
    history.replaceState({ ...history.state, draft: draft.id }, '')
}

/**
 * Whether a kept screen may be shown again for a history entry. Not with a draft that has ended, or another than the
 * entry names; and a form that is opened anew doesn't show what already waits to be submitted.
 */
function mayShow({ draft }: Visit, named?: string) {
  if (!draft) return true
  return draftOf(draft.id) !== undefined && (named ? named === draft.id : !isWaiting(draft))
}

function enter(
  route: RouteRecordNormalized,
  depth: number,
  { query }: RouteLocationNormalized,
  { position = 0, record, draft }: HistoryEntry,
) {
  const name = route.name as RouteName
  const { life = 'visit' } = route.meta
  const argsKey = life === 'run' ? '' : JSON.stringify([query, record])
  const same = [...cache].filter(({ visit }) => visit.name === name)
  let cached = same.find((one) => one.argsKey === argsKey && mayShow(one.visit, draft))
  // Only the life "detours" keeps one screen for two sets of arguments. Going on with one draft ends no other one's form.
  const isOthers = ({ visit }: CachedScreen) => draft && visit.draft && visit.draft.id !== draft
  if (life !== 'detours') for (const other of same) other.visit.ended ||= !isOthers(other)
  if (!cached) {
    const visit = newVisit(name, query, record === undefined ? undefined : JSON.parse(record), draft)
    const id = `${name}-${++lastId}`
    const frame = defineComponent(
      () => {
        provide(visitKey, visit)
        return () => h(route.components!.default as Component)
      },
      { name: id },
    )
    const actualLife = life === 'from-first-return' && leftOnce.has(name) ? 'until-map' : life
    cached = { visit, argsKey, life: actualLife, depth, position, id, frame }
    cache.add(cached)
  }
  cached.position = position
  Object.assign(cached.visit, { shown: true, ended: false })
  if (cached.visit.draft) cached.visit.draft.left = false
  nameInHistory(cached.visit)
  return cached
}

function deactivate(
  { visit, life, position }: CachedScreen,
  to: RouteLocationNormalized,
  newPosition: number,
) {
  const toMap = to.name === 'Index'
  const { shown, draft } = visit
  const goesBack = newPosition <= position
  if (shown && life === 'from-first-return') leftOnce.add(visit.name)
  visit.ended ||= {
    visit: true,
    'from-first-return': true,
    detours: goesBack,
    'visit-or-map': shown && !toMap,
    'until-map': toMap,
    arrow: false,
    run: false,
  }[life]
  visit.shown = false
  // Whoever was signed out has not left the form.
  const signedOut = to.name === 'Login' ? wasSignedOut : undefined
  if (draft && (visit.ended || goesBack || signedOut)) leaveDraft(draft, visit.ended, signedOut)
  if (shown) tellLeft(visit)
}

/** Tells whoever has left a screen what goes on, or where a form stays. */
export function tellLeft({ work, draft }: Visit) {
  if (work.length) toast('仍在提交，完成后会提示')
  else if (draft?.left && isWaiting(draft)) toast('内容已留在“未提交”')
}

/** Renders the route's screen: the one that fills the phone, or with `sheet` the one over the map. */
export const ScreenView = defineComponent(
  (props: { sheet?: boolean }) => {
    const own = computed(() =>
      [...cache].filter((cached) => cached.depth === Number(props.sheet) && isAlive(cached)),
    )
    return () => {
      const cached = own.value.find(({ visit }) => visit.shown)
      const include = own.value.map(({ id }) => id)
      return h(KeepAlive, { include }, () => (cached ? h(cached.frame, { key: cached.id }) : []))
    }
  },
  { props: { sheet: Boolean } },
)
