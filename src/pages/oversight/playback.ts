/** A run along a track: how far it has come, where that is, and what starts, holds and moves it. */
import { computed, onScopeDispose, reactive, ref } from 'vue'
import { distance, type Position } from '@/map'

/** `speed` is in kilometres an hour. */
export function usePlayback(track: readonly Position[], speed: () => number) {
  let length = 0
  /** Metres from the start to each point */
  const marks = track.map((point, index) => (length += index ? distance(track[index - 1], point) : 0))
  const covered = ref(0)
  const state = ref<'still' | 'running' | 'paused'>('still')

  const at = computed((): Position => {
    const next = marks.findIndex((mark) => mark > covered.value)
    if (next < 1) return track[track.length - 1]
    const [[x, y], [nextX, nextY]] = [track[next - 1], track[next]]
    const share = (covered.value - marks[next - 1]) / (marks[next] - marks[next - 1])
    return [x + (nextX - x) * share, y + (nextY - y) * share]
  })

  let frame = 0
  onScopeDispose(() => cancelAnimationFrame(frame))

  function become(next: typeof state.value) {
    cancelAnimationFrame(frame)
    state.value = next
    if (next !== 'running') return
    const since = performance.now()
    frame = requestAnimationFrame(() => {
      const metres = ((performance.now() - since) * speed()) / 3600
      covered.value = Math.min(length, covered.value + metres)
      become(covered.value < length ? 'running' : 'still')
    })
  }

  function fromStart(next: typeof state.value) {
    covered.value = 0
    become(next)
  }

  return reactive({
    at,
    /** Of the whole way. Set, it jumps there: a run goes on from there, otherwise it waits there as in a pause. */
    percent: computed({
      get: () => (length ? (100 * covered.value) / length : 0),
      set(percent) {
        covered.value = (length * percent) / 100
        if (state.value === 'still') become('paused')
      },
    }),
    start: () => fromStart('running'),
    stop: () => fromStart('still'),
    pause: () => state.value === 'running' && become('paused'),
    resume: () => state.value === 'paused' && become('running'),
  })
}
