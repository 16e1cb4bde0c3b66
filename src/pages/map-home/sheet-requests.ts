/**
 * Handles what screens over the map ask it to draw or find: devices, a tower, a laser cannon, people, a driving route.
 */
import { reactive } from 'vue'
import { toast } from '@/app/services/feedback'
import { Refusal } from '@/app/services/http'
import type { LaserCannon, MapRequest, PatrollerPlace } from '@/app/services/map-requests'
import { open, replaceWith } from '@/app/services/navigation'
import { pictureUrl } from '@/app/services/pictures'
import { patrollerPins } from '@/components/position/grid-on-map'
import { viewPictures } from '@/components/pictures/picture-viewer'
import { lngLat, pin, type Icon, type Layer, type LngLat, type WebMap } from '@/map'
import IconCamera from 'virtual:icons/ph/camera-fill?raw'
import IconSnow from 'virtual:icons/ph/snowflake-bold?raw'
import IconWeather from 'virtual:icons/ph/cloud-sun-fill?raw'
import IconCannon from 'virtual:icons/ph/crosshair-bold?raw'
import { camerasOfLine, listedDevices, picturesOfToday, towersOfLine, type DeviceRow } from './api'
import { mapInView, sayFailure, shownScreen } from './context'
import { towerIcon, type Lines } from './lines'

const marker = (colour: string, drawing: string): Icon => pin(colour, drawing, [17, 27])
export const laserIcon = marker('#6553c8', IconCannon)
export const patrollerIcons = patrollerPins([17, 27])

/**
 * Requests enter through `handle`. Markers of every kind share one slot that `show` refills, while
 * the driving route has its own layer and card, so neither clears the other. Slow answers are
 * checked before use: devices and pictures by `latestRequest`, the route to a line by the key of
 * its card.
 */
