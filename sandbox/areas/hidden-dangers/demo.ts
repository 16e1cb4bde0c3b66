/** The hidden dangers that the stand-in begins with. */
import { leaderOf, picker, random, timeText } from '../../kit'
import { province } from '../../province'
import type { Line, Person } from '../../province/types'
import type { Danger, DangerStatus, Order, Step, Voucher } from './types'
import { camerasNear, dangerTypes } from './library'

/** By big type: how it is reported, what is done about it, and how it ends */
const texts: Record<string, { found: string[]; measures: string; ended: string }> = {
  1: {
    found: ['线路下方土方施工，已签安全告知书', '边线外 20 m 有作业机械，已设限高≤4m标识'],
    measures: '已向施工单位交底，装设限高架，作业时安排专人监护。',
    ended: '施工已结束，机械全部撤场。',
  },
  2: {
    found: ['大风天气易被卷起，已要求加固', '距边线约 15 m，已告知户主清理'],
    measures: '已督促户主压实加固，大风前后各特巡一次。',
    ended: '易飘浮物已全部清除。',
  },
  3: {
    found: ['距下导线约 6 m，年内需修剪', '长势较快，已列入修剪计划'],
    measures: '已与户主商定赔偿，分批砍伐超高树竹，净空须≥7m。',
    ended: '超高树竹已砍伐，复测净空距离合格。',
  },
  4: {
    found: ['已设禁止垂钓标识', '周末垂钓人员较多，已联系管理单位'],
    measures: '线下岸边加装围栏。',
    ended: '围栏与警示牌齐全，线下已无垂钓点。',
  },
  5: {
    found: ['距杆塔约 10 m，已联系村委清理', '祭扫期间安排蹲守'],
    measures: '已清理塔基周围可燃物，开辟 10 m 防火隔离带。',
    ended: '可燃物已清运，隔离带验收合格。',
  },
}

/** The fields that only the form of one big type has */
const extraFields: Record<string, (keeper: Person) => object> = {
  // Types 2 and 3 have no entry; the optional call in `dangerFrom` then gives undefined, and
  // spreading that adds no fields.
  1: () => ({
    owner_unit: '城市建设投资公司',
    owner: '周建国',
    owner_phone: '15400090001',
    contact_unit: '路桥工程三公司',
    contact: '马志强',
    contact_phone: '15400090002',
    driverList: [{ mechanical_type: '25 t 汽车吊', driver_name: '何大勇', driver_phone: '15400090003' }],
  }),
  4: () => ({
    contact: '田有福',
    contact_phone: '15400090004',
    span_distance: '11.5',
    span_claim: 2,
    warn_name: '原有警示牌字迹褪色',
    warn_number: '4',
    warn_measures: '更换并增设警示牌',
  }),
  // `dangerFrom` passes the line's leader as the keeper, not the person who reported the danger.
  5: (keeper) => ({
    position: '村北山坡',
    danger_describe: '塔基附近可燃物较多',
    time_interval: '春节、清明及秋收后',
    involve_unit: '村民委员会',
    line_duty_user: keeper.name,
    line_duty_userPhone: keeper.mobile,
    government_user: '林业站 袁平',
  }),
}

/**
 * The few facts that set a danger apart. `dangerFrom` derives everything else from them, for the
 * chosen and the scattered dangers alike.
 */
interface Seed {
  id: string
  line: Line
  /** Index of its first tower in the line */
  start: number
  type: (typeof dangerTypes)[number]
  status: DangerStatus
  /** Days since it was found */
  age: number
  /**
   * Left undefined when no rectification was ordered; both lists set it for status "2" alone.
   */
  order?: Order['status']
}

/** Up to three on a line, the closed ones months back; the demonstration team has every type and every state. */
export function demoDangers(): Danger[] {
  const rng = random('hidden dangers')
  const pick = picker(rng)
  const scattered = province.lines.flatMap((line) =>
    Array.from({ length: Math.floor(rng() * 4) }, (_, index): Seed => {
      // Repeated entries are weights: three in seven are "2", two in seven are "4", and "1" and
      // "3" have one in seven each.
      const status = pick(['1', '2', '2', '2', '3', '4', '4'] as const)
      // The start stops one short of the last tower, as a danger spans two. The least age for each
      // status exceeds the day of its last step, so nothing happens in the future: closing comes
      // on day 12 and needs 14 days, an order ends on day 5 and needs 6.
      return {
        id: `H${line.id.slice(1)}${index + 1}`,
        line,
        start: Math.floor(rng() * (line.towers.length - 1)),
        type: pick(dangerTypes),
        status,
        age:
          { 1: 0, 2: 6, 3: 12, 4: 14 }[status] + Math.floor(rng() * { 1: 3, 2: 40, 3: 30, 4: 150 }[status]),
        order: status === '2' ? pick([undefined, undefined, '0', '1', '2'] as const) : undefined,
      }
    }),
  )

  // Devices on the last tower are left out, because the danger also takes the tower after the
  // device's own.
  const watched = province.devices.filter(
    ({ type, line, tower }) =>
      type === '010' && line.team === province.person('zhaolei')!.team && tower !== line.towers.at(-1),
  )
  // The second figure is an index into `dangerTypes`, not a type's id. Ages must leave room for
  // the steps of the status, as they do for the scattered dangers.
  const shown: [status: DangerStatus, type: number, age: number, order?: Order['status']][] = [
    ['1', 0, 0],
    ['2', 0, 9, '0'],
    ['2', 1, 12, '1'],
    ['2', 2, 16, '2'],
    ['2', 3, 21],
    ['2', 4, 27],
    ['3', 2, 33],
    ['4', 2, 58],
  ]
  const own = shown.map(([status, type, age, order], index): Seed => {
    // Goes round the devices again when there are fewer than the entries above. There must be at
    // least one, or the destructuring fails.
    const { line, tower } = watched[index % watched.length]
    return { id: `HD${index + 1}`, line, start: tower.index, type: dangerTypes[type], status, age, order }
  })
  // `map` hands the position over as `serial`, which ends the numbers of orders and vouchers. With
  // the chosen dangers first, theirs do not depend on how many are scattered.
  return [...own, ...scattered].map(dangerFrom)
}

