/** Unit, line and tower out of the one flat tree of the locating devices, and the request parameters for a choice. */
import { computed } from 'vue'
import type { Days } from '@/app/services/dates'
import { useFilter } from '@/components/choices/filter'
import { useReading } from '@/components/loading/reading'
import { locatorTree, type TreeNode } from './api'

/**
 * The same numbers serve two ends: they pick the nodes of a level out of the tree, and they go out
 * as officeLevel in the request.
 */
const levelOf = { all: 1, unit: 2, line: 7, tower: 5 }
/**
 * Number() is needed because a node's level may arrive as text, such as "2".
 */
const is = (level: keyof typeof levelOf) => (node: TreeNode) => Number(node.officeLevel) === levelOf[level]
/**
 * Ids become text so that pid can be compared strictly with a chosen value.
 */
const option = ({ id, name, pid }: TreeNode) => ({ text: name ?? '', value: String(id), pid: String(pid) })

async function readTree() {
  const all = await locatorTree()
  const root = all.find(({ id }) => String(id) === '0')
  const nodes = all.filter((node) => node !== root)
  // The units come first in the list.
  const end = nodes.findIndex((node) => !is('unit')(node))
  // From "全省(12/9)" the digits and the slash remain, "12/9"; reversed, last is "9" and before is
  // "12", which gives "(9/12)". Without a slash, before is undefined and the count stays empty.
  const [last, before] = (root?.name ?? '')
    .replace(/[^\d/^]/g, '')
    .split('/')
    .reverse()
  return {
    count: before === undefined ? '' : `(${last}/${before})`,
    units: nodes.slice(0, end < 0 ? undefined : end).map(option),
    lines: nodes.filter(is('line')).map(option),
    towers: nodes.filter(is('tower')).map(option),
  }
}

export function useLocatorTree() {
  const tree = useReading(readTree)
  // Without a unit every line is offered. towersOf has no such fallback: an empty line matches no
  // tower, so the tower filter handles that case itself.
  const linesOf = (unit: string) => tree.value?.lines.filter(({ pid }) => !unit || pid === unit) ?? []
  const towersOf = (line: string) => tree.value?.towers.filter(({ pid }) => pid === line) ?? []

  const filter = useFilter(
    {
      unit: { label: '运维单位', all: '运维单位', load: () => tree.value?.units ?? [] },
      line: { label: '线路', all: '全部线路', load: ({ unit }) => linesOf(unit.value) },
      tower: {
        label: '杆塔',
        all: '全部杆塔',
        // The narrowest choice wins: the towers of the line, else those of the unit's lines, else
        // the whole list. Towers hang on lines, so a unit reaches them only through linesOf.
        load({ unit, line }) {
          if (line.value) return towersOf(line.value)
          return unit.value
            ? linesOf(unit.value).flatMap(({ value }) => towersOf(value))
            : (tree.value?.towers ?? [])
        },
      },
    },
    {
      live: ['unit', 'line', 'tower'],
      more: {
        line_name: '',
        fault_reason: '',
        ywdw: '',
        xlmc: '',
        zzbm: '',
        days: undefined as Days | undefined,
      },
    },
  )

  const params = computed(() => {
    const { unit, line, tower, days = ['', ''], line_name, fault_reason, ywdw, xlmc, zzbm } = filter.applied
    // The order decides: the deepest filled choice sets the level. With unit C01 and line L010 the
    // level is 7, line_id is L010 and company_id goes out empty.
    const level = (['tower', 'line', 'unit'] as const).find((key) => filter.applied[key]) ?? 'all'
    return {
      officeLevel: levelOf[level],
      company_id: level === 'unit' ? unit : '',
      line_id: level === 'line' ? line : '',
      fbsTowerId: tower,
      start_time: days[0],
      end_time: days[1],
      line_name,
      fault_reason,
      equip_id: '',
      ywdw,
      xlmc,
      zzbm,
    }
  })

  return { tree, filter, params }
}
