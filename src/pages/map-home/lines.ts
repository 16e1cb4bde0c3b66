/**
 * The lines of the map home: the layer that the map server draws, the towers near the ground, and the one line that is
 * picked on the map, found by name or named by a screen. Its card opens over the map.
 */
import { reactive, ref, shallowRef } from 'vue'
import { GLOBAL } from '@/api/global_variable'
import { toast } from '@/app/services/feedback'
import { Refusal } from '@/app/services/http'
import { msg, type LineRecord } from '@/app/services/map-requests'
import { backTo, open } from '@/app/services/navigation'
import { currentUser, type UserInfo } from '@/app/services/user'
import { addLineTiles, showsTower, towerPin } from '@/components/position/grid-on-map'
import {
  parts,
  type Bounds,
  type Icon,
  type Layer,
  type LineStyle,
  type Path,
  type LngLat,
  type WebMap,
} from '@/map'
import { lineInfo, linePath, linesOfVoltage, linesWhere, towersWithin, type TowerRow } from './api'
import { mapInView, sayFailure, shownScreen } from './context'
import { companyView, filterAt, lineFilter, voltageSwitches, withLineData } from './line-filter'

export type Lines = ReturnType<typeof useLines>

/** Voltage names as screens write them, and the set in which the map server keeps their lines */
const setOf: Record<string, string> = {
  '±1100kV': 'dc1100',
  '±800kV': 'dc800',
  '1000kV': 'ac1000',
  '±500kV': 'dc500',
  '500kV': 'ac500',
  '220kV': 'ac220',
  '110kV': 'ac110',
  '35kV': 'ac35',
  '±35kV': 'dc35',
}
/** The six large sets come one after another, the three of low voltage together at the end. */
const largeSets = ['ac220', 'ac500', 'dc500', 'dc800', 'dc1100', 'ac1000']
const smallSets = ['ac110', 'ac35', 'dc35']
/** "ac220" is the map server's "220ac". */
const serverSet = (set: string) => set.slice(2) + set.slice(0, 2)

const notOnMap = '地图上没有该线路的位置'

export const towerIcon = towerPin([17, 27])

/** A dot under the finger, with a ring that spreads from it again and again */
const rippleIcon: Icon = {
  picture:
    '<svg xmlns="http://www.w3.org/2000/svg" width="72" height="72" fill="none" stroke="#1560cf" stroke-width="4">' +
    '<circle cx="36" cy="36" r="6" fill="#1560cf" stroke="#fff" stroke-width="2"/><circle cx="36" cy="36" r="20">' +
    '<animate attributeName="r" values="8;34" dur="1s" repeatCount="indefinite"/>' +
    '<animate attributeName="opacity" values="1;0" dur="1s" repeatCount="indefinite"/></circle></svg>',
  size: [72, 72],
  offset: [-36, -36],
}

/** The distance from a position to a path, in degrees of latitude */
function distanceToPath([x, y]: LngLat, path: Path) {
  const lngScale = Math.cos((y * Math.PI) / 180)
  let shortest = Infinity
  for (const part of parts(path)) {
    const points = part.map(([lng, lat]) => [(lng - x) * lngScale, lat - y])
    for (const [index, [ax, ay]] of points.entries()) {
      const [bx, by] = points[index + 1] ?? [ax, ay]
      const [dx, dy] = [bx - ax, by - ay]
      const along = Math.min(1, Math.max(0, -(ax * dx + ay * dy) / (dx * dx + dy * dy) || 0))
      shortest = Math.min(shortest, Math.hypot(ax + along * dx, ay + along * dy))
    }
  }
  return shortest
}

/** The map server gives the lines around a tap in any order. One that comes without its path counts as the farthest. */
function nearest(lines: Awaited<ReturnType<typeof linesWhere>>, at: LngLat) {
  const distances = lines.map(({ geometry }) => distanceToPath(at, (geometry?.coordinates ?? []) as Path))
  return lines.at(distances.indexOf(Math.min(...distances)))
}

