/** The filter of the list of rectification orders, and the request fields that it makes. */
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

  function fieldsOf(applied: typeof filter.applied) {
    if (resetting) return { duty_dept_id: '', line_id: '', rectify_no: '' }
    return {
      ssds: applied.city,
      company_id: applied.county,
      duty_dept_id: applied.team,
      voltageGrade: applied.voltage,
      line_id: applied.line,
      rectify_no: applied.number,
    }
  }

  return { filter, fieldsOf, onReset }
}
