import { DomUtil, type LeafletMouseEvent, type Map, type ZoomAnimEvent } from 'leaflet'
import type { LngLat } from '../types'
import { density, type View } from './projection'

/**
 * The one canvas on which areas, lines, heat and markers are drawn. A DOM element per marker would cost a phone
 * seconds; this draws a province's towers in one go.
 *
 * While the map is dragged, the canvas moves along and is redrawn when its margin is used up. While the map is zoomed,
 * every frame is drawn, so that strokes and markers keep their size. If drawing takes too long for that, the existing
 * picture is moved and stretched until the movement has ended.
 */
export interface Drawing {
  /** Higher drawings lie over lower ones, and a tap is offered to them first. */
  level: number
  /** Draws all of it that reaches into the view. */
  draw(context: CanvasRenderingContext2D, view: View): void
  /** Hit test for a tap at x, y. */
  touch?(x: number, y: number, view: View): Touched | undefined
}

export interface Touched {
  /** The tap's distance from it, in pixels. */
  miss: number
  title?: string
  tap?: (at: LngLat) => void
  /** An area: a tap on it is delayed, in case it becomes a double tap, which zooms. */
  ground?: boolean
}

const margin = 100
const doubleTapMs = 220
/** The time that drawing may take during a movement. */
const frameBudgetMs = 6
/** A movement that pauses this long gets a fresh drawing. */
const pauseMs = 150

/** The surface behind each canvas, for tests that inspect it. */
export const surfaces = new WeakMap<Element, Surface>()

export class Surface {
  private readonly drawings: Drawing[] = []
  private readonly canvas = document.createElement('canvas')
  private readonly context = this.canvas.getContext('2d')!
  /** An element that takes part in the map's zoom transition, to measure its progress. */
  private readonly probe = document.createElement('div')
  private painted: View = { scale: 0, left: 0, top: 0, width: 0, height: 0 }
  private lastPaintMs = 0
  private zooming?: { from: View; to: View }
  private frame = 0
  private tapTimer = 0
  private pauseTimer = 0

  private readonly handlers = {
    move: () => this.leavesMargin() && this.follow(this.view()),
    moveend: () => this.settle(),
    zoom: (event: object) => 'pinch' in event && this.follow(this.view()),
    zoomanim: (event: ZoomAnimEvent) => this.beginZoom(event),
    zoomend: () => this.endZoom(),
    click: (event: LeafletMouseEvent) => this.tap(event),
    dblclick: () => clearTimeout(this.tapTimer),
    mousemove: (event: LeafletMouseEvent) => this.hover(event),
  }

  constructor(private readonly map: Map) {
    this.probe.className = 'leaflet-zoom-animated map-own__probe'
    this.canvas.style.transformOrigin = '0 0'
    map.getPane('markerPane')!.append(this.canvas, this.probe)
    map.on(this.handlers)
    surfaces.set(this.canvas, this)
  }

  add(drawing: Drawing) {
    if (this.drawings.includes(drawing)) return
    const above = this.drawings.findIndex(({ level }) => level > drawing.level)
    this.drawings.splice(above < 0 ? this.drawings.length : above, 0, drawing)
    this.refresh()
  }

  delete(drawing: Drawing) {
    const place = this.drawings.indexOf(drawing)
    if (place < 0) return
    this.drawings.splice(place, 1)
    this.refresh()
  }

  /** Draws everything again with the next frame. */
  readonly refresh = () => {
    this.frame ||= requestAnimationFrame(() => {
      this.frame = 0
      if (!this.zooming) return this.paint(this.view())
      this.follow(this.inZoom(this.zooming))
      this.refresh()
    })
  }

  destroy() {
    this.map.off(this.handlers)
    cancelAnimationFrame(this.frame)
    // Makes `refresh` believe that a frame is pending, so that it requests no more.
    this.frame = Infinity
    clearTimeout(this.tapTimer)
    clearTimeout(this.pauseTimer)
    this.drawings.length = 0
    // Frees the bitmap at once, not only when the element is collected.
    this.canvas.width = this.canvas.height = 0
  }

  /** What the canvas has to show now: the map and a margin around it. */
  private view(): View {
    const size = this.map.getSize()
    const { x, y } = this.map.getPixelBounds().min!
    return {
      scale: 256 * 2 ** this.map.getZoom(),
      left: x - margin,
      top: y - margin,
      width: size.x + 2 * margin,
      height: size.y + 2 * margin,
    }
  }

