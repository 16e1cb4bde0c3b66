/** The choices for assigning grounding work: at which tower, and to whom. */
import { toast } from '@/app/services/feedback'
import { watchers } from '@/app/services/lookups'
import { useChoices } from '@/components/choices/choices'
import { anyPlace } from '../lists'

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

/** The success and error toasts of every grounding form */
export const outcome = { done: () => toast.success('提交成功'), showError: toast.fail }
