/** The choices of a new rectification order. Opened for a hidden danger, they are prefilled from it. */
import { computed, watch } from 'vue'
import { toast } from '@/app/services/feedback'
import { fillByItself, inputIn } from '@/app/services/input'
import type { PickItem } from '@/app/services/levels'
import { cities, placeLevels, teams } from '@/app/services/lookups'
import { getUserInfo } from '@/app/services/roles'
import { useVisit } from '@/app/services/visit'
import { useChoices } from '@/components/choices/choices'
import { usePlaceProposal } from '@/components/findings/place-proposal'
import { useReading } from '@/components/loading/reading'
import { getDangerLineTower, type Danger } from '../api'
import { readable } from '../text'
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
      line: { ...line, title: '线路名称' },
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
  const visit = useVisit()
  const propose = (fill: () => unknown) => fillByItself(visit.draft!, fill)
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

  // Another line drops a danger that doesn't lie on it. The one that the form was opened for stays.
  // Its own segments tell: the list of a line's dangers lacks one that has moved on, which stays as chosen.
  const segments = useReading(getDangerLineTower, {
    of() {
      const danger = choices.value('danger')
      return danger !== dangerId && choices.value('line') ? danger || undefined : undefined
    },
  })
  watch(
    () => [segments.value, choices.value('line')] as const,
    ([found, line]) => {
      if (!found || !line || found.some(({ line_id }) => String(line_id) === line)) return
      choices.set('danger', { text: '不限', value: '' })
      toast('请重新选择关联隐患')
    },
  )

  async function linkDanger() {
    const dangers = await linkableDangers('', '')
    const danger = dangers.find(({ value }) => value === dangerId)
    if (danger && !choices.value('danger')) propose(() => choices.set('danger', danger))
  }
  const place = usePlaceProposal(dangerId, getDangerLineTower, choices.chosen, ['line', 'tower'])

  return {
    choices,
    /** Fills in the unit. */
    user,
    choosesUnit,
    segments,
    /** Until the order is sent, a colleague may correct the danger's place, and with it its team. */
    isCurrent: ({ lineTowerName, duty_dept_name, duty_dept_id }: Danger) =>
      place.isCurrent(() => {
        choices.chosen.danger.text = readable(lineTowerName)
        if (duty_dept_id && !inputIn(visit.draft!).has('place.team'))
          preset('team', duty_dept_name, duty_dept_id)
      }),
    /** They fill in what the user has not chosen yet. */
    proposals: dangerId
      ? [useReading(linkDanger, { failed: '隐患列表获取失败!!!' }), useReading(place.propose)]
      : [],
  }
}
