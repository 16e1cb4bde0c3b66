/** Plays a track back: the distance covered, the position there, and the controls to start, pause and seek. */
import { computed, onScopeDispose, reactive, ref } from 'vue'
import { distance, type LngLat } from '@/map'

/** `speed` is in kilometres an hour. */
export function usePlayback(track: readonly LngLat[], speed: () => number) {
  let length = 0
  /** Metres from the start to each point */
  const offsets = track.map((point, index) => (length += index ? distance(track[index - 1], point) : 0))
  const covered = ref(0)
  const state = ref<'stopped' | 'running' | 'paused'>('stopped')

  const at = computed((): LngLat => {
    const next = offsets.findIndex((offset) => offset > covered.value)
    if (next < 1) return track[track.length - 1]
    const [[x, y], [nextX, nextY]] = [track[next - 1], track[next]]
    const fraction = (covered.value - offsets[next - 1]) / (offsets[next] - offsets[next - 1])
    return [x + (nextX - x) * fraction, y + (nextY - y) * fraction]
  })

  let frame = 0
  onScopeDispose(() => cancelAnimationFrame(frame))

  function setState(next: typeof state.value) {
    cancelAnimationFrame(frame)
    state.value = next
    if (next !== 'running') return
    const since = performance.now()
    frame = requestAnimationFrame(() => {
      const metres = ((performance.now() - since) * speed()) / 3600
      covered.value = Math.min(length, covered.value + metres)
      setState(covered.value < length ? 'running' : 'stopped')
    })
  }

  function fromStart(next: typeof state.value) {
    covered.value = 0
    setState(next)
  }

  return reactive({
    at,
    /**
     * The progress along the track. Setting it seeks: a running playback continues from there, any other is paused
     * there.
     */
    percent: computed({
      get: () => (length ? (100 * covered.value) / length : 0),
      set(percent) {
        covered.value = (length * percent) / 100
        if (state.value === 'stopped') setState('paused')
      },
    }),
    start: () => fromStart('running'),
    stop: () => fromStart('stopped'),
    pause: () => state.value === 'running' && setState('paused'),
    resume: () => state.value === 'paused' && setState('running'),
  })
}
