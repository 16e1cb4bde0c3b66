/*
 * Lists the recognised alarms, records how one was handled, and derives filter options and an
 * icing list from them. The lists take their alarms from `recognised`, which applies times and
 * kinds, and narrow them afterwards by state, place or device. Handling changes the alarm object
 * inside the shared list, so later lists, counts and statistics see the new state without any
 * copying back.
 */
import {
  endpoints,
  okResult,
  ok,
  paged,
  refused,
  timeText,
  type Paged,
  type Services,
  type World,
} from '../../kit'
import { province } from '../../province'
import { addDictionary } from '../common/dictionary'
import { alarmsOf, alarmStates, damageKinds, isDamage, isFire, kinds, pictureOf, type Alarm } from './state'
import { contextOf, onLine, placeOf, voltagesAmong } from './rows'
import { between } from './times'

/** The state that a `deal_type` leads to */
const stateAfter: Record<string, string> = { 1: '2', 3: '4', 4: '5', 5: '6' }

/** Alarms are listed and handled. */
export function handling(services: Services, world: World) {
  addDictionary(services, '241', Object.values(damageKinds))
  const { get, post } = endpoints(services, '/kavoSdgz/alarm/algorithmwarn')
  const platform = endpoints(services, '/kavoSdgz')

  /** Fires are included only when the request names their kinds. */
  const recognised = ({ startTime, endTime, algorithm_types }: Record<string, unknown>) =>
    alarmsOf(world).filter(
      (alarm) =>
        between(alarm.at, startTime, endTime) &&
        (algorithm_types ? String(algorithm_types).split(',').includes(alarm.kind) : isDamage(alarm)),
    )

  // Takes the full set first and the alarm second, so that the counts describe the device within
  // the requested times and kinds. A device with five such alarms, three of them handled, shows 5
  // and 3 in each of its rows, even when a filter by state leaves only two rows.
  const rowAmong = (all: Alarm[]) => (alarm: Alarm) => {
    const ofDevice = all.filter(({ device }) => device === alarm.device)
    return {
      ...placeOf(alarm.device),
      key_id: alarm.id,
      algorithm_types: kinds[alarm.kind],
      deal_status: alarm.state,
      statusDesc: alarmStates[alarm.state],
      diagnose_time: alarm.at,
      create_time: alarm.at,
      alarm_context: contextOf(alarm),
      alarm_picurl: pictureOf(alarm),
      file_url: pictureOf(alarm),
      transfer_oss: 0,
      disk_path: null,
      warnNum: ofDevice.length,
      dealNum: ofDevice.filter(({ handled }) => handled).length,
    }
  }

  post<Paged>('queryalgorithmlistNew', (body) => {
    const { deal_status, ssds, dydjs, line_id } = body.params ?? {}
    const all = recognised(body.params ?? {})
    const rows = all.filter(
      ({ state, device }) =>
        (!deal_status || state === String(deal_status)) && onLine(device.line, ssds, dydjs, line_id),
    )
    return paged(rows, body, rowAmong(all))
  })

  post('querysameequipwarn', (fields) => {
    const all = recognised(fields)
    // The alarm asked about is left out of the rows but still counts in them: of three alarms on a
    // device, two rows return, each with a `warnNum` of 3.
    const others = all.filter(({ id, device }) => device.code === fields.equip_code && id !== fields.key_id)
    return ok(others.map(rowAmong(all)))
  })

  post('dealalgorithmwarn', ({ algorithm_warn_id, deal_type, iou_value }, user) => {
    const alarm = alarmsOf(world).find(({ id }) => id === algorithm_warn_id)
    if (!alarm) return refused('告警不存在')
    // An alarm is handled once; a second attempt is refused, which keeps the first person and
    // time.
    if (alarm.handled) return refused(`该告警已由${alarm.handled.by.name}处理`)
    // Types 1, 3, 4 and 5 lead to 有隐患, 误报, 无隐患 and 忽略. Type 2 has no entry and is refused here.
    if (!stateAfter[deal_type]) return refused('处理类型有误')
    // Ignoring an alarm needs a ratio strictly between 0 and 1: 0.5 passes, while 0, 1, a missing
    // value and text that is no number are refused. The ratio is checked but not stored.
    if (deal_type === '5' && !(Number(iou_value) > 0 && Number(iou_value) < 1)) return refused('交并比有误')
    Object.assign(alarm, { state: stateAfter[deal_type], handled: { by: user, at: timeText() } })
    return ok(null, { msg: '处理成功' })
  })

  // Finds the alarm by device and exact time text instead of its id. The person's fields are null
  // until it is handled, and a handler without a city counts as 省公司.
  endpoints(services, '/kavoSdgk/disaster').get('getWpEquipAlarmByIdNew', ({ equipId, time }) =>
    okResult(
      alarmsOf(world)
        .filter(({ device, at }) => device.id === equipId && at === time)
        .map(({ id, handled }) => ({
          key_id: id,
          emp_name: handled?.by.name ?? null,
          company: handled ? (handled.by.city?.name ?? '省公司') : null,
          deal_date: handled?.at ?? null,
        })),
    ),
  )

  // A device appears once for each of its alarms. The callers only test for presence or collect
  // cities in a set, so the repeats don't matter.
  const watched = () =>
    alarmsOf(world)
      .filter((alarm) => isDamage(alarm) || isFire(alarm))
      .map(({ device }) => device)
  get('getwarnpicvol', ({ maintenance_id }) => ok(voltagesAmong(watched(), maintenance_id)))
  platform.get('officeExpand/algorithmOfficeList', () => {
    const cities = new Set(watched().map(({ line }) => line.city))
    return ok(province.cities.filter((city) => cities.has(city)).map(({ name, pmsId }) => ({ name, pmsId })))
  })

  platform.get('opticaliceview/iceDataList', (fields) =>
    paged(recognised({ algorithm_types: 'ice' }), fields, (alarm) => {
      // `equip_name` is taken out of the place because this list calls it `equipName`; otherwise
      // the row would carry both. For `instructions`, state 1 gives 0, states 2 and 3 give 2, and
      // the others give 1.
      const { equip_name, ...place } = placeOf(alarm.device)
      return {
        ...place,
        key_id: alarm.id,
        equipName: equip_name,
        aliasName: kinds.ice,
        pic_url: pictureOf(alarm),
        metedate: alarm.at,
        instructions: { 1: '0', 2: '2', 3: '2' }[alarm.state] ?? '1',
        isthickness: alarm.measure,
        alarm_context: contextOf(alarm),
      }
    }),
  )
}
