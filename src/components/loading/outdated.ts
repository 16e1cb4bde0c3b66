/**
 * Outdated rows and records: a change was saved, and they are being reloaded or could not be. They stay visible, and
 * new work may start from them. The `Page` or `Sheet` around them (their frame) shows their state, and a button that
 * would edit, audit or delete one is a `ChangeButton`: it is disabled where that very record was changed, until it has been
 * read again.
 */
import { computed, inject, onScopeDispose, provide, shallowReactive, type InjectionKey, type Ref } from 'vue'
import { isChanged } from '@/app/services/visit'

export interface Outdated {
  /** Why it could not be reloaded; empty while it is reloading */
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

/** For a component that shows rows or a record: tells its frame and its children while they are outdated. */
export function showsOutdated(source: Source) {
  const frame = inject(frameKey, undefined)
  frame?.add(source)
  onScopeDispose(() => frame?.delete(source))
  const outdated = computed(() => Boolean(source()))
  provide(outdatedKey, outdated)
  return outdated
}

/** Returns whether the record of this id was changed since the list or reading around this component was read. */
export function useOutdated() {
  const outdated = inject(outdatedKey, undefined)
  return (id: unknown) => Boolean(outdated?.value) && isChanged(id)
}
