/*
 * Answers the patrol list and the detail of one patrol, both from the array that `allPatrolsOf`
 * hands out. That array is the very one `patrolsOf` keeps: on first use generated demo patrols go
 * onto its end, and patrols filed elsewhere go to its front, so a copy would miss later reports.
 * The list is filtered, sorted and paged per request, and `row` gives both answers their common
 * fields.
 */
import {
  endpoints,
  lazyState,
  ok,
  paged,
  pictureUrl,
  refused,
  timeText,
  type Services,
  type World,
} from '../../kit'
import { province } from '../../province'
import { random } from '../../province/random'
import type { Person, Tower } from '../../province/types'
import { defectsOf } from '../defects/state'
import { dangersOf } from '../hidden-dangers/state'
import { demoWalkers } from '../map-home/state'
import { patrolsOf } from '../patrol/state'
import type { Patrol } from '../patrol/types'
import { isBehind } from './demo-plans'
import { plansOf, planTypeNames, powerGradeName, taskTypeNames } from './state'
import type { PlanType } from './types'

/** `patrolsOf` with the demo patrols outside any plan added to it: use this to list or count patrols. */
export const allPatrolsOf = lazyState((world) => {
  patrolsOf(world).push(...earlierPatrols(world))
  return patrolsOf(world)
})

/** Patrol records: those that finished a plan's tasks, those just filed, and earlier ones outside any plan. */
export function records(services: Services, world: World) {
  const { post, open } = endpoints(services, '/mobileBackstage/appTourRecord')

  post('getRecordList', (fields, { city: unit }) => {
    // An empty field leaves its condition out; the others must hold together. `dataRange` "1"
    // keeps lines whose operator is their own city, another value keeps the remaining ones.
    const found = allPatrolsOf(world).filter((patrol) => {
      const { city, county, voltage, id, operator } = province.line(patrol.tower.lineId)!
      // Makes both bounds inclusive: "2024-05-03 14:20:00" becomes "2024-05-03", which passes an
      // `endTime` of that day, where the full text would sort after it.
      const day = patrol.signInTime.slice(0, 10)
      return (
        (!unit || unit === city) &&
        (!fields.ssds || city.id === fields.ssds) &&
        (!fields.companyId || [city.id, county.id].includes(fields.companyId)) &&
        (!fields.voltageId || voltage.code === fields.voltageId) &&
        (!fields.lineId || id === fields.lineId) &&
        (!fields.towerId || patrol.tower.id === fields.towerId) &&
        (!fields.tourUserId || patrol.person.id === fields.tourUserId) &&
        (!fields.planType || patrol.kind === fields.planType) &&
        (!fields.dataRange || (operator === city.name) === (fields.dataRange === '1')) &&
        (!fields.startTime || day >= fields.startTime) &&
        (!fields.endTime || day <= fields.endTime)
      )
    })
    // Without `sort` the column is empty and the order undefined, which gives sign-in time, newest
    // first.
    const [column, order] = (fields.sort ?? '').split(' ')
    // Padding makes text order agree with number order: 12 and 100 become "0012" and "0100". It
    // holds up to 9999.
    const key = ({ tower, signInTime }: Patrol) =>
      column === 'towerInfo.GTPLXH' ? String(tower.index).padStart(4, '0') : signInTime
    // `filter` made a new array, so sorting in place leaves the shared one as it was.
    found.sort((a, b) => key(a).localeCompare(key(b)) * (order === 'asc' ? 1 : -1))
    return paged(found, fields, row, 7)
  })

  open.post('getRecordInfo', ({ recordId }, c) => {
    const patrol = allPatrolsOf(world).find(({ id }) => id === recordId)
    if (!patrol) return refused('巡视记录不存在')
    // A patrol outside any plan has an empty `planId` and finds nothing here; the plan's fields
    // are then undefined and the grade name is empty.
    const plan = plansOf(world).find(({ id }) => id === patrol.planId)
    return ok({
      ...row(patrol),
      planType: plan && Number(plan.planType),
      powerGradeName: powerGradeName(plan),
      tourPlanContent: plan?.content,
      signInAddress: patrol.address,
      tourContent: patrol.content,
      ydxjTourRecordFlieList: patrol.photos.map((photo) => ({
        ...photo,
        fliePath: pictureUrl(c, photo.fliePath ?? ''),
      })),
    })
  })

  function row(patrol: Patrol & { flown?: boolean }) {
    const line = province.line(patrol.tower.lineId)!
    const plan = plansOf(world).find(({ id }) => id === patrol.planId)
    // One that was recorded offline has a kind and no plan.
    const planTypeName = planTypeNames[patrol.kind as PlanType] as string | undefined
    // Kind "5" has no name in `planTypeNames` and so counts as quick; "1" to "4" count as on foot.
    // Demo flights are of kind "5" too, so `flown` has to take precedence.
    const onFoot = planTypeName ? ['1', '人工巡视'] : ['2', '快速巡视']
    const [type, name] = patrol.flown ? ['3', '无人机巡视'] : onFoot
    return {
      id: patrol.id,
      lineName: line.fullName,
      towerName: patrol.tower.number,
      tour_type: type,
      tour_type_name: name,
      planTypeName,
      taskTypeName: plan && taskTypeNames[plan.taskType],
      result: patrol.defectIds.length + patrol.dangerIds.length ? '异常' : '正常',
      companyName: line.city.name,
      userName: patrol.person.name,
      recordTime: patrol.signInTime,
      dangerCount: patrol.dangerIds.length,
      defectCount: patrol.defectIds.length,
    }
  }
}

