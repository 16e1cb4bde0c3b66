/** The choices of a new rectification order. Opened for a hidden danger, they are prefilled from it. */
import { computed, watch } from 'vue'
import { isEditable } from '@/app/services/drafts'
import { fillByItself } from '@/app/services/input'
import type { PickItem } from '@/app/services/levels'
import { cities, placeLevels, teams } from '@/app/services/lookups'
import { getUserInfo } from '@/app/services/roles'
import { useVisit } from '@/app/services/visit'
import { useChoices } from '@/components/choices/choices'
import { usePlaceProposal } from '@/components/findings/place-proposal'
import { useReading } from '@/components/loading/reading'
import { getDangerLineTower } from '../api'
import { dangerIn, linkableDangers } from './api'

type Level = 'unit' | 'line' | 'tower' | 'danger' | 'team'

export function useOrderChoices(dangerId: string, into: Partial<Record<Level, PickItem>>) {
  const user = useReading(() => getUserInfo(), { failed: '运维单位获取失败' })
  /** The province's leaders choose the unit that the order is for. */
  const choosesUnit = computed(() => user.value?.enname === 'SGSLD')

  const dangersOn = (line: string) => linkableDangers((choosesUnit.value && user.value?.group_id) || '', line)

  const { line, tower } = placeLevels('company')
  const choices = useChoices<Level>(
    {
      unit: { label: '运维单位', title: '运维单位', clears: [], load: () => cities() },
      // A danger lies on its line, unless the form was opened for it.
      line: { ...line, title: '线路名称', clears: dangerId ? ['tower'] : ['tower', 'danger'] },
      tower: { ...tower, title: '杆塔名称', needs: ['line', '请先选择线路名称'] },
      danger: {
        label: '关联隐患',
        title: '关联隐患',
        clears: [],
        load: ({ line }) => dangersOn(line.value),
        failed: '隐患列表获取失败!!!',
      },
      team: {
        label: '责任班组',
        title: '责任班组',
        needs: ['danger', '请先选择隐患'],
        load: ({ unit }) => teams({ companyId: unit.value }, { method: 'GET' }),
        failed: '责任班组列表获取失败!!!',
      },
    },
    into,
  )
  // What is proposed is no input: a form that is only looked at leaves nothing behind.
  const draft = useVisit().draft!
  const propose = (fill: () => unknown) => isEditable(draft) && fillByItself(draft, fill)
  const preset = (level: Level, text?: string | null, value?: string | null) =>
    propose(() => (choices.chosen[level] = { text: text ?? '不限', value: String(value ?? '') }))

  watch(
    () => user.value,
    (found) => choices.value('unit') || preset('unit', found?.group_name, found?.group_id),
  )
  watch(
    () => dangerIn(choices.chosen.danger),
    ({ duty_dept_name, duty_dept_id }) => preset('team', duty_dept_name, duty_dept_id),
  )

  async function linkDanger() {
    const dangers = await linkableDangers('', '')
    const danger = dangers.find(({ value }) => value === dangerId)
    if (danger && !choices.value('danger')) propose(() => (choices.chosen.danger = danger))
  }

  return {
    choices,
    /** Fills in the unit. */
    user,
    choosesUnit,
    /** They fill in what the user has not chosen yet. */
    proposals: dangerId
      ? [
          useReading(linkDanger, { failed: '隐患列表获取失败!!!' }),
          usePlaceProposal(dangerId, getDangerLineTower, choices.chosen, ['line', 'tower']),
        ]
      : [],
  }
}
