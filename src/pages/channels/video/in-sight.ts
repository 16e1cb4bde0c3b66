import { computed, onScopeDispose, ref } from 'vue'
import { useVisit } from '@/app/services/visit'

/** Whether the screen is visible: it is the one shown, the phone is unlocked, the application is in the foreground. */
export function useInSight() {
  const visit = useVisit()
  const inFront = ref(!document.hidden)

  const events = ['visibilitychange', 'pagehide', 'pageshow']
  const update = ({ type }: Event) => (inFront.value = type !== 'pagehide' && !document.hidden)
  for (const name of events) window.addEventListener(name, update, true)
  onScopeDispose(() => events.forEach((name) => window.removeEventListener(name, update, true)))

  return computed(() => visit.shown && inFront.value)
}
