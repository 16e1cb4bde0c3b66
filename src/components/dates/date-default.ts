/** Defaults that depend on the date, such as today: they move on with it until their user chooses something else. */
import { shallowRef } from 'vue'
import { onSeenAgain } from '@/app/services/visit'

export const isSame = (a: unknown, b: unknown) => JSON.stringify(a) === JSON.stringify(b)

/** Calls back with the former and the present default when the screen is seen again on another date. */
export function onOtherDate<T>(makeDefault: () => T, callback: (former: T, present: T) => void) {
  let former = makeDefault()
  onSeenAgain(() => {
    const present = makeDefault()
    if (isSame(former, present)) return
    callback(former, present)
    former = present
  })
}

/**
 * Returns a ref that starts with the default of the present date:
 *
 *     const days = useDateDefault(() => period('day'))
 */
export function useDateDefault<T>(makeDefault: () => T) {
  const value = shallowRef(makeDefault())
  onOtherDate(makeDefault, (former, present) => {
    if (isSame(value.value, former)) value.value = present
  })
  return value
}
