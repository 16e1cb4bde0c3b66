/**
 * The device tree that the platform keeps for each type of device: units, their lines, the towers of those with the
 * devices on them. `useDeviceTree` is the usual three choices; a screen with others builds them from `treeUnits`,
 * `treeLines` and `treeTowers`, which send the query that they are given.
 */
import { computed } from 'vue'
import { platform, type RequestOptions } from '@/app/services/backends'
import type { Fields } from '@/app/services/http'
import type { Level, PickItem } from '@/app/services/levels'
import { useReading } from '../loading/reading'
import { textOf, type Value } from './names'

export interface TreeNode {
  id?: Value
  pid?: Value
  name?: string | null
  /** 5 a tower, 6 a device, whose `pid` is its tower */
  officeLevel?: Value
  dydj?: Value
  xlxz?: Value
}

export interface TreeTower extends PickItem {
  /** Its line */
  pid: string
  /** The whole name, with the line's */
  name: string
  /** The id of the device on it, the last one of several; empty without one */
  device: string
}

const isSummary = ({ id }: TreeNode) => textOf(id) === '0'
const isReal = (node: TreeNode) => textOf(node.id) !== '' && !isSummary(node)
const optionOf = ({ id, name, dydj, xlxz }: TreeNode): PickItem => ({
  text: textOf(name),
  value: textOf(id),
  dydj,
  xlxz,
})

/** The units, and the name of the summary node, which holds the counts. Takes `{ query: { equipType } }`. */
export async function treeUnits(options: RequestOptions) {
  const nodes = await platform.rows<TreeNode>('common/getRateLineTowerTreeOneLevel', options)
  return { units: nodes.filter(isReal).map(optionOf), summary: textOf(nodes.find(isSummary)?.name) }
}

/** "(30/12)", all devices before those on line, from a summary such as "全省(12/30)" */
export function countText(summary = '') {
  const [all, online] = summary
    .replace(/[^\d/]/g, '')
    .split('/')
    .reverse()
  return online === undefined ? '' : `(${all}/${online})`
}

/** Takes `equipType` and `cityCode`. A line's option has its `dydj` and `xlxz`. */
export const treeLines = async (query: Fields) =>
  (await platform.rows<TreeNode>('common/getLowerLevelTreeByOneLevel', { query }))
    .filter(isReal)
    .map(optionOf)

async function belowLines(query: Fields) {
  const nodes = await platform.rows<TreeNode>('common/getLowerLevelTreeByLine', { query })
  const ofLevel = (level: string) => nodes.filter(({ officeLevel }) => textOf(officeLevel) === level)
  return { towers: ofLevel('5'), devices: ofLevel('6') }
}

/** Takes `equipType`, `cityCode` and `lineId`. A tower's text is its number. */
export async function treeTowers(query: Fields): Promise<TreeTower[]> {
  const { towers, devices } = await belowLines(query)
  const deviceOn = new Map(devices.map(({ id, pid }) => [textOf(pid), textOf(id)]))
  return towers.map(({ id, pid, name }) => {
    const number = textOf(name).split('#')[1]
    return {
      text: number === undefined ? textOf(name) : `#${number}`,
      value: textOf(id),
      pid: textOf(pid),
      name: textOf(name),
      device: deviceOn.get(textOf(id)) ?? '',
    }
  })
}

/** The same request, for the devices themselves */
export const treeDevices = async (query: Fields) => (await belowLines(query)).devices.map(optionOf)

export type TreeLevel = 'city' | 'line' | 'tower'
export type TreeChoice = Record<TreeLevel, PickItem>

/** Unit, line and tower as levels for `useFilter`, and the counts that follow a list's title. */
export function useDeviceTree(equipType: () => string, allUnits = '全部地市') {
  const firstLevel = () => treeUnits({ query: { equipType: equipType() } })
  const counts = useReading(firstLevel, { of: equipType })
  const towers = ({ city, line }: TreeChoice) =>
    treeTowers({ equipType: equipType(), cityCode: city.value, lineId: line.value })

  const levels = {
    city: { label: '运维单位', all: allUnits, load: async () => (await firstLevel()).units },
    line: {
      label: '线路',
      all: '全部线路',
      load: ({ city }) => treeLines({ equipType: equipType(), cityCode: city.value }),
    },
    tower: {
      label: '杆塔',
      all: '全部杆塔',
      load: towers,
    },
  } satisfies Record<TreeLevel, Level<TreeLevel>>

  return {
    levels,
    counts,
    count: computed(() => countText(counts.value?.summary)),
    /** The towers of a walk (`walk.ts`): the chosen one, or all of the chosen unit and line */
    towersOf: async (chosen: TreeChoice) =>
      chosen.tower.value ? [chosen.tower as TreeTower] : towers(chosen),
  }
}
