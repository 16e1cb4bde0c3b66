/**
 * Drafts: form input that has not been sent yet. They are kept in local storage, by user and form, so that they survive
 * a restart: Android may kill the web view whenever the camera is open. Only its own form removes a draft.
 */
import { reactive, ref, shallowReactive, watch } from 'vue'
import { tellUser } from './feedback'
import { readJson, store } from './local-storage'
import { currentUser } from './user'
import { useVisit } from './visit'

/** Each of these keys holds one value for each form. */
type Key = 'patrolDrafts' | 'detectionDrafts' | 'defectIds' | 'hiddenIds'

/** Returns the key of the signed-in user's form of this name. */
export const formKey = (name: string) => `${currentUser()?.userId} ${name}`

/** JSON that did not fit into local storage. It is read in place of the stored one until a later write succeeds. */
const unstored = shallowReactive(new Map<Key, string>())
/** Local storage is not reactive: readers depend on this counter instead. */
const writes = ref(0)

function allOf<T>(key: Key): Record<string, T | undefined> {
  void writes.value
  const json = unstored.get(key)
  const all = json ? JSON.parse(json) : readJson(key)
  return typeof all === 'object' && all ? all : {}
}

/** Returns the value stored for a form. Reactive. */
export const keptFor = <T>(key: Key, form: string) => allOf<T>(key)[form]

/** Stores a value for a form, or removes it if none is given. Never throws. */
export function keepFor(key: Key, form: string, value?: unknown) {
  const json = JSON.stringify({ ...allOf(key), [form]: value })
  try {
    store(key, json)
    unstored.delete(key)
  } catch {
    unstored.set(key, json)
  }
  writes.value += 1
}

/**
 * Returns a form's reactive fields: its stored draft if there is one (`resumed`), otherwise `blank`. They are saved
 * from the first change (`begun`) until `drop` is called. `name` identifies the form. Where some fields fill
 * themselves, `entered` selects those whose change counts as the first.
 */
export function useDraft<T extends object>(
  key: Key,
  name: string,
  blank: T,
  entered: (draft: T) => unknown = (draft) => draft,
) {
  const form = formKey(name)
  const kept = keptFor<T>(key, form)
  const resumed = Boolean(kept)
  const draft = reactive({ ...blank, ...kept }) as T

  const begun = ref(resumed)
  watch(
    () => JSON.stringify(entered(draft)),
    () => (begun.value = true),
  )
  const stopSaving = watch([begun, draft], () => begun.value && keepFor(key, form, draft))

  const visit = useVisit()
  watch(
    () => visit.shown && begun.value && unstored.size > 0,
    (atRisk) => atRisk && tellUser('手机存储空间不足，所填内容在应用关闭后将丢失，请尽快上报'),
    { immediate: true },
  )

  function drop() {
    stopSaving()
    keepFor(key, form)
  }

  return { draft, resumed, begun, drop }
}