/** A danger with all that has happened to it up to its state */
function dangerFrom({ id, line, start, type, status, age, order }: Seed, serial: number): Danger {
  // Seeded with the danger's own id, so its details do not depend on the other dangers. The order
  // of draws still matters within it; the voucher draws last, so having one or not changes nothing
  // else.
  const rng = random(id)
  const pick = picker(rng)
  const text = texts[type.id]
  const towers = line.towers.slice(start, start + 2)
  const reporter = pick(province.people.filter(({ team }) => team === line.team))
  const leader = leaderOf(line)
  const explanation = pick(text.found)
  const smallType = pick(type.smallTypes)

  const midnight = new Date().setHours(0, 0, 0, 0)
  // An older danger was found between 8:00 and 17:00. One found today falls at 60 to 90 % of the
  // time since midnight, so it is not ahead of the clock. Each further day adds 431 seconds, which
  // gives the steps different times of day: 12 days add about 86 minutes.
  const hour = age ? (8 + 9 * rng()) * 3_600_000 : (Date.now() - midnight) * (0.6 + 0.3 * rng())
  /** So many days after it was found */
  const after = (days: number) => timeText(days - age, midnight + hour + days * 431_000)
  const pictures = (name: string, length: number) =>
    Array.from({ length }, (_, index) => `danger/${id}-${name}${index + 1}`)
  // The day is part of the photo keys, which keeps those of different steps apart, as in
  // HD1-day2-1.
  const step = (days: number, kind: string, person: Person, content: string, photos = 0): Step => ({
    kind,
    person,
    at: after(days),
    content,
    photos: pictures(`day${days}-`, photos),
  })
  // Letters, the eight digits of the day and the serial from 1, padded to three digits: serial 4
  // ends in 005.
  const numbered = (letters: string, days: number) =>
    `${letters}${after(days).slice(0, 10).replaceAll('-', '')}${String(serial + 1).padStart(3, '0')}`

  // Each city with a danger needs a person in this role; without one the steps that the auditor
  // signs would have no person.
  const auditor = province.people.find(({ city, role }) => city === line.city && role === 'DSGSSDLD')!
  // Being past the first status opens the investigation, the cameras and, for type 3, the voucher.
  const controlled = status !== '1'
  const voucher = (): Voucher => ({
    id: `V${id}`,
    number: numbered('BX', 4),
    person: reporter,
    at: after(4),
    payee: {
      head_of_household: pick(['田有福', '何长青', '罗桂兰']),
      telephone: '15400090005',
      id_number: '990101196804120018',
      bank_deposit: '农村信用社城关分社',
      card_number: '9900000000001234567',
    },
    trees: [{ tree_type: smallType.name, tree_num: String(5 + Math.floor(rng() * 40)), unit_price: '35.5' }],
    photos: pictures('voucher', 2),
  })
  // This `status` is the order's and hides the danger's. "0" leaves the history empty, "1" adds
  // the reply, and "2" puts the approval before that reply; the filter removes the false entries.
  const rectification = (status: Order['status']): Order => ({
    id: `O${id}`,
    number: numbered('DC', 3),
    at: after(3),
    status,
    tower: towers[0],
    teamId: line.team.id,
    content: '现场警示标识不足，管控措施未落实，请三日内整改。',
    photos: pictures('order', 2),
    history: [
      status === '2' && step(5, '', auditor, '整改到位，同意办结。', 1),
      status !== '0' && step(4, '', leader, '已补装警示牌，并落实专人巡查。', 2),
    ].filter((one) => one !== false),
  })

  // The history runs from the latest step to the first, which the counts in portrait.ts rely on
  // when they read the closing time from entry 0. Statuses are compared as text, which holds while
  // they have one digit: "3" and "4" pass `> '2'`, so a closed danger has all five steps.
  return {
    id,
    towers,
    reporter,
    reportedAt: after(0),
    status,
    grade: pick(['1', '1', '1', '2', '2', '3']),
    bigType: { id: type.id, name: type.name },
    smallType,
    explanation,
    flood: rng() < 0.15,
    source: pick(['1', '1', '1', '2', '3']),
    address: `${line.county.place}${line.name}${towers[0].number}附近`,
    photos: pictures('', 2).map((key) => ({ id: key, key, at: after(0) })),
    history: [
      status === '4' && step(12, '闭环通过', auditor, '现场照片清楚，同意闭环。'),
      status > '2' && step(10, '申请关闭', reporter, text.ended, 2),
      controlled && step(2, '现场管控', reporter, text.measures, 1),
      controlled && step(1, '归档', leader, '情况属实，纳入管控。'),
      step(0, '隐患上报', reporter, explanation),
    ].filter((one) => one !== false),
    investigation: controlled
      ? {
          Invest_date: after(1),
          govern_time: after(2),
          govern_measures: text.measures,
          ...extraFields[type.id]?.(leader),
        }
      : undefined,
    cameras: controlled
      ? camerasNear(towers, 0).map((device) => ({ id: `${id}-${device.code}`, device }))
      : [],
    vouchers: controlled && type.id === '3' ? [voucher()] : [],
    orders: order ? [rectification(order)] : [],
  }
}
