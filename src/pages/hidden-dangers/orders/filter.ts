/** The filter of the list of rectification orders. Its choices are sent with every later request, applied or not. */
import { nextTick } from 'vue'
import { placeLevels, teams, unitLevels } from '@/app/services/lookups'
import { useFilter } from '@/components/choices/filter'

export function useOrderFilter() {
  const { voltage, line } = placeLevels('all', {
    voltage: ({ city }) => ({ companyId: city?.value }),
    line: { companyId: '', lineName: '' },
  })
  const filter = useFilter<'city' | 'county' | 'team' | 'voltage' | 'line', { number: string }>(
    {
      ...unitLevels,
      team: {
        label: '运维班组',
        load: ({ city, county }) => teams({ companyId: county.value || city.value }),
      },
      voltage: { ...voltage, clears: ['line'] },
      line: { ...line, clears: [] },
    },
    { more: { number: '' } },
  )

  // The request that follows a reset has only three of the fields.
  let resetting = false
  async function onReset() {
    resetting = true
    await nextTick()
    resetting = false
  }

  function fields() {
    if (resetting) return { duty_dept_id: '', line_id: '', rectify_no: '' }
    const { value } = filter.choices
    return {
      ssds: value('city'),
      company_id: value('county'),
      duty_dept_id: value('team'),
      voltageGrade: value('voltage'),
      line_id: value('line'),
      rectify_no: filter.draft.number,
    }
  }

  return { filter, fields, onReset }
}
