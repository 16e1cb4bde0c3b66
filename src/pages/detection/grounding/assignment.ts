/** The choices for assigning grounding work: at which tower, and to whom. */
import { toast } from '@/app/services/feedback'
import type { PickItem } from '@/app/services/levels'
import { watchers } from '@/app/services/lookups'
import { useChoices } from '@/components/choices/choices'
import { isSameText } from '@/components/findings/progress'
import { useListedBefore } from '@/components/forms/draft'
import { anyPlace } from '../lists'
import { findWorks } from './api'

export const towerLevels = { ...anyPlace, tower: { ...anyPlace.tower, label: '杆塔' } }

/** Chooses into a draft's `place`. `executorLabel` labels the row of whoever does the work. No choice clears another. */
export function useAssignment(executorLabel: string, place: object) {
  const choices = useChoices(
    {
      voltage: { ...towerLevels.voltage, clears: [] },
      line: { ...towerLevels.line, clears: [] },
      tower: towerLevels.tower,
      executor: { label: executorLabel, load: () => watchers({ companyId: '', officeId: '' }) },
    },
    place,
  )
  const { chosen, levels } = choices

  return {
    choices,
    missing: (keys = Object.keys(levels) as (keyof typeof levels)[]) =>
      keys.map((key) => !chosen[key].value && `请选择${levels[key].label}`),
    fields: () => ({
      voltageId: chosen.voltage.value,
      voltageName: chosen.voltage.text,
      lineId: chosen.line.value,
      lineName: chosen.line.text,
      towerId: chosen.tower.value,
      towerName: chosen.tower.text,
      executor: chosen.executor.value,
    }),
  }
}

/**
 * `isAssigned` tells whether the list of pending work has what a try had assigned, in these `texts`. Call it after
 * `useDraft`.
 */
export function useAssigned(path: string) {
  const pending = async () => (await findWorks(path, { voltageId: '', lineId: '', towerId: '' })).rows
  const before = useListedBefore(async () => (await pending()).map(({ id }) => String(id)))

  async function isAssigned(place: object, texts: Record<string, string>) {
    const { tower, executor } = place as Record<'tower' | 'executor', PickItem>
    return (await pending()).some(
      (row) =>
        !before.had(String(row.id)) &&
        String(row.towerId) === tower.value &&
        isSameText(row.executorName, executor.text) &&
        Object.entries(texts).every(([key, text]) => isSameText(row[key as keyof typeof row], text)),
    )
  }
  return { offered: before.note, isAssigned }
}

/** The success and error toasts of every grounding form */
export const outcome = { done: () => toast.success('提交成功'), showError: toast.fail }