  /** After a movement. Where the margin still covers the map, a drawing that takes long can wait a moment. */
  private settle() {
    const now = this.view()
    const same = (...keys: (keyof View)[]) => keys.every((key) => now[key] === this.painted[key])
    if (same('scale', 'width', 'height', 'left', 'top')) return
    if (same('scale', 'width', 'height') && !this.leavesMargin()) this.follow(now)
    else this.paint(now)
  }

  private leavesMargin() {
    const { left, top } = this.view()
    return Math.abs(left - this.painted.left) > margin || Math.abs(top - this.painted.top) > margin
  }

  /** The events don't tell: a zoom that has nowhere to go ends before it is announced. */
  zoomRuns() {
    return this.map.getPane('mapPane')?.classList.contains('leaflet-zoom-anim')
  }

  private beginZoom({ center, zoom }: ZoomAnimEvent) {
    if (!this.zoomRuns()) return
    const from = this.view()
    const { x, y } = this.map.project(center, zoom)
    const to = { ...from, scale: 256 * 2 ** zoom, left: x - from.width / 2, top: y - from.height / 2 }
    this.zooming = { from, to }
    this.probe.style.transform = 'translate3d(100px, 0, 0)'
    this.refresh()
  }

  private endZoom() {
    this.zooming = undefined
    this.probe.style.transform = ''
  }

  private inZoom({ from, to }: { from: View; to: View }): View {
    const done = new DOMMatrix(getComputedStyle(this.probe).transform).m41 / 100
    const now = (key: 'scale' | 'left' | 'top') => from[key] + (to[key] - from[key]) * done
    return { ...to, scale: now('scale'), left: now('left'), top: now('top') }
  }

  /** Keeps up with a movement that goes on. */
  private follow(view: View) {
    if (this.lastPaintMs <= frameBudgetMs) return this.paint(view)
    clearTimeout(this.pauseTimer)
    this.pauseTimer = window.setTimeout(this.refresh, pauseMs)
    const { scale, left, top } = this.painted
    const stretch = view.scale / scale
    const corner = this.map.containerPointToLayerPoint([-margin, -margin])
    DomUtil.setTransform(
      this.canvas,
      corner.add([left * stretch - view.left, top * stretch - view.top]),
      stretch,
    )
  }

  private paint(view: View) {
    const { canvas, context } = this
    const start = performance.now()
    clearTimeout(this.pauseTimer)
    const [width, height] = [Math.round(view.width * density()), Math.round(view.height * density())]
    if (canvas.width !== width || canvas.height !== height) {
      Object.assign(canvas, { width, height })
      Object.assign(canvas.style, { width: `${view.width}px`, height: `${view.height}px` })
    }
    DomUtil.setTransform(canvas, this.map.containerPointToLayerPoint([-margin, -margin]), 1)
    context.setTransform(density(), 0, 0, density(), 0, 0)
    context.clearRect(0, 0, view.width, view.height)
    for (const drawing of this.drawings) {
      context.save()
      drawing.draw(context, view)
      context.restore()
    }
    this.painted = view
    this.lastPaintMs = performance.now() - start
  }

  /** Returns the hit nearest to the pointer, on the uppermost level that has one. */
  private hitTest({ containerPoint: { x, y } }: LeafletMouseEvent, accepts: (touched: Touched) => unknown) {
    const view = this.view()
    let found: (Touched & { level: number }) | undefined
    for (const { level, touch } of [...this.drawings].reverse()) {
      if (found && found.level > level) break
      const touched = touch?.(x + margin, y + margin, view)
      if (touched && accepts(touched) && !(found && found.miss <= touched.miss)) found = { ...touched, level }
    }
    return found
  }

  private tap(event: LeafletMouseEvent) {
    // The second tap of a double tap: by now something else may lie under it.
    if (event.originalEvent.detail > 1) return
    clearTimeout(this.tapTimer)
    this.map.doubleClickZoom.enable()
    const touched = this.hitTest(event, ({ tap }) => tap)
    if (!touched) return
    const run = () => touched.tap!([event.latlng.lng, event.latlng.lat])
    if (touched.ground) {
      this.tapTimer = window.setTimeout(run, doubleTapMs)
    } else {
      // A second tap must not zoom away from what this one opens.
      this.map.doubleClickZoom.disable()
      run()
    }
  }

  private hover(event: LeafletMouseEvent) {
    const touched = this.hitTest(event, ({ title, tap, ground }) => title || (tap && !ground))
    const container = this.map.getContainer()
    container.title = touched?.title ?? ''
    container.style.cursor = touched?.tap ? 'pointer' : ''
  }
}
