import { patrollerPins } from '@/components/position/grid-on-map'
import { createMap, type LngLat } from '@/map'

/** 2,000 people, clustered as on the position board, on a map that is panned. */
const { paint } = (window as unknown as { bench: { paint(): Promise<void> } }).bench
// No top-level await: the map's own files import this one.
void createMap(document.body, { zoom: 9, center: [111, 31], theme: 'macaron' }).then((map) => {
  const icons = patrollerPins([30, 30])

  /** Crowded around the middle and thin far from it, so that clusters of each size stand beside single people */
  const people = Array.from({ length: 2000 }, (_, i) => {
    const [reach, angle] = [1.5 * (i / 2000) ** 2, i * 2.4]
    return { at: [111 + reach * Math.cos(angle), 31 + reach * Math.sin(angle)] as LngLat, kind: 3 + (i % 3) }
  })
  const layer = map.addMarkers(people, {
    at: ({ at }) => at,
    icon: ({ kind }) => icons[kind],
    title: () => '人员位置',
    cluster: 8,
    onTap() {},
  })

  /** Milliseconds that a frame takes on average while the map glides from side to side, each time further than its drawing reaches */
  async function pan(zoom: number, withPeople: boolean) {
    layer.setVisible(withPeople)
    const glide = async (to: LngLat) => {
      let [frames, arrived] = [0, false]
      const stop = map.onMoved(() => (arrived = true))
      map.setView(to, zoom)
      for (; !arrived; frames++) await paint()
      stop()
      await paint()
      return frames + 1
    }
    const side = (120 * 360) / (256 * 2 ** zoom)
    await glide([111, 31])
    const start = performance.now()
    let frames = 0
    for (const direction of [1, -1, 1, -1]) frames += await glide([111 + direction * side, 31])
    return (performance.now() - start) / frames
  }

  Object.assign(window, { pan })
})
