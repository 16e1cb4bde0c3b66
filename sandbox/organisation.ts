/*
 * Lists the province's companies and the voltages that occur among the lines of one company, or of
 * all when no `companyId` is sent.
 */
import { ok, type Services } from './app'
import { caller, fieldsOf, type World } from './world'

/** The system service's own lists of companies and of the voltages of their lines. */
export function organisation(services: Services, { province }: World) {
  services.post('/kavoSystem/organization/getCompany', (c) => {
    caller(c)
    return c.json(ok(province.cities.map(({ id, name }) => ({ id, name }))))
  })
  services.post('/kavoSystem/organization/getLineVoltage', async (c) => {
    caller(c)
    const { companyId } = await fieldsOf(c)
    const lines = province.lines.filter(({ city }) => !companyId || city.id === companyId)
    // Filtering the province's own list keeps its order and names a voltage once, however many
    // lines share it.
    const found = province.voltages.filter(({ code }) => lines.some(({ voltage }) => voltage.code === code))
    return c.json(ok(found.map(({ code, name }) => ({ code, name }))))
  })
}
