import { computed, onScopeDispose, ref } from 'vue'
import { useVisit } from '@/app/services/visit'

/** Whether somebody can see the screen: it is the one shown, the phone is not locked, the application is in front. */
export function useInSight() {
  const visit = useVisit()
  const inFront = ref(!document.hidden)

  const events = ['visibilitychange', 'pagehide', 'pageshow']
  const note = ({ type }: Event) => (inFront.value = type !== 'pagehide' && !document.hidden)
  for (const name of events) window.addEventListener(name, note, true)
  onScopeDispose(() => events.forEach((name) => window.removeEventListener(name, note, true)))

  return computed(() => visit.shown && inFront.value)
}