export function useSheetRequests(
  map: WebMap,
  lines: Lines,
  showCannon: (cannon: LaserCannon) => void,
  myLocation: () => LngLat | undefined,
) {
  /** The markers of the last request; the next one replaces them. */
  let markers: Layer | undefined
  /** `card` is a new key for each route that is requested. */
  const route = reactive({ card: undefined as symbol | undefined, panel: document.createElement('div') })
  let drive: Layer | undefined

  /** Numbers the requests, so that a response to an older one is ignored. */
  let latestRequest = 0

  // Raising the number also outdates devices and pictures that are still on their way, even when
  // called without a layer just to clear the map. Callers build the new layer as the argument, so
  // it is added before the old one is removed.
  const show = (layer?: Layer) => {
    latestRequest++
    markers?.remove()
    markers = layer
  }

  /** The device list shipped with the application counts as line data: it is not drawn before the line data switch. */
  const listed = async (lineId: string) => (lines.everEnabled.value ? listedDevices(lineId) : [])

  // `wqx` and `fbjc` read the same list and differ in their filter: type 009 passes both, type 002
  // neither.
  const deviceKinds = {
    wp: { read: camerasOfLine, is: (type: string) => type === '010', icon: marker('#6553c8', IconCamera) },
    wqx: { read: listed, is: (type: string) => type === '009', icon: marker('#0b7173', IconWeather) },
    fbjc: { read: listed, is: (type: string) => type !== '002', icon: marker('#1560cf', IconSnow) },
  }

  async function drawDevices(kind: keyof typeof deviceKinds) {
    // Kept for the comparison after the wait. With no line selected, the markers of the last
    // request stay.
    const line = lines.selected.value
    if (!line) return
    const { read, is, icon } = deviceKinds[kind]
    const requestId = ++latestRequest
    const devices = await read(line.OBJ_ID)
    // Both checks are needed: selecting another line does not raise the number, and a newer
    // request may concern the same line.
    if (requestId !== latestRequest || lines.selected.value !== line) return
    show(
      map.addMarkers(
        devices.filter(({ equip_type_id }) => is(equip_type_id)),
        {
          at: ({ LON, LAT }) => lngLat(LON, LAT),
          icon,
          label: ({ NAME }) => NAME,
          title: ({ NAME }) => NAME,
          onTap: kind === 'wp' ? (camera) => void showPicturesOf(camera).catch(sayFailure) : undefined,
        },
      ),
    )
  }

  async function showPicturesOf({ equipId }: DeviceRow) {
    toast('正在加载今日图片，请稍等')
    // Takes a number like a marker request, so a tap on another camera or a newer request drops
    // these pictures. It also outdates a device list that is still loading.
    const requestId = ++latestRequest
    const pictures = await picturesOfToday(equipId)
    if (requestId !== latestRequest || !mapInView()) return
    if (!pictures.length) return toast('未加载到今日图片')
    await viewPictures(
      pictures.map(({ file_url }) => pictureUrl.path(file_url)),
      {
        save: true,
        caption: (index) => `${pictures[index].equip_name ?? ''}\n${pictures[index].create_time ?? ''}`,
      },
    )
  }

  function showTower({ ID, NAME, LON, LAT }: { ID?: string; NAME?: string; LON: unknown; LAT: unknown }) {
    const at = lngLat(LON, LAT)
    // A tower without a usable position changes nothing: view and markers stay as they are.
    if (!at) return
    map.setView(at)
    show(
      map.addMarkers([at], {
        at: (place) => place,
        icon: towerIcon,
        label: () => NAME ?? '',
        onTap: () => void open('QuickInspection', { query: { id: ID, entryType: '0' } }),
      }),
    )
  }

  /** The card opens empty, and fills when a route is found. */
  function openDrive() {
    // Removes the directions of the previous route. Its line on the map stays until `drawDrive`
    // has a new one or `clearDrive` is called.
    route.panel.replaceChildren()
    route.card = Symbol()
  }

  function drawDrive(from: LngLat, to: LngLat | null) {
    if (!to) return
    // Both routes write to the same panel, and only one is kept; `clearDrive` removes whichever is
    // held here.
    drive?.remove()
    drive = map.addRoute(from, to, route.panel)
  }

  async function driveToLine() {
    const from = myLocation()
    const line = lines.selected.value
    if (!from) return toast('未定位到你的信息,无法规划信息999')
    if (!line) return
    // `handle` has just called `openDrive`, so this is the key of the present request. If the card
    // is closed or another route is requested during the wait, the key differs and the result is
    // dropped, be it a route or a failure.
    const card = route.card
    toast('正在计算导航路线')
    try {
      const [first] = await towersOfLine(line.OBJ_ID)
      // Thrown inside the `try`, so that a line without towers ends like a failed request: the
      // card closes and the reason is told.
      if (!first) throw new Refusal('地图上没有该线路的位置')
      if (route.card === card) drawDrive(from, lngLat(first.LON, first.LAT))
    } catch (reason) {
      if (route.card !== card) return
      route.card = undefined
      sayFailure(reason)
    }
  }

  async function goToCannon(cannon: LaserCannon) {
    // The view is moved only after the page has opened. The cannon is shown even if it has no
    // usable position.
    await open('Index')
    const at = lngLat(cannon.lon, cannon.lat)
    if (at) map.setView(at)
    showCannon(cannon)
  }

  const showPatrollers = (people: PatrollerPlace[]) =>
    show(
      map.addMarkers(people, {
        at: ({ longitude, latitude }) => lngLat(longitude, latitude),
        // A type that is missing or has no icon of its own gets the icon of type 3.
        icon: ({ ydxj_type }) => patrollerIcons[String(ydxj_type)] ?? patrollerIcons[3],
        title: ({ NAME }) => NAME ?? '',
        // When a person's card is already on the screen, the new one takes its place instead of
        // opening on top of it.
        onTap: (person) =>
          void (shownScreen() === 'ydxjPerson' ? replaceWith : open)('ydxjPerson', { record: person }),
      }),
    )

  // Starts the work without waiting for it, so failures must be handled inside each path. The
  // types that return first leave only requests told apart by `dataType` for the switch.
  function handle(request: MapRequest) {
    if (request.type === 'device') return void drawDevices(request.dataType).catch(sayFailure)
    if (request.type === 'ydxj') return showPatrollers(request.data)
    if (request.type === 'inspection') return lines.removeHighlight()
    switch (request.dataType) {
      case 'line':
        return void open('Index').then(() => lines.locateInSet(request.id, request.dydj))
      case 'tower':
        return showTower(request.tower)
      case 'gotoTower': {
        const at = lngLat(request.tower.LON, request.tower.LAT)
        if (at) map.setView(at)
        // The card opens even when the user's own position is unknown; it then stays empty and a
        // message tells why.
        openDrive()
        const from = myLocation()
        return from ? drawDrive(from, at) : toast('未定位到你的信息,无法规划信息')
      }
      case 'gotoLine':
        openDrive()
        return void driveToLine()
      case 'gotoJGP':
        return void goToCannon(request.jgp)
    }
  }

  return {
    handle,
    route,
    /** Takes the markers of the last request off the map. */
    removeMakers: () => show(),
    // Clearing the key also makes `driveToLine` drop an answer that is still to come, so a closed
    // route does not reappear.
    clearDrive() {
      drive?.remove()
      drive = undefined
      route.card = undefined
    },
  }
}
