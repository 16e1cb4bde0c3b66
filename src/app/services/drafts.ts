/**
 * What a user has entered into a form and not yet sent. It is kept on the phone, by user and form, so that it outlives
 * the application: Android may end the web view whenever the camera is open. Only its own form removes a draft.
 */
import { reactive, ref, shallowReactive, watch } from 'vue'
import { tellUser } from './feedback'
import { readJson, store } from './local-storage'
import { currentUser } from './user'
import { useVisit } from './visit'

/** Each of these keys holds one value for each form. */
type Key = 'patrolDrafts' | 'detectionDrafts' | 'defectIds' | 'hiddenIds'

/** The signed-in user's form of this name */
export const formKey = (name: string) => `${currentUser()?.userId} ${name}`

/** The JSON that the phone had no room for. It stands in for the stored one until a later write succeeds. */
const unstored = shallowReactive(new Map<Key, string>())
const writes = ref(0)

function allOf<T>(key: Key): Record<string, T | undefined> {
  void writes.value
  const json = unstored.get(key)
  const all = json ? JSON.parse(json) : readJson(key)
  return typeof all === 'object' && all ? all : {}
}

/** What is kept for a form. Reactive. */
export const keptFor = <T>(key: Key, form: string) => allOf<T>(key)[form]

/** Keeps a value for a form; without one, removes what was kept. Never throws. */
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
 * A form's fields: its draft where there is one (`resumed`), otherwise `blank`. They are kept from the moment that the
 * form is `begun`, until `drop` is called. `name` tells the form from every other. `entered` picks the fields whose
 * change begins it, where others fill themselves.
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
  const stopKeeping = watch([begun, draft], () => begun.value && keepFor(key, form, draft))

  const visit = useVisit()
  watch(
    () => visit.shown && begun.value && unstored.size > 0,
    (atRisk) => atRisk && tellUser('手机存储空间不足，所填内容在应用关闭后将丢失，请尽快上报'),
    { immediate: true },
  )

  function drop() {
    stopKeeping()
    keepFor(key, form)
  }

  return { draft, resumed, begun, drop }
}
