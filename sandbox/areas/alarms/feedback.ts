/*
 * Serves the feedback on alarms as a history of one alarm or as a page of the alarms pushed to a
 * person, and takes in new entries. Both sides work on the shared lists behind `alarmsOf` and
 * `feedbackOf`, so an inserted entry shows up in the next query. Inserting leaves the alarm's own
 * `state` and `handled` as they were.
 */
import { endpoints, ok, paged, refused, type Services, type World } from '../../kit'
import { province } from '../../province'
import { alarmsOf, feedbackOf, kinds, pictureOf, pushedTo, type Alarm, type Feedback } from './state'
import { contextOf, keysIn } from './rows'

/**
 * The verdict and status come from the feedback, not from `alarm.state`: with no entry the row
 * shows 未处理 and a null status.
 */
const pushedRow = (alarm: Alarm, latest?: Feedback) => ({
  recordid: alarm.id,
  lineName: alarm.device.line.fullName,
  towerBH: alarm.device.tower.number,
  alarmTypeDesc: kinds[alarm.kind],
  alarm_context: contextOf(alarm, (text) => text),
  alarm_picurl: pictureOf(alarm),
  alarm_date: alarm.at,
  dealDesc: latest?.verdict ?? '未处理',
  status: latest?.status ?? null,
})

/** Alarms are pushed to people, who send feedback from the site. */
export function feedback(services: Services, world: World) {
  const { get, post } = endpoints(services, '/kavoSdgz/sdxl/app/feebBack')
  const feedbackOn = (id: string) => feedbackOf(world).filter(({ alarm }) => alarm.id === id)

  get('findAllFeebBack', (fields) => {
    // The entry's own time must follow the spread, or the alarm's time would stay in `alarm_date`.
    if (fields.warn_id)
      return ok(
        feedbackOn(fields.warn_id).map((entry) => ({
          ...pushedRow(entry.alarm, entry),
          alarm_date: entry.at,
          user_name: entry.userName,
          description: entry.description,
          tbBasWarnFeedpics: entry.pictures.map((image_url) => ({ image_url })),
        })),
      )
    const person = province.person(fields.user_id)
    const pushed = person ? pushedTo(alarmsOf(world), person) : []
    // New entries are appended, so the last one is the current verdict.
    return paged(pushed, fields, (alarm) => pushedRow(alarm, feedbackOn(alarm.id).at(-1)))
  })

  post('insertFeebBackInfo', (fields) => {
    const alarm = alarmsOf(world).find(({ id }) => id === fields.warn_id)
    if (!alarm) return refused('告警不存在')
    if (!province.person(fields.user_id)) return refused('上报人不存在')
    if (!['误报', '有隐患', '无隐患'].includes(fields.dealDesc)) return refused('处置类型有误')
    feedbackOf(world).push({
      alarm,
      userId: fields.user_id,
      userName: fields.user_name,
      at: fields.alarm_date,
      verdict: fields.dealDesc,
      status: fields.status,
      description: fields.description,
      pictures: keysIn(fields.alarm_picurl),
    })
    return { ...ok(), code: '200' }
  })
}
