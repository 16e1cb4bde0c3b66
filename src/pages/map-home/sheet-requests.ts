/** What screens over the map ask it to draw or find: devices, a tower, a laser cannon, people, the way to drive. */
import { reactive } from 'vue'
import { toast } from '@/app/services/feedback'
import type { LaserCannon, MapRequest, PatrollerPlace } from '@/app/services/map-requests'
import { open } from '@/app/services/navigation'
import { pictureUrl } from '@/app/services/pictures'
import { viewPictures } from '@/components/picture-viewer'
import { pin, position, type Icon, type Layer, type Position, type WebMap } from '@/map'
import IconCamera from 'virtual:icons/ph/camera-fill?raw'
import IconPerson from 'virtual:icons/ph/user-fill?raw'
import IconSnow from 'virtual:icons/ph/snowflake-bold?raw'
import IconWeather from 'virtual:icons/ph/cloud-sun-fill?raw'
import IconCannon from 'virtual:icons/ph/crosshair-bold?raw'
import { camerasOfLine, picturesOfToday, towersOfLine, type DeviceRow } from './api'
import { towerIcon, type Lines } from './lines'

const marker = (colour: string, drawing: string): Icon => pin(colour, drawing, [17, 27])
export const laserIcon = marker('#6d5bd0', IconCannon)
export const patrollerIcons: Record<string, Icon> = {
  3: marker('#1b6fe8', IconPerson),
  4: marker('#0f8b8d', IconPerson),
  5: marker('#d97706', IconPerson),
}

export function useSheetRequests(
  map: WebMap,
  lines: Lines,
  showCannon: (cannon: LaserCannon) => void,
  devicesOf: (lineId: string) => DeviceRow[],
  myLocation: () => Position | undefined,
) {
  /** The markers of the last request; the next one replaces them. */
  let markers: Layer | undefined
  const route = reactive({ shown: false, panel: document.createElement('div') })
  let drive: Layer | undefined

  const show = (layer?: Layer) => {
    markers?.remove()
    markers = layer
  }

  const showDevices = (devices: DeviceRow[], icon: Icon, onTap?: (device: DeviceRow) => void) =>
    show(
      map.addMarkers(devices, {
        at: ({ LON, LAT }) => position(LON, LAT),
        icon,
        label: ({ NAME }) => NAME,
        title: ({ NAME }) => NAME,
        onTap,
      }),
    )

  async function drawDevices(dataType: 'wp' | 'wqx' | 'fbjc') {
    const line = lines.selected.value
    if (!line) return
    if (dataType === 'wqx') {
      const stations = devicesOf(line.OBJ_ID).filter(({ equip_type_id }) => equip_type_id === '009')
      return showDevices(stations, marker('#0f8b8d', IconWeather))
    }
    if (dataType === 'fbjc') {
      const others = devicesOf(line.OBJ_ID).filter(({ equip_type_id }) => equip_type_id !== '002')
      return showDevices(others, marker('#1b6fe8', IconSnow))
    }
    const cameras = await camerasOfLine(line.OBJ_ID).catch(() => null)
    if (!cameras || lines.selected.value !== line) return
    showDevices(
      cameras.filter(({ equip_type_id }) => equip_type_id === '010'),
      marker('#6d5bd0', IconCamera),
      showPicturesOf,
    )
  }

  async function showPicturesOf({ equipId }: DeviceRow) {
    const line = lines.selected.value
    toast('正在加载今日图片，请稍等')
    const pictures = await picturesOfToday(equipId).catch(() => null)
    if (!pictures || lines.selected.value !== line) return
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
    const at = position(LON, LAT)
    if (!at) return
    map.setView([at[0], at[1] - 0.01])
    show(
      map.addMarkers([at], {
        at: (place) => place,
        icon: towerIcon,
        label: () => NAME ?? '',
        onTap: () => void open('QuickInspection', { query: { id: ID, entryType: '0' } }),
      }),
    )
  }

  function driveTo(to: Position | null, missing: string) {
    route.shown = true
    const from = myLocation()
    if (!from) return toast(missing)
    if (!to) return
    drive?.remove()
    drive = map.addRoute(from, to, route.panel)
    map.fit([from, to], undefined, 330)
  }

  async function driveToLine() {
    const missing = '未定位到你的信息,无法规划信息999'
    const line = lines.selected.value
    if (!myLocation() || !line) return driveTo(null, missing)
    route.shown = true
    toast('正在计算导航路线')
    const [first] = await towersOfLine(line.OBJ_ID).catch(() => [])
    if (first && lines.selected.value === line) driveTo(position(first.LON, first.LAT), missing)
  }

  async function goToCannon(cannon: LaserCannon) {
    await open('Index')
    const at = position(cannon.lon, cannon.lat)
    if (at) map.setView(at)
    showCannon(cannon)
  }

  const showPatrollers = (people: PatrollerPlace[]) =>
    show(
      map.addMarkers(people, {
        at: ({ longitude, latitude }) => position(longitude, latitude),
        icon: ({ ydxj_type }) => patrollerIcons[String(ydxj_type)] ?? patrollerIcons[3],
        title: ({ NAME }) => NAME ?? '',
        onTap: (person) => void open('ydxjPerson', { record: person }),
      }),
    )

  function answer(request: MapRequest) {
    if (request.type === 'device') return void drawDevices(request.dataType)
    if (request.type === 'ydxj') return showPatrollers(request.data)
    if (request.type === 'inspection') return lines.dim()
    switch (request.dataType) {
      case 'line':
        return lines.locateInSet(request.id, request.dydj)
      case 'tower':
        return showTower(request.tower)
      case 'gotoTower': {
        const at = position(request.tower.LON, request.tower.LAT)
        if (at) map.setView(at)
        return driveTo(at, '未定位到你的信息,无法规划信息')
      }
      case 'gotoLine':
        return void driveToLine()
      case 'gotoJGP':
        return void goToCannon(request.jgp)
    }
  }

  return {
    answer,
    route,
    /** Takes the markers of the last request off the map. */
    removeMakers: () => show(),
    clearDrive() {
      drive?.remove()
      drive = undefined
      route.shown = false
    },
  }
}
