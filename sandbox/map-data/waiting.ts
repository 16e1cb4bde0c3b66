/*
 * Draws up a starting set of alarms, feedback and reports, and answers the queries that list or
 * count them. `createWaiting` builds the set, and `waiting` reads it from `world.waiting` at each
 * request, so a change made there shows in the next answer. Feedback points at the alarm objects
 * themselves instead of copying them. Faults and drone findings have no records here; their counts
 * are drawn when asked for.
 */
import { ok } from '../app'
import { province } from '../province'
import { random } from '../province/random'
import type { Tower } from '../province/types'
import { pageOf, timeText, type World } from '../world'
import type { Answer } from './answer'

/**
 * What waits for somebody, and shows as badges over the map: alarms of the cameras, feedback that a user owes, warning
 * reports, faults and what drones found. Their states are kept here; whoever handles one changes it.
 */
export interface Alarm {
  id: string
  tower: Tower
  /** "9" and "10" are mountain fires */
  type: string
  /** A key of `alarmStates` */
  state: string
  at: string
}

export const alarmStates: Record<string, string> = {
  1: '未处理',
  2: '有隐患',
  3: '隐患消除',
  4: '误报',
  5: '无隐患',
  6: '忽略',
}

export interface Feedback {
  alarm: Alarm
  userId: string
  /** "未处理", "误报", "有隐患", "无隐患" */
  deal: string
}

export interface Report {
  id: string
  name: string
  /** "2" 雨雪冰冻灾害预报, "3" 覆冰舞动预报, "4" 气象专报 */
  type: string
  at: string
  read: boolean
}

export function createWaiting() {
  const chance = random('waiting')
  const pick = <T>(from: readonly T[]) => from[Math.floor(chance() * from.length)]
  /** So many days ago; what is of today lies before now. */
  const ago = (days: number) => {
    // Up to 0.3 days, or 7.2 hours, may reach into yesterday: at 03:00 that gives 19:48 of the day
    // before, and the first second of today is used in its place.
    const time = timeText(-days)
    return days >= 1 || time.slice(0, 10) === timeText().slice(0, 10)
      ? time
      : `${timeText().slice(0, 10)} 00:00:01`
  }
  const towers = province.devices.filter(({ type }) => type === '010').map(({ tower }) => tower)

  // The first 14 alarms are of today and the others 1 to 31 days old. `feedback` takes the same
  // first 14, so the two numbers must change together. Only today's alarms can draw state "1"; the
  // older ones have all been dealt with.
  const alarms = Array.from({ length: 90 }, (_, index): Alarm => {
    const days = index < 14 ? chance() * 0.3 : 1 + chance() * 30
    return {
      id: `A${String(index + 1).padStart(4, '0')}`,
      tower: pick(towers),
      type: pick(['1', '1', '2', '3', '4', '9', '10']),
      state: days < 1 ? pick(['1', '1', '2', '4', '5']) : pick(['2', '3', '3', '4', '5', '6']),
      at: ago(days),
    }
  })
  // Each person with a role gets each of today's alarms with a chance of 1 in 5, so somebody may
  // have none.
  const feedback = province.people.flatMap((person): Feedback[] =>
    person.role || person.roleName
      ? alarms
          .slice(0, 14)
          .filter(() => chance() < 0.2)
          .map((alarm) => ({ alarm, userId: person.id, deal: pick(['未处理', '未处理', '误报', '有隐患']) }))
      : [],
  )
  // Going back half a day per report gives about two a day, those with an even index in the
  // afternoon and the odd ones in the morning. The first five are unread.
  const reports = Array.from({ length: 12 }, (_, index): Report => {
    const type = pick(['2', '3', '4'])
    const at = `${timeText(-index / 2).slice(0, 10)} ${index % 2 ? '07:30:00' : '16:30:00'}`
    const name = { 2: '雨雪冰冻灾害预报', 3: '覆冰舞动预报', 4: '气象专报' }[type]!
    return { id: `R${index + 1}`, name: `${name}（${at.slice(5, 10)}）`, type, at, read: index > 4 }
  })
  return { alarms, feedback, reports }
}

interface Paged {
  pageNo?: number
  pageSize?: number
  params?: Record<string, string | number | undefined>
}

export function waiting(answer: Answer, world: World) {
  /** A page of rows under the count of all */
  const listed = <T>(rows: T[], { pageNo, pageSize }: Paged, make: (row: T) => object) =>
    ok(pageOf(rows, pageNo, Number(pageSize) || 10).map(make), { count: rows.length })

  answer('/kavoSdgz/alarm/algorithmwarn/queryalgorithmlistNew', (fields) => {
    const asked = fields as unknown as Paged
    // Missing bounds leave the range open, because times are compared as text: an empty string
    // sorts before any time and `~` after any digit.
    const { startTime = '', endTime = '~', deal_status = '', algorithm_types = '' } = asked.params ?? {}
    const types = String(algorithm_types).split(',').filter(Boolean)
    // Cutting `at` to the length of `endTime` makes the end inclusive at the precision that was
    // sent: a bare day of ten characters takes in an alarm at 18:00 of that day.
    const rows = world.waiting.alarms.filter(
      ({ type, state, at }) =>
        at >= String(startTime) &&
        at.slice(0, String(endTime).length) <= String(endTime) &&
        (!deal_status || state === String(deal_status)) &&
        (!types.length || types.includes(type)),
    )
    return listed(rows, asked, ({ id, tower, type, state, at }) => {
      // The assertion holds as long as each tower's `lineId` names a line of the province.
      const line = province.line(tower.lineId)!
      return {
        key_id: id,
        line_name: line.fullName,
        tower_name: tower.number,
        maintenance_name: line.city.name,
        algorithm_types: type,
        deal_status: state,
        statusDesc: alarmStates[state],
        diagnose_time: at,
        create_time: at,
        file_url: `alarm/${id}`,
        transfer_oss: 0,
      }
    })
  })

  answer('/kavoSdgz/sdxl/app/feebBack/findAllFeebBack', ({ user_id }) =>
    ok(
      world.waiting.feedback
        .filter(({ userId }) => userId === user_id)
        .map(({ alarm, deal }) => ({
          recordid: alarm.id,
          lineName: province.line(alarm.tower.lineId)!.fullName,
          towerBH: alarm.tower.number,
          alarm_date: alarm.at,
          alarm_picurl: `alarm/${alarm.id}`,
          dealDesc: deal,
        })),
    ),
  )

  answer('/kavoSdgz/report/findPage', ({ beginTime = '', endTime = '~', fileType = '' }) =>
    ok(
      world.waiting.reports
        .filter(({ at, type }) => at >= beginTime && at <= endTime && (!fileType || type === fileType))
        .map(({ id, name, type, at, read }) => ({
          keyId: id,
          fileName: name,
          fileType: type,
          createTime: at,
          remark: read ? '1' : '',
        })),
    ),
  )

  /** Only how many there are: a few faults a month, a few findings a day. */
  const counted = (name: string, most: number) => ({
    ...ok([]),
    count: 1 + Math.floor(random(name)() * most),
  })
  // The month is part of the name, so the count, from 1 to 5, stays the same until the next month
  // begins.
  answer('/kavoSdgz/overHaul/faulttripcz/getManualPmsGzInfo', () =>
    counted(`trips ${timeText().slice(0, 7)}`, 5),
  )
  answer('/kavoDrone/uav/defectSample/getAppSamplePage', () =>
    counted(`samples ${timeText().slice(0, 10)}`, 4),
  )
}
