/** What the services know of one line: its ledger and towers, who is out along it, its devices and its troubles. */
import { answers, found, ok, pageOf, type Fields, type Services, type World } from '../../kit'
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
interface Trouble {
  grade: string
  status: string
  reportedAt: string
  history: { at: string }[]
}

/** All that are open, those reported today and those ended today, each by grade */
function troubleCounts(prefix: string, all: Trouble[]) {
  const byGrade = (some: Trouble[]) =>
    Object.entries(gradeNames).map(([key, name]) => ({
      name,
      value: some.filter(({ grade }) => grade === key).length,
    }))
  return {
    [`${prefix}All`]: byGrade(all.filter(({ status }) => status !== '4')),
    [`${prefix}Add`]: byGrade(all.filter(({ reportedAt }) => inPeriod(reportedAt))),
    [`${prefix}Over`]: byGrade(
      all.filter(({ status, history }) => status === '4' && inPeriod(history[0]?.at ?? '')),
    ),
  }
}

export function portrait(services: Services, world: World) {
  const { get, post } = answers(services).open
  /** An answer about the line that a field names */
  const ofLine = (
    method: typeof get,
    path: string,
    idField: string,
    make: (line: Line, fields: Fields) => object,
  ) =>
    method(path, (fields) => {
      const line = province.line(fields[idField])
      return line ? make(line, fields) : { code: 200, data: null, result: null }
    })

  ofLine(get, 'kavoSdgk/line/getLineInfo', 'id', (line) => found([ledgerOf(line)]))

  ofLine(get, 'kavoSdgz/device/basRunningTower/querytowersecionlist', 'SSXL', (line, { pageNo, pageSize }) =>
    ok(pageOf(line.towers, pageNo, Number(pageSize)).map((tower) => towerOf(line, tower))),
  )

  const outAlong = (line: Line) =>
    walkers(world).filter((walker) => line.towers.some((tower) => kilometres(tower, walker) < 1))

  ofLine(get, 'kavoSdgk/line/getYdxjOnlineRen', 'ldLineId', (line) =>
    found(outAlong(line).map((walker) => ({ ...walkerPlace(walker), ydxj_type: walker.kind }))),
  )

  ofLine(post, 'kavoSdgz/device/basLine/getInspectionAll', 'objId', (line) => {
    const out = outAlong(line).map(({ person }) => person)
    const keepers = province.people.filter(({ team }) => team === line.team)
    const patrols = (period: string) =>
      allPatrolsOf(world).filter(
        ({ tower, signInTime }) => tower.lineId === line.id && inPeriod(signInTime, period),
      )
    const detections = (period: string) =>
      plansOf(world)
        .flatMap((plan) => (plan.line === line ? plan.tasks : []))
        .filter(({ record }) => record && inPeriod(record.at, period))
    const { powerOf, rateOf } = loadsOf(world)
    return ok([
      { inspectionDay: patrols('day').length, inspectionMon: patrols('month').length },
      { numM: new Set([...keepers, ...out]).size, numd: out.length },
      { recordMon: detections('month').length, recordYear: detections('year').length },
      { day: tripsOf(world).filter((trip) => trip.line === line && inPeriod(trip.at)).length },
      { flow: powerOf([line]), rate: rateOf(line) },
      { inDay: new Set(patrols('day').map(({ tower }) => tower)).size, allNum: line.towers.length },
    ])
  })

  ofLine(post, 'kavoSdgz/linePicture/lineEquipInfo', 'lineId', (line) => {
    const devices = province.devices.filter((device) => device.line === line)
    return ok(
      deviceTypes.flatMap(([type, name]) => {
        const num = devices.filter((device) => device.type === type).length
        const onlineNum = devices.filter((device) => device.type === type && device.online).length
        return num ? [{ name, num, onlineNum, rate: Math.round((onlineNum / num) * 1000) / 10 }] : []
      }),
    )
  })

  ofLine(post, 'kavoSdgz/linePicture/getYhQx', 'lineId', (line) => {
    const defects = defectsOf(world).filter((defect) => lineOf(defect) === line)
    const dangers = dangersOf(world).filter((danger) => lineOfDanger(danger) === line)
    return ok({ ...troubleCounts('qx', defects), ...troubleCounts('yh', dangers) })
  })

  ofLine(post, 'kavoSdgz/linePicture/getWarnInfo', 'lineId', (line) =>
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
