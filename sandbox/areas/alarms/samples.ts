/*
 * Offers the drones' findings as a dictionary and pages through the samples of one day, which is
 * today unless the request names another.
 */
import { endpoints, dayText, paged, type Paged, type Services } from '../../kit'
import { addDictionary } from '../common/dictionary'
import { findings, samplesOn } from '../uav/state'
import { onLine } from './rows'

export function samples(services: Services) {
  addDictionary(services, '742', findings)
  endpoints(services, '/kavoDrone/uav/defectSample').post<Paged>('getAppSamplePage', (body) => {
    const {
      warnTime = dayText(),
      sample,
      ywdwId,
      lineId,
      algorithFactoryCode,
      defectTypeId,
    } = body.params ?? {}
    // A missing or empty vendor falls back to 21, but `sample` has no default: without it the
    // comparison is with NaN, which equals no state, and the page is empty.
    const rows = samplesOn(String(warnTime)).filter(
      ({ line, vendor, state, finding }) =>
        state === Number(sample) &&
        vendor === (algorithFactoryCode || '21') &&
        (!defectTypeId || finding === defectTypeId) &&
        onLine(line, ywdwId, '', lineId),
    )
    return paged(rows, body, ({ line, tower, key }) => ({
      lineAndTowerName: `${line.fullName}${tower.number}`,
      picUrl: key,
      alarm_picurl: key,
      transfer_oss: 1,
      unitName: line.city.name,
      time: warnTime,
    }))
  })
}
