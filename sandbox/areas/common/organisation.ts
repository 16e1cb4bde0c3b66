/*
 * Serves the same companies, voltages and lines under several paths, each with the field names and
 * the wrapping its callers expect. Requests narrow the province's lines by company and voltage,
 * and the voltages offered are derived from the lines that remain. Nothing is stored here; each
 * answer is computed from the province.
 */
import { endpoints, ok, type Services } from '../../kit'
import { province, type Line } from '../../province'

/** A city company is named by its name, its id or its id in the production system; without one all lines count. */
const linesOf = (unit?: string, code?: string) =>
  province.lines.filter(
    ({ city, voltage }) =>
      (!unit || [city.name, city.id, city.pmsId].includes(unit)) && (!code || voltage.code === code),
  )

/**
 * Filtering the province's own list keeps its order and gives each voltage once, however many
 * lines share it.
 */
const voltagesOf = (lines: Line[]) =>
  province.voltages
    .filter(({ code }) => lines.some(({ voltage }) => voltage.code === code))
    .map(({ code, name }) => ({ code, name }))

/** The lists of companies, voltages and lines that the system service and the platform keep. */
export function organisation(services: Services) {
  const system = endpoints(services, '/kavoSystem/organization')
  system.post('getCompany', () => ok(province.cities.map(({ id, name }) => ({ id, name }))))
  system.post('getLineVoltage', ({ companyId }) => ok(voltagesOf(linesOf(companyId))))
  system.post('getVoltage', ({ companyId }) => ok(voltagesOf(linesOf(companyId))))
  // The company may come under either field name; `pms_office_id` counts only when `companyId` is
  // absent, not when it is empty.
  system.both('getLineList', ({ companyId, pms_office_id, voltage }) =>
    ok(
      linesOf(companyId ?? pms_office_id, voltage).map(({ id, fullName }) => ({ key: id, value: fullName })),
    ),
  )
  // An unknown line gives an empty list, not a refusal.
  system.post('getTowersList', ({ lineId }) =>
    ok((province.line(lineId)?.towers ?? []).map(({ id, number }) => ({ obj_id: id, gtbh: number }))),
  )

  endpoints(services, '/mobileBackstage/common').post('dropdown/line', ({ ywdwId, voltageId }) =>
    ok(linesOf(ywdwId, voltageId).map(({ id, fullName }) => ({ lineId: id, lineName: fullName }))),
  )

  const { both, post } = endpoints(services, '/kavoSdgz')
  both('officeExpand/officeList', () =>
    ok(province.cities.map(({ id, name, pmsId }) => ({ id, name, pmsId }))),
  )
  // This one returns the bare array, while lineVoltageNew wraps the same list with `ok`.
  both('device/basLine/lineVoltage', ({ ywdw }) => voltagesOf(linesOf(ywdw)))
  post('device/basLine/lineVoltageNew', ({ ywdw }) => ok(voltagesOf(linesOf(ywdw))))
  // The list sits one level deeper here, in a field `data` of the payload.
  both('device/basLine/getLineSelected', ({ pms_office_id, dydj }) => {
    const lines = linesOf(pms_office_id, dydj)
    return ok({ data: lines.map(({ id, fullName }) => ({ key: id, value: fullName })) })
  })
}
