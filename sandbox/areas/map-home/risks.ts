/*
 * Brings hidden dangers and defects into one common shape, so that the map's lists, heat points,
 * details and pictures can treat them alike. Both are converted anew from their own state on each
 * request, which lets a changed status show up. The lists choose one kind and a month; details and
 * pictures search both kinds by id.
 */
import { endpoints, ok, timeText, type Services, type World } from '../../kit'
import { province } from '../../province'
import type { Line, Tower } from '../../province/types'
import { defectsOf } from '../defects/state'
import { dangersOf } from '../hidden-dangers/state'
import { placeText } from './place-text'

/** A hidden danger or a defect as the map shows it */
interface Risk {
  id: string
  tower: Tower
  line: Line
  reporter: string
  at: string
  text: string
  /** "1" open, "2" closed, "3" a false report */
  status: string
  /** "1" 一般, "2" 严重, "3" 危急 */
  level: string
  device: string
  found: string[]
  handled: string[]
}

export function risks(services: Services, world: World) {
  const { get } = endpoints(services).open
  // A danger can span several towers, but only its first is shown. Status "4" becomes closed and
  // anything else open. The second last character of the id decides on the pictures: an id ending
  // in "37" has "3", code 51, which is odd, so only the second picture remains; an even code keeps
  // both.
  const dangers = (): Risk[] =>
    dangersOf(world).map(({ id, towers: [tower], ...danger }) => ({
      id,
      tower,
      line: province.line(tower.lineId)!,
      reporter: danger.reporter.name,
      at: danger.reportedAt,
      text: `${danger.smallType.name}，${danger.explanation}`,
      status: danger.status === '4' ? '2' : '1',
      level: danger.grade,
      device: danger.bigType.name,
      found: [`danger/${id}-1`, `danger/${id}-2`].slice(id.charCodeAt(id.length - 2) % 2),
      handled: danger.status === '4' ? [`danger/${id}-done`] : [],
    }))
  const defects = (): Risk[] =>
    defectsOf(world).map((defect) => ({
      id: defect.id,
      tower: defect.tower,
      line: province.line(defect.tower.lineId)!,
      reporter: defect.reporter.name,
      at: defect.reportedAt,
      text: defect.explanation,
      status: defect.status === '4' ? '2' : '1',
      level: defect.grade,
      device: defect.part.name,
      found: defect.photos,
      handled: defect.history.flatMap(({ photos }) => photos),
    }))

  /** "2026-12%" asks for a month. */
  const ofMonth = (type: string, time = '') => {
    // With no time given, the current month applies. Type "1" selects dangers, and any other value
    // defects.
    const month = time.replace('%', '') || timeText().slice(0, 7)
    return (type === '1' ? dangers() : defects()).filter(({ at }) => at.startsWith(month))
  }
  // Dangers come first, so a danger would win if a defect had the same id.
  const riskOf = (id: string) => [...dangers(), ...defects()].find((risk) => risk.id === id)

  get('mobileBackstage/ydxjdefectManage/getLineQX', ({ type, time }) => ({
    ...ok(),
    result: ofMonth(type, time).map(({ id, tower }) => ({ key_id: id, LON: tower.lng, LAT: tower.lat })),
  }))
  get('mobileBackstage/ydxjdefectManage/getQxRLT', ({ type, time }) => ({
    ...ok(),
    result: ofMonth(type, time).map(({ tower }) => ({ x: tower.lng, y: tower.lat })),
  }))
  get('mobileBackstage/ydxjdefectManage/getLineQXById', ({ id, type }) => {
    // The type plays no part in the search. It only fills fields of the answer, so the caller must
    // send the one that fits the id.
    const risk = riskOf(id)
    return {
      ...ok(),
      result: risk
        ? [
            {
              key_id: id,
              danger_record_type: type,
              xlmc: risk.line.fullName,
              gtbh: risk.tower.number,
              emp_name: risk.reporter,
              findtime: risk.at,
              desc: risk.text,
              status: risk.status,
              danger_level: risk.level,
              check_type: type === '2' ? '3' : '',
              report: type === '1' ? '2' : '',
              device_type: risk.device,
              device: `${risk.line.name}${risk.tower.number}`,
              endtime: risk.status === '2' ? risk.at.replace(/\d\d:\d\d:\d\d$/, '18:30:00') : '',
              position: placeText(risk.line, risk.tower),
              deal_result: risk.status === '2' ? '已处理，现场复查合格' : '',
              data_source: type === '1' ? '3' : '1',
            },
          ]
        : [],
    }
  })
  get('kavoSdgz/ydxj/defectInfo', ({ id }) => {
    const risk = riskOf(id)
    // For an unknown id the keys are undefined and default to an empty list. The callback then
    // never runs, which is why it may read risk! without a check.
    const pictures = (keys: string[] = []) =>
      keys.map((imageURI) => ({
        imageURI,
        equip_name: `${risk!.line.fullName}${risk!.tower.number}`,
        create_time: risk!.at,
      }))
    return ok({ fxsbList: pictures(risk?.found), gzpzList: pictures(risk?.handled) })
  })
}
