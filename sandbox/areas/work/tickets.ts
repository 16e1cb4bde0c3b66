/*
 * Turns works into the rows, details and pictures of the ticket endpoints, and filters them by the
 * request's fields. For findOther, SOURCE selects a row format and the first tests; workFilter
 * then applies the filters that the lists share, and paged gets what is left together with the row
 * function. getPageInfo goes the same way with a fixed choice of tickets. The row builders stack,
 * shared inside siteRow and siteRow inside ticketRow, so a field added low down appears in each
 * format above it.
 */
import { endpoints, dayText, ok, paged, refused, type Fields, type Services, type World } from '../../kit'
import {
  atWorkIn,
  daysOfType,
  hasTicket,
  isSite,
  plannedIn,
  riskNames,
  ticketTypes,
  workAreaOf,
  worksOf,
  type Days,
  type Work,
} from './state'

/** The filter's codes count from "01", those of a row from "00". */
const filterCode = (risk: number) => `0${risk + 1}`
/**
 * Nights count too: from 08:00 to 18:00 on the next day is 34 hours.
 */
const hoursOf = ({ planned: [start, end] }: Work) => (Date.parse(end) - Date.parse(start)) / 3_600_000
/**
 * Several states share a code, so a state cannot be read back from jhzt.
 */
const planStates = { 计划: '1', 审核未通过: '1', 审核通过: '2', 开工: '2', 收工: '2', 完工: '3', 已取消: '4' }

const shared = (work: Work) => ({
  id: work.id,
  NAME: work.line.city.name,
  jhzt: planStates[work.state],
  dwfx: `0${work.risk}`,
})

const planRow = (work: Work) => ({
  ...shared(work),
  bzbmmc: '输电运检中心',
  gzdd: work.place,
  gznr: work.content,
  jhkgsj: work.planned[0],
  jhwgsj: work.planned[1],
  gzph: work.number,
  dydj: work.line.voltage.name,
  gzxz: work.nature,
})

/**
 * A missing actual time becomes null, because a key with undefined would drop out of the JSON.
 */
const siteRow = (work: Work) => ({
  ...shared(work),
  cityname: work.line.city.name,
  name: work.line.city.name,
  workername: work.leader,
  place: work.place,
  content: work.content,
  planstarttime: work.planned[0],
  planendtime: work.planned[1],
  factstarttime: work.actual[0] || null,
  factendtime: work.actual[1] || null,
})

/**
 * A team stands for up to eight workers: 8 make one team, 9 make two.
 */
const ticketRow = (work: Work) => ({
  ...siteRow(work),
  countyname: work.line.county.name,
  workareaname: workAreaOf(work),
  teamname: work.line.team.name,
  teamnumber: Math.ceil(work.workers / 8),
  workernumber: work.workers,
  duration: hoursOf(work),
  workno: work.number,
  tickettype: ticketTypes[work.type],
})

const picturesOf = (work: Work, kind: string, count: number, cjsj: string) =>
  Array.from({ length: count }, (_, index) => ({ url: `work/${work.id}/${kind}${index + 1}.jpg`, cjsj }))

function detailOf(work: Work) {
  // Counts three days back from the planned start or from now, whichever is earlier, so a work
  // still ahead gets no survey in the future.
  const surveyed = `${dayText(-3, Math.min(Date.now(), Date.parse(work.planned[0])))} 10:20:00`
  // Keys that are undefined vanish from the JSON: from risk 3 on pic1 is absent, whereas fbdw and
  // sjrs stay as null.
  return {
    gzph: work.number,
    pz: ticketTypes[work.type],
    gq: workAreaOf(work),
    gzzt: work.state,
    jhkgsj: work.planned[0],
    jhwgsj: work.planned[1],
    sjkgsj: work.actual[0],
    sjwcsj: work.actual[1],
    zyfx: riskNames[work.risk],
    fxys: work.hazards,
    sftd: work.powerCut ? '是' : '否',
    sgs: work.line.city.name,
    xgs: work.line.county.name,
    recordPosition: work.line.team.name,
    gzdd: work.place,
    gznr: work.content,
    zycxsj: hoursOf(work),
    fzr: work.leader,
    sb: work.line.fullName,
    sbycbb: '无',
    zylb: '输电',
    dydj: work.line.voltage.name,
    fbdw: work.risk < 2 ? '云岭送变电工程公司' : null,
    xckcbh: `KC${work.id.slice(1)}`,
    sjrs: isSite(work) ? work.workers : null,
    pic2: picturesOf(work, 'survey', 3, surveyed),
    // Small jobs need no written measures.
    pic1: work.risk < 3 ? picturesOf(work, 'measures', 2, surveyed) : undefined,
  }
}

