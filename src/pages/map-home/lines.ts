/**
 * The lines of the map home: the layer that the map server draws, the towers near the ground, and the one line that is
 * picked on the map, found by name or named by a screen. Its card opens over the map.
 */
import { reactive, ref, shallowRef } from 'vue'
import { GLOBAL } from '@/api/global_variable'
import { toast } from '@/app/services/feedback'
import { msg, type LineRecord } from '@/app/services/map-requests'
import { open } from '@/app/services/navigation'
import { router } from '@/app/services/router'
import { currentUser, type UserInfo } from '@/app/services/user'
import {
  parts,
  pin,
  type Bounds,
  type Layer,
  type LineStyle,
  type Path,
  type Position,
  type WebMap,
} from '@/map'
import IconTower from 'virtual:icons/mdi/transmission-tower?raw'
import { lineInfo, linePath, linesOfVoltage, linesWhere, towersWithin, type TowerRow } from './api'
import { cards } from './context'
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

const hiddenTowers = new Set(['25', '32'])
const switchedTowers = ['直流1100kV', '交流1000kV', '直流800kV', '直流500kV', '交流500kV', '交流220kV']

export const towerIcon = { ...pin('#55657a', IconTower, [17, 27]), offset: [-13, -30] as [number, number] }

/** How far a place is from a path, in degrees of latitude */
function gap([x, y]: Position, path: Path) {
  const narrowing = Math.cos((y * Math.PI) / 180)
  let least = Infinity
  for (const part of parts(path)) {
    const points = part.map(([lng, lat]) => [(lng - x) * narrowing, lat - y])
    for (const [index, [ax, ay]] of points.entries()) {
      const [bx, by] = points[index + 1] ?? [ax, ay]
      const [dx, dy] = [bx - ax, by - ay]
      const along = Math.min(1, Math.max(0, -(ax * dx + ay * dy) / (dx * dx + dy * dy) || 0))
      least = Math.min(least, Math.hypot(ax + along * dx, ay + along * dy))
    }
  }
  return least
}

/** The map server gives the lines around a tap in any order. One that comes without its path counts as the farthest. */
function nearest(lines: Awaited<ReturnType<typeof linesWhere>>, at: Position) {
  const gaps = lines.map(({ geometry }) => gap(at, (geometry?.coordinates ?? []) as Path))
  return lines.at(gaps.indexOf(Math.min(...gaps)))
}

