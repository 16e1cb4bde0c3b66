/*
 * Builds the paged lists of patrols and of measurements, along with the options for their filters.
 * The patrol side narrows both its options and its records through linesOf, so what is offered and
 * what is found follow one rule. The measurement side walks from detection plans to their tasks
 * and keeps those with a record. The two sides name a voltage differently, by code for patrols and
 * by the number from sortOf for measurements, so their filter values cannot be swapped. Nothing
 * here changes the world.
 */
import { endpoints, ok, paged, timeText, type Services, type World } from '../../kit'
import { province } from '../../province'
import { kindNames, plansOf, resultOf } from '../detection/state'
import type { Patrol } from '../patrol/types'
import { planTypeNames } from '../patrol-plans/state'
import type { PlanType } from '../patrol-plans/types'
import { sortOf } from './figures'
import { during, kindOf, lineOf, newestFirst, patrolsDuring } from './work'

const named = ({ id, name }: { id: string; name: string }) => ({ id, name })

/**
 * An argument that is missing or empty sets no limit, so without arguments all lines come back.
 */
const linesOf = (companyId?: string, code?: string) =>
  province.lines.filter(
    ({ city, voltage }) => (!companyId || city.id === companyId) && (!code || voltage.code === code),
  )

function patrolRow(patrol: Patrol) {
  const { id, tower, person, signInTime, address, distance, defectIds, dangerIds } = patrol
  const { city, fullName, voltage } = lineOf(patrol)
  // A kind that is not among the plan types falls back to the name for a quick patrol.
  const kind = `${planTypeNames[patrol.kind as PlanType] ?? '快速'}巡视`
  // The sign-out time is derived: 18 minutes after sign-in, but never later than now. A sign-in at
  // 09:50 shows 10:00 when asked at 10:00, and 10:08 from then on. The T makes the text a local
  // ISO time for Date.parse.
  const signedOut = timeText(0, Math.min(Date.now(), Date.parse(signInTime.replace(' ', 'T')) + 18 * 60_000))
  return {
    id,
    companyName: city.name,
    lineName: fullName,
    voltageName: voltage.name,
    towerName: tower.number,
    tourType: kind,
    planType: kind,
    deptName: person.team?.name,
    tourUserName: person.name,
    signInTime,
    signinAddress: address,
    signinOutTime: signedOut,
    distanceStr: `${Math.round(distance)}米`,
    tourResult: defectIds.length + dangerIds.length ? '异常' : '正常',
  }
}

/** The records of patrols and of measurements, and the options of their filters. */
export function records(services: Services, world: World) {
  const patrols = endpoints(services, '/mobileBackstage')
  // Only this exact combination asks for the cities; any other gets an empty list, not a refusal.
  patrols.post('base/common/officeList', ({ type, grade, dataType }) =>
    ok(type === '0' && grade === '1' && dataType === '2' ? province.cities.map(named) : []),
  )
  // Leaves out voltages without a line in the chosen company, which could only lead to empty
  // results.
  patrols.post('base/common/voltageList', ({ companyId }) =>
    ok(
      province.voltages
        .filter(({ code }) => linesOf(companyId, code).length)
        .map(({ code, name }) => ({ id: code, name })),
    ),
  )
  patrols.post('base/common/lineList', ({ companyId, voltage }) =>
    ok(linesOf(companyId, voltage).map(({ id, fullName }) => ({ id, name: fullName }))),
  )

  patrols.get('tour/record/list', (fields) => {
    const { startTime, endTime, planType, companyId, voltageId, lineId } = fields
    // The line must also fit the company and voltage. If it does not, the set is empty and no
    // patrol is found.
    const lines = new Set(linesOf(companyId, voltageId).filter(({ id }) => !lineId || id === lineId))
    const found = patrolsDuring(world, startTime, endTime).filter(
      (patrol) => lines.has(lineOf(patrol)) && (!planType || kindOf(patrol) === planType),
    )
    // Sorted before paging, so the first page holds the newest. The sort works in place on the
    // filtered copy.
    return paged(found.sort(newestFirst), fields, patrolRow)
  })

  const platform = endpoints(services, '/kavoSdgz')
  // The sort value is what the measurement filter compares with: the third voltage level gives
  // "30".
  platform.get('ydxj/findParam', () =>
    ok({
      cityList: province.cities.map(named),
      vgList: province.voltages.map((voltage) => ({ label: voltage.name, sort: sortOf({ voltage }) })),
      testingList: Object.entries(kindNames).map(([id, name]) => ({ id, name })),
    }),
  )

  platform.post('patrol/ydxj/detectionRecord/page', (fields) => {
    const { beginDate, endDate, officeId, kpiCode, kpiStatis, lineName = '', voltage } = fields
    const rows = plansOf(world)
      .filter(
        ({ kind, line }) =>
          (!officeId || line.city.id === officeId) &&
          (!kpiCode || kind === kpiCode) &&
          (!voltage || sortOf(line) === voltage) &&
          line.fullName.includes(lineName),
      )
      .flatMap(({ kind, line, tasks }) =>
        tasks.flatMap(({ tower, record }) => {
          // An empty array makes flatMap drop the task, so unmeasured tasks and those outside the
          // days leave no row.
          if (!record || !during(record.at, beginDate, endDate)) return []
          const passed = resultOf(record) === '1'
          // "1" keeps the passed measurements, another non-empty value the failed ones.
          if (kpiStatis && passed !== (kpiStatis === '1')) return []
          return {
            parentName: line.city.name,
            lineName: line.fullName,
            voltageName: line.voltage.name,
            objNames: `${tower.number}杆塔`,
            kpiCode: kindNames[kind],
            signDate: record.at.slice(0, 10),
            kpiStatis: passed ? '合格' : '不合格',
          }
        }),
      )
    // signDate holds only the day, so rows of one day stay in the order of their plans.
    return paged(
      rows.sort((a, b) => b.signDate.localeCompare(a.signDate)),
      fields,
    )
  })
}
