/** The search for pictures by place: those of all cities page by page, those of one city tower by tower. */
import { computed, shallowRef } from 'vue'
import type { PickItem } from '@/app/services/levels'
import { useChoices } from '@/components/choices/choices'
import { usePagedList } from '@/components/loading/paged-list'
import { useReading } from '@/components/loading/reading'
import { treeLines, treeTowers, treeUnits, type TreeTower } from '@/components/devices/tree'
import { asWalked, towerWalk } from '@/components/devices/walk'
import { pictureVoltages } from '../../alarms/api'
import { provinceCount, provincePage, towerPicture } from './api'
import type { CameraKind } from './kinds'

type Level = 'network' | 'city' | 'voltage' | 'line' | 'tower'
type Chosen = Record<Level, PickItem>

const networks = [
  { text: '内网', value: '0' },
  { text: '外网', value: '1' },
]
const needs: [Level, string] = ['city', '请选择地市']

/**
 * Choices being made and choices in force are kept apart: `choices` follows every tap, while
 * `pictures` loads for `applied`, a snapshot that `apply` renews.
 */
export function usePictureQuery({ equipType, batch, micro }: CameraKind) {
  const cities = (intranetType: string) => treeUnits({ query: { equipType, intranetType } })
  const lines = ({ network, city, voltage }: Chosen) =>
    treeLines({ equipType, intranetType: network.value, cityCode: city.value, dydj: voltage.value })
  // Empty for other kinds, so `xlxz` is sent for micro-cameras alone.
  const natureOf = (line: PickItem) => (micro ? { xlxz: line.xlxz ?? '' } : {})

  /** Without a line the tree returns the whole city's towers, whatever their voltage. */
  async function towers(chosen: Chosen) {
    const { city, line } = chosen
    // The lines are needed only when none is chosen, and are then requested alongside the towers.
    const [all, wanted] = await Promise.all([
      treeTowers({ equipType, cityCode: city.value, lineId: line.value, ...natureOf(line) }),
      line.value ? undefined : lines(chosen),
    ])
    // Keeps the towers of the wanted lines, grouped in line order. With lines A and B and towers
    // under A, C, B, A, the result is both of A's, then B's, and C's is dropped. With a chosen
    // line, `wanted` is undefined and all towers are returned.
    return wanted?.flatMap(({ value }) => all.filter(({ pid }) => pid === value)) ?? all
  }

  const choices = useChoices<Level>({
    network: { label: '网络环境', all: '网络环境', load: () => networks },
    city: {
      label: '地市',
      all: '全部地市',
      load: async ({ network }) => (await cities(network.value)).units,
    },
    voltage: {
      label: '电压等级',
      all: '电压等级',
      needs,
      load: ({ city }) => pictureVoltages({ query: { maintenance_id: city.value } }),
    },
    line: { label: '线路', all: '全部线路', needs, load: lines },
    tower: { label: '杆塔', all: '全部杆塔', needs, load: towers },
  })

  const total = useReading(() => provinceCount(equipType))
  // A chosen tower makes a walk of one. Towers without a device yield no picture and cost no
  // request.
  const walk = towerWalk(
    async (chosen: Chosen) => (chosen.tower.value ? [chosen.tower as TreeTower] : towers(chosen)),
    async ({ device, value }, _, { city, line }) =>
      device ? towerPicture(value, equipType, { company_id: city.value, ...natureOf(line) }) : undefined,
    batch,
  )

  /** The choices that the list was last loaded for */
  const applied = shallowRef({ ...choices.chosen })
  // With a city the pages come from the walk over its towers, otherwise from the service's own
  // paging. `asWalked` brings the latter into the same shape.
  const pictures = usePagedList(
    async (pageNo, chosen: Chosen) =>
      chosen.city.value
        ? walk(pageNo, chosen)
        : asWalked(await provincePage(pageNo, equipType, total.value), (row) => row),
    { of: () => applied.value, pulled: '' },
  )

  function apply() {
    // The copy matters: a new object is what makes the shallow ref trigger, and it keeps later
    // choices from leaking into the applied ones.
    applied.value = { ...choices.chosen }
  }

  return {
    choices,
    /** Its summary holds the counts. */
    tree: useReading(cities, { of: () => choices.value('network') }),
    pictures,
    apply,
    hasUnappliedChoices: computed(() =>
      Object.entries(applied.value).some(([level, { value }]) => value !== choices.value(level as Level)),
    ),
    /** Applies the choice at once, unless it would search a city's micro-cameras without a tower. */
    onChosen(level: Level) {
      // For micro-cameras within a city, choosing a voltage or line only leaves
      // `hasUnappliedChoices` true until `apply` is called or a tower is chosen.
      if (!micro || level === 'tower' || !choices.value('city')) apply()
    },
  }
}