export function useLines(map: WebMap, company: (user: UserInfo | null) => string) {
  const switches = reactive(voltageSwitches())
  const enabled = ref(false)
  /** Once true, the voltage switches redraw and towers load, even while the line data switch is off. */
  const everEnabled = ref(false)
  let filter = ''
  let layer: Layer | undefined

  // --- The layer -----------------------------------------------------------------------------------------------

  function draw() {
    layer?.remove()
    layer = addLineTiles(map, filter)
  }

  /** After any voltage switch; nothing is drawn before the line data was first turned on. */
  function refilter() {
    filter = lineFilter(switches, currentUser())
    if (everEnabled.value) draw()
  }

  /**
   * The line data switch. Turning it off removes only the tile layer: lines can still be picked, and all else stays.
   */
  function setEnabled(on: boolean) {
    enabled.value = on
    if (!on) {
      layer?.remove()
    } else {
      everEnabled.value = true
      const user = currentUser()
      const view = companyView(company(user), user)
      for (const voltageSwitch of switches) {
        if (view.show.includes(voltageSwitch.key)) voltageSwitch.shown = true
        if (view.hide.includes(voltageSwitch.key)) voltageSwitch.shown = false
      }
      filter = view.filter
      draw()
      void loadSets()
    }
    for (const voltageSwitch of switches) if (withLineData.includes(voltageSwitch.key)) voltageSwitch.on = on
  }

  // --- Line data by voltage --------------------------------------------------------------------------------------

  const lineUrl: Record<string, Awaited<ReturnType<typeof linesOfVoltage>>> = {}
  async function loadSets() {
    let failed = false
    const load = (set: string) =>
      linesOfVoltage(serverSet(set)).then(
        (found) => (lineUrl[set] = found),
        () => (failed = true),
      )
    for (const set of largeSets) await load(set)
    await Promise.all(smallSets.map(load))
    // A line that is missing in its set is asked for by itself.
    if (!failed && mapInView()) toast.success('加载成功')
  }

  // --- Towers, from zoom 14 --------------------------------------------------------------------------------------

  let towerBox: Bounds | undefined
  let towerLayer: Layer | undefined
  const margin = 0.02

  async function loadTowersInView() {
    if (!everEnabled.value) return
    const view = map.getBounds()
    const near = map.getZoom() >= 14
    towerLayer?.setVisible(near)
    const inside =
      towerBox &&
      view.west >= towerBox.west &&
      view.east <= towerBox.east &&
      view.south >= towerBox.south &&
      view.north <= towerBox.north
    if (!near || inside) return

    const box = {
      west: view.west - margin,
      east: view.east + margin,
      south: view.south - margin,
      north: view.north + margin,
    }
    towerBox = box
    towerLayer?.remove()
    towerLayer = undefined
    try {
      const found = await towersWithin(view)
      if (towerBox === box) showTowers(found)
    } catch (reason) {
      if (towerBox !== box) return
      // The next move retries.
      towerBox = undefined
      sayFailure(reason)
    }
  }

  function showTowers(towers: TowerRow[]) {
    const on = switches.filter((voltageSwitch) => voltageSwitch.on).map(({ voltage }) => voltage)
    towerLayer = map.addMarkers(
      towers.filter((tower) => showsTower(tower, on)),
      { at: ({ LON, LAT }) => [LON, LAT], icon: towerIcon, label: ({ GTBH }) => GTBH },
    )
    towerLayer.setVisible(map.getZoom() >= 14)
  }

  // --- The picked line -------------------------------------------------------------------------------------------

  const selected = shallowRef<LineRecord>()
  /** Lines once drawn can be picked again until the card is closed. */
  const drawn: Layer[] = []
  /** The picked line keeps its own colour on top of a bright halo. */
  let highlight: Layer[] = []

  const strokes = ({ VOLTAGE = '' }: LineRecord) =>
    GLOBAL.lineStyle[VOLTAGE] ?? {
      normal: { strokeColor: '#1560cf', strokeWeight: 3 },
      selected: { strokeColor: 'yellow', strokeWeight: 8 },
    }

  function select(record: LineRecord, path: Path) {
    cancelLookup()
    removeHighlight()
    const stroke = strokes(record)
    highlight = [
      map.addLine(path, { ...stroke.selected, zIndex: 50 }),
      map.addLine(path, { ...stroke.normal, zIndex: 51 }),
    ]
    selected.value = record
    // An open card shows the line that was picked last.
    msg.value = { ...record }
    if (shownScreen() === 'ydxjPerson') backTo('LineDetail', { record })
    else if (shownScreen() !== 'LineDetail') void open('LineDetail', { record })
  }

  /** Draws a line, of one part or several, and selects it. */
  function show(record: LineRecord, path: Path) {
    record.geometry = path
    const style: LineStyle = {
      ...strokes(record).normal,
      strokeWeight: 1.5,
      strokeStyle: record.XLMC?.includes('在建') ? 'dashed' : 'solid',
    }
    drawn.push(map.addLine(path, style, () => select(record, path)))
    select(record, path)
  }

  let latestLookup = 0
  /** Stands where the user has tapped until the lookup ends. */
  let ripple: Layer | undefined
  /** Discards the result of the lookup in progress. */
  function cancelLookup() {
    latestLookup++
    ripple?.remove()
    ripple = undefined
  }

  /** Draws the line that `find` returns, unless the user has moved on by then. Returns its record if it was drawn. */
  async function lookUp(find: () => Promise<LineRecord | undefined>) {
    cancelLookup()
    const lookupId = latestLookup
    const wanted = () => lookupId === latestLookup && mapInView()
    try {
      const record = await find()
      if (!record || !wanted()) return
      const path = await linePath(record.OBJ_ID)
      if (!path.length) throw new Refusal(notOnMap)
      if (!wanted()) return
      show(record, path)
      return record
    } catch (reason) {
      if (wanted()) sayFailure(reason)
    } finally {
      if (lookupId === latestLookup) cancelLookup()
    }
  }

  /** Adds the fields that the line's card shows and the map server lacks. */
  async function loadDetails(record: LineRecord) {
    const info = await lineInfo(record.OBJ_ID)
    if (!info) return
    const { GTSL, TYRQ, UNIT, XLZCD } = info
    Object.assign(record, { GTSL, TYRQ, UNIT, XLZCD })
    // A new object would count as another pick, and bring the card to the front.
    if (selected.value === record) Object.assign(msg.value!, record)
  }

  /** A tap on the province picks the line under the finger, of those that the filter lets through. */
  const pick = (at: LngLat) =>
    lookUp(async () => {
      if (!filter) return
      ripple = map.addRunner(at, rippleIcon)
      const around = async (reach?: number) => nearest(await linesWhere(filterAt(filter, at, reach)), at)
      // Zoomed out, a hundredth of a degree is thinner than a finger: then retry with a finger's width.
      const finger = (14 * 360) / (256 * 2 ** map.getZoom())
      const found = (await around()) ?? (finger > 0.01 ? await around(finger) : undefined)
      if (found) loadDetails(found.properties).catch(sayFailure)
      return found?.properties
    })

  /** Shows a line that the search found. Returns whether it was drawn. */
  async function locate(id: string) {
    const record = await lookUp(async () => (await lineInfo(id)) ?? Promise.reject(new Refusal(notOnMap)))
    if (record) goTo(record)
    return Boolean(record)
  }

  /** Shows a line by its id and voltage. One that is in no loaded set is requested by itself. */
  function locateInSet(id: string, voltage: string) {
    const found = lineUrl[setOf[voltage]]?.find(({ properties }) => String(properties.OBJ_ID) === String(id))
    if (!found?.geometry) return void locate(id)
    show(found.properties, found.geometry.coordinates as Path)
    goTo(found.properties)
    loadDetails(found.properties).catch(sayFailure)
  }

  /** Brings a line into view that was not picked where it lies. */
  function goTo({ geometry }: LineRecord) {
    if (geometry) map.fit(parts(geometry).flat(), 13)
  }

  /** The picked line looks like any other again; its card can still ask for what lies along it. */
  function removeHighlight() {
    for (const line of highlight.splice(0)) line.remove()
  }

  /** Forgets the picked line and takes every line drawn for it off the map. */
  function clear() {
    cancelLookup()
    removeHighlight()
    selected.value = undefined
    for (const line of drawn.splice(0)) line.remove()
  }

  map.onMoved(loadTowersInView)

  return {
    switches,
    enabled,
    everEnabled,
    setEnabled,
    refilter,
    pick,
    locate,
    cancelLookup,
    locateInSet,
    selected,
    removeHighlight,
    clear,
  }
}
