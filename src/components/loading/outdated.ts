/**
 * Rows and records that are known to be out of date: something was filed, and they are being read again or could not
 * be. They stay to be read, and to start new work from. The `Page` or `Sheet` around them says how they stand, and
 * what would edit, audit or delete them waits for the fresh ones: such a button is a `ChangeButton`.
 */
import { computed, inject, onScopeDispose, provide, shallowReactive, type InjectionKey, type Ref } from 'vue'

export interface Outdated {
  /** Why it could not be read again; empty while that is under way */
  readonly failure: string
  again(): unknown
}

type Source = () => Outdated | undefined

const frameKey: InjectionKey<Set<Source>> = Symbol('what a frame shows')
const outdatedKey: InjectionKey<Readonly<Ref<boolean>>> = Symbol('outdated')

/** For a frame: returns a getter of all that is outdated within it. */
export function collectOutdated() {
  const sources = shallowReactive(new Set<Source>())
  provide(frameKey, sources)
  return () => [...sources].flatMap((source) => source() ?? [])
}

/** For a block that shows rows or a record: tells its frame and its content while they are outdated. */
export function showsOutdated(source: Source) {
  const frame = inject(frameKey, undefined)
  frame?.add(source)
  onScopeDispose(() => frame?.delete(source))
  const outdated = computed(() => Boolean(source()))
  provide(outdatedKey, outdated)
  return outdated
}

/** Whether the list or reading around this component is outdated */
export const useOutdated = () => inject(outdatedKey, () => computed(() => false), true)
