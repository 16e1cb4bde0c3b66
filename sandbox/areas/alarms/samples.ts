import { answers, dayText, paged, picker, random, type Paged, type Services } from '../../kit'
import { province } from '../../province'
import { addDictionary } from '../common/dictionary'
import { onLine } from './rows'

const findings = ['绝缘子自爆', '销钉缺失', '防振锤滑移', '均压环倾斜', '鸟巢', '导线断股']

/** What the vendors' algorithms marked on the drones' pictures of a day */
function samplesOn(day: string) {
  const chance = random(`samples ${day}`)
  const pick = picker(chance)
  return Array.from({ length: day > dayText() ? 0 : 36 }, (_, index) => {
    const line = pick(province.lines)
    return {
      line,
      tower: pick(line.towers),
      vendor: index < 26 ? '21' : pick(['25', '26']),
      state: [1, 2, 2, 3, 2][index % 5],
      finding: String(1 + Math.floor(chance() * findings.length)),
      key: index % 10 === 5 ? '' : `sample/${day}/${index}.jpg`,
    }
  })
}

export function samples(services: Services) {
  addDictionary(services, '742', findings)
  answers(services, '/kavoDrone/uav/defectSample').post<Paged>('getAppSamplePage', (asked) => {
    const {
      warnTime = dayText(),
      sample,
      ywdwId,
      lineId,
      algorithFactoryCode,
      defectTypeId,
    } = asked.params ?? {}
    const rows = samplesOn(String(warnTime)).filter(
      ({ line, vendor, state, finding }) =>
        state === Number(sample) &&
        vendor === (algorithFactoryCode || '21') &&
        (!defectTypeId || finding === defectTypeId) &&
        onLine(line, ywdwId, '', lineId),
    )
    return paged(rows, asked, ({ line, tower, key }) => ({
      lineAndTowerName: `${line.fullName}${tower.number}`,
      picUrl: key,
      alarm_picurl: key,
      transfer_oss: 1,
      unitName: line.city.name,
      time: warnTime,
    }))
  })
}
