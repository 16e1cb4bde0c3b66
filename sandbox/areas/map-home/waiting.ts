/*
 * Answers the map's requests for things still awaiting attention. Alarms, feedback and reports are
 * filtered from the shared ledger that waitingOf returns for the world and renamed to the fields
 * the client reads. The last two endpoints return an empty list with a count drawn from a seeded
 * generator.
 */
import { answers, dayText, ok, paged, timeText, type Paged, type Services, type World } from '../../kit'
import { province } from '../../province'
import { random } from '../../province/random'
import { alarmStates, waitingOf } from './ledger'

/** What waits for somebody, and shows as badges over the map. */
export function waiting(services: Services, world: World) {
  const { get, post } = answers(services).open
  post('kavoSdgz/alarm/algorithmwarn/queryalgorithmlistNew', (asked: Paged) => {
    // Times are compared as text. A missing start is '' and sorts before everything; a missing end
    // is '~', which sorts after any digit, so neither excludes a row.
    const { startTime = '', endTime = '~', deal_status = '', algorithm_types = '' } = asked.params ?? {}
    const types = String(algorithm_types).split(',').filter(Boolean)
    // The end is compared over its own length only: '2026-05-01' still admits an alarm at
    // '2026-05-01 18:30:00'.
    const rows = waitingOf(world).alarms.filter(
      ({ type, state, at }) =>
        at >= String(startTime) &&
        at.slice(0, String(endTime).length) <= String(endTime) &&
        (!deal_status || state === String(deal_status)) &&
        (!types.length || types.includes(type)),
    )
    return paged(rows, asked, ({ id, tower, type, state, at }) => {
      // Every tower in the ledger must belong to a line the province knows, or reading fullName
      // throws.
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

  get('kavoSdgz/sdxl/app/feebBack/findAllFeebBack', ({ user_id }) =>
    ok(
      waitingOf(world)
        .feedback.filter(({ userId }) => userId === user_id)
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

  get('kavoSdgz/report/findPage', ({ beginTime = '', endTime = '~', fileType = '' }) =>
    ok(
      waitingOf(world)
        .reports.filter(
          ({ at, type }) => at >= beginTime && at <= endTime && (!fileType || type === fileType),
        )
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
  // The seed holds year and month, so the count, 1 to 5, stays the same all month.
  post('kavoSdgz/overHaul/faulttripcz/getManualPmsGzInfo', () =>
    counted(`trips ${timeText().slice(0, 7)}`, 5),
  )
  post('kavoDrone/uav/defectSample/getAppSamplePage', () => counted(`samples ${dayText()}`, 4))
}
