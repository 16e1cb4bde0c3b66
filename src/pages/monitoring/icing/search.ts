/** The search among the icing devices: the platform lists those of all cities, and one city's are found tower by tower. */
import { reactive, ref, watchSyncEffect } from 'vue'
import { open } from '@/app/services/navigation'
import { useFilter, type Filter } from '@/components/choices/filter'
import { usePagedList } from '@/components/loading/paged-list'
import { deviceToday } from '../api'
import { equipTowerBook, type Entry } from '@/components/devices/ledger'
import { joined, onlineState, textOf, type Value } from '@/components/devices/names'
import { useDeviceTree, type TreeLevel, type TreeTower } from '@/components/devices/tree'
import { asWalked, towerWalk, type Attempt } from '@/components/devices/walk'
import {
  cameraPictureAt,
  cameraPicturesOfDay,
  cameras,
  icePage,
  iceStates,
  iceTypes,
  latestIcing,
  monitors,
} from './api'
import { pictureByKey, storedPicture, usePictureViewing } from './pictures'

/**
 * One shape for the three sources of cards: a row of the paged list, a tower's camera and a
 * tower's monitor. Each card brings its own `open`, so whoever shows it need not know its source.
 */
interface IceCard {
  title: string
  when: string
  picture: string
  /** Missing where it could not be read */
  ice?: ReturnType<typeof iceText>
  /** Only the list of all cities has these two. */
  temperature?: Value
  state?: string
  open(): unknown
}

/** Green below 3 mm, orange below 5, red from there on. A thickness that was not measured has no colour. */
export function iceText(thickness: Value) {
  // `parseFloat` gives NaN for empty text, where `Number` would give 0 and show a missing
  // measurement as green "0mm".
  const millimetres = parseFloat(textOf(thickness))
  if (Number.isNaN(millimetres)) return { text: '覆冰厚度: 无数据' }
  const text = `覆冰厚度: ${thickness}mm`
  // The higher limit has to be tested first, as 5 mm also passes the test for 3.
  if (millimetres >= 5) return { text, color: '#ff445f' }
  if (millimetres >= 3) return { text, color: '#ff9f51' }
  return { text, color: '#00b83f' }
}

type IceFilter = Filter<'type' | 'state' | TreeLevel>
type AppliedFilter = IceFilter['applied']

function useIceFilter() {
  // The tree needs the type, and the filter needs the tree's levels. This separate ref breaks the
  // circle: it starts on monitors and then follows the filter.
  const type = ref(monitors)
  const tree = useDeviceTree(() => type.value)
  const { city, line, tower } = tree.levels
  const filter: IceFilter = useFilter(
    {
      type: {
        label: '装置类型',
        unset: iceTypes[0],
        clears: ['city', 'line', 'tower'],
        load: () => iceTypes,
      },
      state: { label: '覆冰状态', all: '覆冰状态', load: () => iceStates },
      city,
      // For all cities the tree is not read.
      line: { ...line, load: (chosen) => (chosen.city.value ? line.load(chosen) : []) },
      tower: { ...tower, load: (chosen) => (chosen.city.value ? tower.load(chosen) : []) },
    },
    { live: true },
  )
  // Runs synchronously, so the tree has the new type as soon as it is chosen. With Vue's default
  // timing, a level loaded in the same tick could still be asked for with the old type.
  watchSyncEffect(() => (type.value = filter.choices.value('type')))
  return { filter, tree }
}

export function useIceSearch() {
  const { filter, tree } = useIceFilter()
  const view = usePictureViewing()
  // The first ten characters of the time are its date, which is what the request takes. The
  // request starts at once, and `view` then decides whether its answer is still wanted.
  const viewDay = (camera: Value, time: Value) =>
    view(cameraPicturesOfDay(camera, textOf(time).slice(0, 10)), ({ equip_name, create_time }) =>
      joined(equip_name, ' ', create_time),
    )

  // Runs only while no city is applied, so the place filters are sent empty. The icing state has
  // an effect here alone; the walk through one city does not use it.
  async function ofAllCities(pageNo: number, { type, state }: AppliedFilter) {
    const page = await icePage(pageNo, 9, {
      imageResource: type,
      line_id: '',
      maintenance_id: '',
      dydjs: '',
      manufactoryId: '',
      iceMin: '',
      iceMax: '',
      iceType: state,
    })
    // The page is brought into the form that the tower walk returns, because `usePagedList` below
    // receives either of them from one function.
    return asWalked(page, (row: Entry): IceCard => ({
      title: joined(row.xlmc, row.gtbh),
      when: textOf(row.picDay),
      picture: storedPicture(row),
      ice: iceText(row.iceThickness),
      temperature: row.air_temperature,
      state: onlineState(row.use_flag),
      // `type` is the one this page was requested with, so a card keeps its action when the filter
      // changes. A camera shows the pictures of its day, a monitor opens a screen with the whole
      // row as its record.
      open: () => (type === cameras ? viewDay(row.key_id, row.picDay) : open('iceAll', { record: row })),
    }))
  }

  // Asks by tower without looking at `tower.device`, so towers for which the tree names no device
  // are requested too. No picture means no card. The ice reads "无数据" because no thickness is
  // requested for a camera.
  async function cameraAt(tower: TreeTower, city: string): Promise<IceCard | undefined> {
    const picture = await cameraPictureAt(tower.value, city)
    return (
      picture && {
        title: textOf(picture.equip_name),
        when: textOf(picture.create_time),
        picture: pictureByKey(picture.file_url),
        ice: iceText(null),
        open: () => viewDay(picture.equip_id, picture.create_time),
      }
    )
  }

  const ofOneCity = towerWalk(
    ({ chosen }: AppliedFilter) => tree.towersOf(chosen),
    (tower, attempt, { type, city }) =>
      type === cameras ? cameraAt(tower, city) : monitorAt(tower, attempt),
  )
  // The applied city selects the source for each page: with one, its towers are walked, without
  // one the service lists the devices. The choice is made on the `applied` that is passed in, so
  // source and filters belong together.
  const devices = usePagedList(
    (pageNo, applied: AppliedFilter) => (applied.city ? ofOneCity : ofAllCities)(pageNo, applied),
    {
      of: () => filter.applied,
      pulled: '',
    },
  )

  return reactive({ filter, devices, count: tree.count, counts: tree.counts })
}

/**
 * A tower without a device gives no card and costs no request. The two readings run one after the
 * other, each in its own `attempt`, so a failed measurement still leaves a card with the name from
 * the ledger.
 */
async function monitorAt(tower: TreeTower, attempt: Attempt): Promise<IceCard | undefined> {
  if (!tower.device) return
  const device = { equip_id: tower.device, tower_id: tower.value }
  const entries = await attempt(latestIcing(device))
  const records = await attempt(equipTowerBook('state/icingMonitor', { query: deviceToday(device) }))
  const latest = entries?.at(0)
  // Three cases: the ledger's name, "无" if the ledger was read but has none, and the tower's name
  // from the tree if the ledger could not be read.
  const lineName = records ? textOf(records.equip?.equipName ?? '无') : tower.name
  return {
    title: lineName,
    when: textOf(latest?.createTime),
    picture: pictureByKey(latest?.imageUrl),
    ice: entries && iceText(latest?.iceThickness),
    open: () => open('ice', { record: { ...device, lineName } }),
  }
}
