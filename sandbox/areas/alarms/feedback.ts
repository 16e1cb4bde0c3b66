import { answers, ok, paged, refused, type Services, type World } from '../../kit'
import { province } from '../../province'
import { alarmsOf, feedbackOf, kinds, pictureOf, pushedTo, type Alarm, type Feedback } from './state'
import { contextOf, keysIn } from './rows'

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

/** Alarms are pushed to people, who answer from the spot. */
export function feedback(services: Services, world: World) {
  const { get, post } = answers(services, '/kavoSdgz/sdxl/app/feebBack')
  const givenOn = (id: string) => feedbackOf(world).filter(({ alarm }) => alarm.id === id)

  get('findAllFeebBack', (asked) => {
    if (asked.warn_id)
      return ok(
        givenOn(asked.warn_id).map((given) => ({
          ...pushedRow(given.alarm, given),
          alarm_date: given.at,
          user_name: given.userName,
          description: given.description,
          tbBasWarnFeedpics: given.pictures.map((image_url) => ({ image_url })),
        })),
      )
    const person = province.person(asked.user_id)
    const pushed = person ? pushedTo(alarmsOf(world), person) : []
    return paged(pushed, asked, (alarm) => pushedRow(alarm, givenOn(alarm.id).at(-1)))
  })

  post('insertFeebBackInfo', (sent) => {
    const alarm = alarmsOf(world).find(({ id }) => id === sent.warn_id)
    if (!alarm) return refused('告警不存在')
    if (!province.person(sent.user_id)) return refused('上报人不存在')
    if (!['误报', '有隐患', '无隐患'].includes(sent.dealDesc)) return refused('处置类型有误')
    feedbackOf(world).push({
      alarm,
      userId: sent.user_id,
      userName: sent.user_name,
      at: sent.alarm_date,
      verdict: sent.dealDesc,
      status: sent.status,
      description: sent.description,
      pictures: keysIn(sent.alarm_picurl),
    })
    return { ...ok(), code: '200' }
  })
}