/** For plans, a range that the user has chosen takes the place of the day or the week. */
function planDays({ STATUS, JHKGSJ, JHWGSJ, beginTime1 }: Fields): Days {
  // Leaves the days to workFilter, which tests beginTime1 and endTime1 for every list.
  if (beginTime1 || STATUS === '2') return []
  return STATUS === '1' ? [JHKGSJ, JHWGSJ] : daysOfType(0)
}

/** The row format and the filters of each `SOURCE` */
const sources: Record<
  string,
  (fields: Fields) => [row: (work: Work) => object, ...tests: ((work: Work) => boolean)[]]
> = {
  0: (fields) => [planRow, plannedIn(planDays(fields))],
  // inState is declared further down; that works because this function runs at a request, after
  // the module has loaded.
  1: ({ FACTSTARTTIME, FACTENDTIME, STATUS }) => [
    ticketRow,
    hasTicket,
    plannedIn([FACTSTARTTIME, FACTENDTIME]),
    inState(STATUS),
  ],
  // Sites are chosen by the days of actual work, tickets above by their planned days.
  2: ({ FACTSTARTTIME, FACTENDTIME, STATUS }) => [
    siteRow,
    isSite,
    atWorkIn([FACTSTARTTIME, FACTENDTIME]),
    inState(STATUS),
  ],
  4: ({ beginTime, endTime }) => [siteRow, ({ risk }) => risk < 2, plannedIn([beginTime, endTime])],
}

const inState = (state?: string) => (work: Work) => !state || work.state === state

/**
 * An empty filter passes every work, and the filters given must all hold. SOURCE only decides the
 * wording expected in SFTD; powerCut as a number picks the second word of the pair when true. A
 * work of risk 0 answers to DWFX "01".
 */
const workFilter =
  ({ CITYNAME, DWFX, DYDJ, TICKETTYPE, SFTD, SOURCE, ...ranges }: Fields) =>
  (work: Work) =>
    (!CITYNAME || CITYNAME === work.line.city.name) &&
    (!DWFX || DWFX === filterCode(work.risk)) &&
    (!DYDJ || DYDJ === work.line.voltage.name) &&
    (!TICKETTYPE || TICKETTYPE === ticketTypes[work.type]) &&
    (!SFTD || SFTD === (SOURCE === '0' ? ['N', 'Y'] : ['不停电', '停电'])[Number(work.powerCut)]) &&
    plannedIn([ranges.beginTime1, ranges.endTime1])(work) &&
    atWorkIn([ranges.beginTime2, ranges.endTime2])(work)

/** The lists of plans, tickets and sites, their filters' options, and one work's detail. */
export function tickets(services: Services, world: World) {
  const { get, post } = endpoints(services, '/kavoSdgz/overHaul/workTicket')
  // An unknown id gives an empty list, so the endpoints below answer with no entries and do not
  // refuse.
  const withId = (id: string) => worksOf(world).filter((work) => work.id === id)

  get('findOther', (fields) => {
    if (!sources[fields.SOURCE]) return refused('数据来源不正确')
    // The first entry is the row format, the rest are tests that must all pass.
    const [row, ...tests] = sources[fields.SOURCE](fields)
    const works = worksOf(world).filter((work) => tests.every((test) => test(work)))
    return paged(works.filter(workFilter(fields)), fields, row)
  })

  get('getPageInfo', (fields) => {
    // Here one text carries both days: ten characters, one separator that is skipped, then the
    // last day. WORKNO holds a state, not a number.
    const { FACTSTARTTIME: range = '', WORKNO } = fields
    const works = worksOf(world).filter(hasTicket).filter(inState(WORKNO)).filter(workFilter(fields))
    // The type must come after the spread to replace the name from ticketRow with a number counted
    // from 1.
    const row = (work: Work) => ({ ...ticketRow(work), tickettype: work.type + 1, status: work.state })
    return paged(works.filter(plannedIn([range.slice(0, 10), range.slice(11)])), fields, row)
  })

  get('findNewWorkInfo', ({ id }) => ok(withId(id).map(detailOf)))
  get('getWorkinfoPic', ({ id }) =>
    ok(
      withId(id)
        .filter(isSite)
        .flatMap((work) => picturesOf(work, 'site', 5, work.actual[0])),
    ),
  )

  // Old plans name no voltage.
  post('getworkdydj', () =>
    ok([...world.province.voltages.map(({ name }) => ({ dydj: name })), { dydj: '' }]),
  )
  // Offers the codes that workFilter compares with DWFX, so both must go through filterCode.
  endpoints(services, '/kavoSdgz').both('index/secondfloor/workPlanSelect', () =>
    ok(riskNames.map((value, risk) => ({ name: filterCode(risk), value }))),
  )
}