const summaries = [
  '杆塔本体、绝缘子、金具外观完好，通道内无异常。',
  '基础护坡完好，防鸟刺齐全，标识牌清晰。',
  '导地线无断股、无异物，弧垂正常。',
  '塔材齐全，螺栓紧固，接地引下线无锈蚀。',
]

/** Where the demo defects and hidden dangers were found, flights along some lines, and where people are out today */
function earlierPatrols(world: World): Patrol[] {
  const patrol = (
    person: Person,
    tower: Tower,
    signInTime: string,
    overrides: Partial<Patrol> & { flown?: boolean },
  ) => {
    const id = world.newId('r')
    const { name, city, county } = province.line(tower.lineId)!
    const photo = (typeItem: string, picType = '2') => ({
      picType,
      typeItem,
      fliePath: `patrol/${id}-${typeItem}`,
      crateTime: signInTime,
    })
    return {
      id,
      person,
      tower,
      kind: '5',
      planId: '',
      taskId: '',
      signInTime,
      distance: 20,
      lng: String(tower.lng),
      lat: String(tower.lat),
      address: `${city.place}市${county.place}${name}${tower.number}附近`,
      content: summaries[tower.index % summaries.length],
      photos: [photo('签到', '1'), photo('杆塔全貌'), photo('绝缘子'), photo('通道环境')],
      defectIds: [],
      dangerIds: [],
      ...overrides,
    }
  }
  // Dangers that a patrol already names are left out below, or two patrols would claim the same
  // find.
  const filed = new Set(patrolsOf(world).flatMap(({ dangerIds }) => dangerIds))
  const rng = random('flights')
  const midnight = new Date().setHours(0, 0, 0, 0)
  /** Most of them lately, some today before now */
  const flightTime = () => {
    // The fourth power crowds the draws towards today: 0.5 gives 3 days, 0.9 gives 39.
    const days = Math.floor(60 * rng() ** 4)
    // Earlier days get an hour from 8 to 17. Today gets 60 to 100 percent of the time since
    // midnight, at 10:00 some moment from 6:00 on, so no flight lies in the future.
    const hours = days ? 8 + 9 * rng() : ((Date.now() - midnight) / 3_600_000) * (0.6 + 0.4 * rng())
    return timeText(-days, midnight + hours * 3_600_000)
  }
  // The order here is free, as the list sorts and `arrival` compares times. Defects qualify while
  // their source has type "1" but no patrol id. Every third walker is considered, and the `index`
  // in `map` counts only those kept, so the kinds "1", "1", "2", "5" repeat evenly.
  return [
    ...defectsOf(world)
      .filter(({ source }) => source.type === '1' && !source.id)
      .map(({ id, reporter, tower, reportedAt, explanation }) =>
        patrol(reporter, tower, reportedAt, { defectIds: [id], content: explanation }),
      ),
    ...dangersOf(world)
      .filter(({ id }) => !filed.has(id))
      .map(({ id, reporter, towers: [tower], reportedAt, explanation }) =>
        patrol(reporter, tower, reportedAt, { dangerIds: [id], content: explanation }),
      ),
    ...province.lines
      .filter((line) => !isBehind(line))
      .map((line) => {
        const pilot = province.people.find(({ team }) => team === line.team)!
        const tower = line.towers[Math.floor(rng() * line.towers.length)]
        return patrol(pilot, tower, flightTime(), { flown: true })
      }),
    ...demoWalkers()
      .filter(({ tower }, index) => index % 3 === 2 && !isBehind(province.line(tower.lineId)!))
      .map(({ person, tower, at }, index) =>
        patrol(person, tower, at, { kind: ['1', '1', '2', '5'][index % 4] }),
      ),
  ]
}
