import { placeLevels } from '@/app/services/lookups'
import { useChoices } from '@/components/choices'

/** The company's own towers, by voltage and line */
export function usePlace() {
  const levels = placeLevels('company')
  return useChoices({ ...levels, tower: { ...levels.tower, label: '杆塔' } })
}
