/** What the services know of one line: its ledger and towers, who is out along it, its devices and its findings. */
import { endpoints, okResult, ok, pageOf, type Fields, type Services, type World } from '../../kit'
import { province, type Line } from '../../province'
import { deviceTypes } from '../../province/devices'
import { kilometres } from '../../province/plane'
import { alarmsOf, kinds, pictureOf } from '../alarms/state'
import { contextOf } from '../alarms/rows'
import { inPeriod } from '../alarms/times'
import { defectsOf, gradeNames, lineOf } from '../defects/state'
import { plansOf } from '../detection/state'
import { tripsOf } from '../faults/state'
import { dangersOf, lineOfDanger } from '../hidden-dangers/state'
import { walkerPlace, walkers } from '../map-home/state'
import { allPatrolsOf } from '../patrol-plans/records'
import { ledgerOf, towerOf } from './state'
import { loadsOf } from './loads'

/** A defect or a hidden danger; both end in status "4". */
interface Finding {
  /**
   * A key of `gradeNames`; a finding with any other grade would be counted nowhere.
   */
  grade: string
  status: string
  reportedAt: string
  history: { at: string }[]
}

/** All that are open, those reported today and those ended today, each by grade */
function findingCounts(prefix: string, all: Finding[]) {
  // Walks the grade names rather than the findings, so a grade without findings still gets a row
  // with 0.
  const byGrade = (some: Finding[]) =>
    Object.entries(gradeNames).map(([key, name]) => ({
      name,
      value: some.filter(({ grade }) => grade === key).length,
    }))
  // The three groups can overlap. A finding both reported and ended today is in Add and in Over
  // but not in All. Over takes the first history entry as the moment of closing, so histories must
  // run from the latest to the earliest.
  return {
    [`${prefix}All`]: byGrade(all.filter(({ status }) => status !== '4')),
    [`${prefix}Add`]: byGrade(all.filter(({ reportedAt }) => inPeriod(reportedAt))),
    [`${prefix}Over`]: byGrade(
      all.filter(({ status, history }) => status === '4' && inPeriod(history[0]?.at ?? '')),
    ),
  }
}

export function portrait(services: Services, world: World) {
  const { get, post } = endpoints(services).open
  /** Adds an endpoint about the line whose id is in the field `idField`. */
  const lineEndpoint = (
    method: typeof get,
    path: string,
    idField: string,
    handler: (line: Line, fields: Fields) => object,
  ) =>
    method(path, (fields) => {
      // An id that matches no line still answers with code 200 and null in both fields, so the
      // handlers can count on having a line.
      const line = province.line(fields[idField])
      return line ? handler(line, fields) : { code: 200, data: null, result: null }
    })

  lineEndpoint(get, 'kavoSdgk/line/getLineInfo', 'id', (line) => okResult([ledgerOf(line)]))

  // The page is cut first and `towerOf` runs on what is left, so the figures of towers on other
  // pages are not worked out.
  lineEndpoint(
    get,
    'kavoSdgz/device/basRunningTower/querytowersecionlist',
    'SSXL',
    (line, { pageNo, pageSize }) =>
      ok(pageOf(line.towers, pageNo, Number(pageSize)).map((tower) => towerOf(line, tower))),
  )

  // Nearness is measured to the towers, not to the wires between them. A walker close to several
  // towers appears once, but can count for two lines that run side by side.
  const walkersNear = (line: Line) =>
    walkers(world).filter((walker) => line.towers.some((tower) => kilometres(tower, walker) < 1))

  lineEndpoint(get, 'kavoSdgk/line/getYdxjOnlineRen', 'ldLineId', (line) =>
    okResult(walkersNear(line).map((walker) => ({ ...walkerPlace(walker), ydxj_type: walker.kind }))),
  )

  // Each object in the answer holds one pair of figures for the line, all worked out anew on each
  // request.
  lineEndpoint(post, 'kavoSdgz/device/basLine/getInspectionAll', 'objId', (line) => {
    const out = walkersNear(line).map(({ person }) => person)
    const keepers = province.people.filter(({ team }) => team === line.team)
    // A patrol is matched by its tower's `lineId`, whereas plans, trips and devices below are
    // matched by the line object itself.
    const patrols = (period: string) =>
      allPatrolsOf(world).filter(
        ({ tower, signInTime }) => tower.lineId === line.id && inPeriod(signInTime, period),
      )
    // A task without a record has not been carried out; testing `record` first also keeps
    // `record.at` from failing.
    const detections = (period: string) =>
      plansOf(world)
        .flatMap((plan) => (plan.line === line ? plan.tasks : []))
        .filter(({ record }) => record && inPeriod(record.at, period))
    const { powerOf, rateOf } = loadsOf(world)
    // The Set counts a team member who is out now once: 8 keepers and 3 people out, 2 of them
    // keepers, make 9. This needs both lists to hold the same person objects. Likewise two
    // sign-ins at one tower today add 2 to `inspectionDay` but 1 to `inDay`.
    return ok([
      { inspectionDay: patrols('day').length, inspectionMon: patrols('month').length },
      { numM: new Set([...keepers, ...out]).size, numd: out.length },
      { recordMon: detections('month').length, recordYear: detections('year').length },
      { day: tripsOf(world).filter((trip) => trip.line === line && inPeriod(trip.at)).length },
      { flow: powerOf([line]), rate: rateOf(line) },
      { inDay: new Set(patrols('day').map(({ tower }) => tower)).size, allNum: line.towers.length },
    ])
  })

  lineEndpoint(post, 'kavoSdgz/linePicture/lineEquipInfo', 'lineId', (line) => {
    const devices = province.devices.filter((device) => device.line === line)
    return ok(
      deviceTypes.flatMap(([type, name]) => {
        // A type the line lacks is dropped, which also avoids dividing by zero. With 2 of 3 online
        // the rate is 667 / 10 = 66.7.
        const num = devices.filter((device) => device.type === type).length
        const onlineNum = devices.filter((device) => device.type === type && device.online).length
        return num ? [{ name, num, onlineNum, rate: Math.round((onlineNum / num) * 1000) / 10 }] : []
      }),
    )
  })

  lineEndpoint(post, 'kavoSdgz/linePicture/getYhQx', 'lineId', (line) => {
    const defects = defectsOf(world).filter((defect) => lineOf(defect) === line)
    const dangers = dangersOf(world).filter((danger) => lineOfDanger(danger) === line)
    // The prefixes keep the keys apart, so merging the two results overwrites nothing.
    return ok({ ...findingCounts('qx', defects), ...findingCounts('yh', dangers) })
  })

  lineEndpoint(post, 'kavoSdgz/linePicture/getWarnInfo', 'lineId', (line) =>
    ok(
      alarmsOf(world)
        .filter(({ device }) => device.line === line)
        .slice(0, 20)
        .map((alarm) => ({
          context: contextOf(alarm, (text) => text),
          date: alarm.at,
          type: kinds[alarm.kind],
          picurl: pictureOf(alarm),
        })),
    ),
  )
}
