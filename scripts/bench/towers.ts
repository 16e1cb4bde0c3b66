import { createMap, pin, type Layer } from '@/map'

/** 1,000 labelled towers on a map that moves: what a screen does each time its user has dragged the map. */
const { paint } = (window as unknown as { bench: { paint(): Promise<void> } }).bench
const icon = pin('#1560cf')
// No top-level await: the map's own files import this one.
void createMap(document.body, { zoom: 14, center: [111, 31] }).then((map) => {
  let layer: Layer | undefined

  /** Milliseconds from the end of a move until the towers of the new section are painted in place of the old ones */
  async function move(step: number, labelled: boolean) {
    await new Promise<void>((moved) => {
      const stop = map.onMoved(() => {
        stop()
        moved()
      })
      map.setView([111 + step * 0.02, 31])
    })
    const { west, east, south, north } = map.getBounds()
    const towers = Array.from({ length: 1000 }, (_, i) => ({
      at: [west + (east - west) * ((i * 0.618) % 1), south + ((north - south) * i) / 1000] as [
        number,
        number,
      ],
      number: `#${String(i + 1).padStart(3, '0')}`,
    }))
    const start = performance.now()
    layer?.remove()
    layer = map.addMarkers(towers, {
      at: ({ at }) => at,
      label: labelled ? ({ number }) => number : undefined,
      icon,
      onTap() {},
    })
    await paint()
    // By the next frame the canvas has reached the screen.
    await paint()
    return performance.now() - start
  }

  Object.assign(window, { move })
})
