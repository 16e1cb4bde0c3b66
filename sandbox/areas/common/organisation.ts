import { answers, ok, type Services } from '../../kit'
import { province } from '../../province'

/** The system service's own lists of companies and of the voltages of their lines. */
export function organisation(services: Services) {
  const { post } = answers(services, '/kavoSystem/organization')
  post('getCompany', () => ok(province.cities.map(({ id, name }) => ({ id, name }))))
  post('getLineVoltage', ({ companyId }) => {
    const lines = province.lines.filter(({ city }) => !companyId || city.id === companyId)
    const found = province.voltages.filter(({ code }) => lines.some(({ voltage }) => voltage.code === code))
    return ok(found.map(({ code, name }) => ({ code, name })))
  })
}