export function useLines(map: WebMap, company: (user: UserInfo | null) => string) {
  const switches = reactive(voltageSwitches())
  const loaded = ref(false)
  /** Whether it ever was: from then on switches draw and towers come, whatever the data switch says. */
  const begun = ref(false)
  let filter = ''
  let layer: Layer | undefined

  // --- The layer -----------------------------------------------------------------------------------------------

  function draw() {
    layer?.remove()
    layer = map.addWms(`${GLOBAL.geoServerURL}/gorv/wms?`, {
      SRS: 'EPSG:3857',
      FORMAT: 'image/png',
      VERSION: '1.1.1',
      LAYERS: 'gorv:view_pms_dxd',
      STYLES: 'gorv:lineLayer_style',
      exceptions: 'application/vnd.ogc.se_inimage',
      CQL_FILTER: filter,
    })
  }

  /** After any voltage switch; nothing is drawn before the line data was first turned on. */
  function refilter() {
    filter = lineFilter(switches, currentUser())
    if (begun.value) draw()
  }

  /** The data switch. Turned off, only the layer goes: lines can still be picked, and what else is shown stays. */
  function turn(on: boolean) {
    loaded.value = on
    if (!on) {
      layer?.remove()
    } else {
      begun.value = true
      const user = currentUser()
      const view = companyView(company(user), user)
      for (const one of switches) {
        if (view.show.includes(one.key)) one.shown = true
        if (view.hide.includes(one.key)) one.shown = false
      }
      filter = view.filter
      draw()
      void loadSets()
    }
    for (const one of switches) if (withLineData.includes(one.key)) one.on = on
  }

  // --- Line data by voltage --------------------------------------------------------------------------------------

  const lineUrl: Record<string, Awaited<ReturnType<typeof linesOfVoltage>>> = {}
  async function loadSets() {
    const failures: unknown[] = []
    const load = async (set: string) => {
      lineUrl[set] = await linesOfVoltage(serverSet(set)).catch((reason) => {
        failures.push(reason)
        return []
      })
    }
    const announced = setTimeout(() => !failures.length && toast.success('加载成功'), 1500)
    for (const set of largeSets) await load(set)
    await Promise.all(smallSets.map(load))
    if (failures.length) clearTimeout(announced)
  }

  // --- Towers, from zoom 14 --------------------------------------------------------------------------------------

  let towerBox: Bounds | undefined
  let towerLayer: Layer | undefined
  const margin = 0.02

  async function moved() {
    if (!begun.value) return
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
    const found = await towersWithin(view).catch(() => null)
    if (towerBox !== box) return
    if (!found) return void (towerBox = undefined)
    showTowers(found)
  }

  function showTowers(towers: TowerRow[]) {
    const off = new Set(switches.filter(({ on }) => !on).map(({ voltage }) => voltage))
    towerLayer = map.addMarkers(
      towers.filter(
        ({ DYDJ, VOLTAGE }) =>
          !hiddenTowers.has(String(DYDJ)) && !(switchedTowers.includes(VOLTAGE) && off.has(VOLTAGE)),
      ),
      { at: ({ LON, LAT }) => [LON, LAT], icon: towerIcon, label: ({ GTBH }) => GTBH },
    )
    towerLayer.setVisible(map.getZoom() >= 14)
  }

  // --- The picked line -------------------------------------------------------------------------------------------

  const selected = shallowRef<LineRecord>()
  /** Lines once drawn can be picked again until the card is closed. */
  const drawn: Layer[] = []
  /** The picked line keeps its own colour on a bright ground. */
  let highlight: Layer[] = []

  const strokes = ({ VOLTAGE = '' }: LineRecord) =>
    GLOBAL.lineStyle[VOLTAGE] ?? {
      normal: { strokeColor: '#1b6fe8', strokeWeight: 3 },
      selected: { strokeColor: 'yellow', strokeWeight: 8 },
    }

  function select(record: LineRecord, path: Path) {
    dim()
    const stroke = strokes(record)
    highlight = [
      map.addLine(path, { ...stroke.selected, zIndex: 50 }),
      map.addLine(path, { ...stroke.normal, zIndex: 51 }),
    ]
    selected.value = record
    // An open card shows the line that was picked last.
    msg.value = record
    if (router.currentRoute.value.name !== 'LineDetail') void open('LineDetail', { record })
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

  let asked = 0
  /** For a line that is asked for: whether it is still wanted when the answer comes. */
  function ask() {
    const mine = ++asked
    return () => {
      const { name } = router.currentRoute.value
      return mine === asked && (name === 'Index' || cards.has(name))
    }
  }

  /** Answers whether the line is shown now. */
  async function showById(record: LineRecord, wanted: () => boolean) {
    const path = await linePath(record.OBJ_ID).catch(() => [])
    if (!path.length || !wanted()) return false
    show(record, path)
    return true
  }

  /** A tap on the province picks the line under the finger. */
  async function pick(at: Position) {
    const wanted = ask()
    const around = (reach?: number) => linesWhere(filterAt(filter, at, reach)).catch(() => [])
    // Seen from far away a hundredth of a degree is thinner than a finger: then the finger counts.
    const finger = (14 * 360) / (256 * 2 ** map.getZoom())
    let found = nearest(await around(), at)
    if (!found && finger > 0.01) found = nearest(await around(finger), at)
    if (!found || !wanted()) return
    const record = found.properties
    void lineInfo(record.OBJ_ID).then(
      (info) => {
        if (!info) return
        const { GTSL, TYRQ, UNIT, XLZCD } = info
        Object.assign(record, { GTSL, TYRQ, UNIT, XLZCD })
        if (selected.value === record) msg.value = { ...record }
      },
      () => {},
    )
    await showById(record, wanted)
  }

  /** A line that the search found. Answers whether it is shown now. */
  async function locate(id: string) {
    const wanted = ask()
    const record = await lineInfo(id).catch(() => null)
    if (!record || !(await showById(record, wanted))) return false
    goTo(record)
    return true
  }

  /** A line that a screen names by its id and voltage */
  function locateInSet(id: string, voltage: string) {
    const found = lineUrl[setOf[voltage]]?.find(({ properties }) => properties.OBJ_ID === id)
    if (!found?.geometry) return
    show(found.properties, found.geometry.coordinates as Path)
    goTo(found.properties)
  }

  /** Brings a line into view that was not picked where it lies, above its card. */
  function goTo({ geometry }: LineRecord) {
    if (geometry) map.fit(parts(geometry).flat(), 13, 350)
  }

  /** The picked line looks like any other again; its card can still ask for what lies along it. */
  function dim() {
    for (const line of highlight.splice(0)) line.remove()
  }

  /** Forgets the picked line and takes every line drawn for it off the map. */
  function clear() {
    asked++
    dim()
    selected.value = undefined
    for (const line of drawn.splice(0)) line.remove()
  }

  map.onMoved(moved)

  return {
    switches,
    loaded,
    begun,
    turn,
    refilter,
    pick,
    locate,
    locateInSet,
    selected,
    dim,
    clear,
  }
}
