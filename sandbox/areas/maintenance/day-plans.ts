/** Day plans: arranged by the planner, then carried out, photographed and confirmed on site. */
import { endpoints, dayText, ok, refused, type Fields, type Services, type World } from '../../kit'
import { datesOf, nameOf, projectsOf, type Item, type Project } from './state'

/**
 * Pairs each plan with its item, because a plan doesn't know where it belongs. The pairs hold the
 * stored objects, not copies, so the handlers below change the state through them.
 */
const plansOf = (items: Item[]) => items.flatMap((item) => item.days.map((plan) => ({ item, plan })))
const plansOn = ({ items }: Project, date: string) => plansOf(items).filter(({ plan }) => plan.date === date)

function daysIn(month = '') {
  const [year, number] = month.split('-').map(Number)
  // Day 0 of a month is the last day of the one before, and since Date counts months from 0, the
  // number as written already points one ahead: "2024-02" asks for day 0 of March and gets 29.
  // Without a month the date is invalid, its day NaN, and the list empty.
  const length = new Date(year, number, 0).getDate() || 0
  return Array.from({ length }, (_, index) => `${month}-${String(index + 1).padStart(2, '0')}`)
}

export function dayPlans(services: Services, world: World) {
  const { get, post } = endpoints(services, '/kavoOverhaul')
  const done = (msg: string) => ok(null, { msg })

  const items = () => projectsOf(world).flatMap((project) => project.items)
  // Compares as text, since item ids are stored as numbers while a request may send them as
  // strings.
  const itemOf = (wanted: unknown) => items().find(({ id }) => String(id) === String(wanted))
  const planOf = (id?: string) => plansOf(items()).find(({ plan }) => plan.id === id)
  const withProject = (handler: (project: Project, fields: Fields) => unknown) => (fields: Fields) => {
    const project = projectsOf(world).find(({ id }) => id === fields.engineerId)
    return project ? handler(project, fields) : refused('工程不存在')
  }

  post(
    'dayplan/engineerContentCard',
    withProject((project) =>
      ok(
        project.items.map((item) => ({ contentId: item.id, name: nameOf(item), arranged: item.days.length })),
      ),
    ),
  )
  // This month, the week ahead, and whatever else has a plan
  post(
    'dayplan/engineerContentCardForDate',
    withProject((project) => {
      const ahead = [1, 2, 3, 4, 5, 6, 7].map((days) => dayText(days))
      // The set removes days that fall into more than one group. On 28 June the month gives the
      // 1st to the 30th and the week ahead the 29th to 5 July, so the 29th and 30th would appear
      // twice. Plain sorting puts them in order because year, month and day are zero-padded.
      const dates = [...new Set([...daysIn(dayText().slice(0, 7)), ...ahead, ...datesOf(project)])].sort()
      const plans = (date: string) =>
        plansOn(project, date).map(({ item, plan }) => ({ id: plan.id, name: nameOf(item) }))
      return ok(dates.map((date) => ({ date, plans: plans(date) })))
    }),
  )
  // The fields arrive under the key 0. Without it the empty default leaves all three undefined,
  // and the request is refused instead of failing on the destructuring.
  post<{ 0?: Fields }>('dayplan/saveDayPlan', ({ 0: { id, engineerContentId, workDate } = {} }) => {
    const item = itemOf(engineerContentId)
    if (!item || !id || !workDate) return refused('工程内容不存在')
    if (item.completed) return refused('该工程内容已完工，不能再安排')
    // The id comes from the request, not from the world, so it has to be checked against the plans
    // of all projects. Later calls find a plan by this id alone.
    if (planOf(id)) return refused('日计划已存在')
    item.days.push({ id, date: workDate, done: false, photos: [] })
    return done('安排成功')
  })
  post('dayplan/deleteDayPlan', ({ planId }) => {
    const { item, plan } = planOf(planId) ?? {}
    if (!item || !plan) return refused('日计划不存在')
    // A plan with photos stays even if it was never marked as done, because its photos are stored
    // in it and would go too.
    if (plan.done || plan.photos.length) return refused('该日计划已施工，不能删除')
    item.days.splice(item.days.indexOf(plan), 1)
    return done('删除成功')
  })
  post(
    'dayplan/findAllDaysAndPlans',
    withProject((project, { date: month }) => {
      const plans = (date: string) =>
        plansOn(project, date).map(({ item, plan }) => ({ name: nameOf(item), arranged: Number(plan.done) }))
      // These counts cover the whole project, not the month asked for: with 5 items of which 3
      // have a plan on some day, the result is 3 arranged and 2 unarranged.
      const counts = project.items.length
      const arranged = project.items.filter(({ days }) => days.length).length
      return ok(
        daysIn(month).map((date) => ({ date, dayPlans: plans(date) })),
        { data1: { counts, arranged, unarranged: counts - arranged } },
      )
    }),
  )

  get(
    'overhaul/dayPlanPage',
    withProject((project, { month }) =>
      ok(
        daysIn(month).map((date) => ({
          date,
          dayPlanCardList: plansOn(project, date).map(({ item, plan }) => ({
            dayPlanId: plan.id,
            engineerContentId: item.id,
            workContent: nameOf(item),
            dayPlanWorkDate: date,
            intradayCompleted: Number(plan.done),
            completed: Number(item.completed),
            imgUrlList: plan.photos.map(({ key }) => key),
          })),
        })),
      ),
    ),
  )
  post('overhaul/completeTheDayPlan', ({ dayPlanId }) => {
    const plan = planOf(dayPlanId)?.plan
    if (!plan) return refused('日计划不存在')
    // Today's plan and overdue ones can be completed; only later dates are refused.
    if (plan.date > dayText()) return refused('未到计划施工日期')
    plan.done = true
    return done('当天已完工')
  })
  post('overhaul/completeEngineerContent', ({ id }) => {
    const item = itemOf(id)
    // One finished day is enough, even if other days of the item are still open. The optional call
    // also refuses an unknown item here. Once completed, an item takes no further plans, and its
    // project can't be deleted.
    if (!item?.days.some((plan) => plan.done)) return refused('该工程内容尚未施工')
    item.completed = true
    return done('工程内容已完工')
  })
  get('overhaul/getEngineerContentLocation', ({ engineerContentId }) => {
    const item = itemOf(engineerContentId)
    if (!item) return refused('工程内容不存在')
    return ok({ ssxlmc: item.line.fullName, sbmc: item.where, latitude: item.lat, longitude: item.lng })
  })

  post<{ dayPlanId?: string; imgList?: string[] }>(
    'overhaul/uploadImgList',
    ({ dayPlanId, imgList = [] }) => {
      const plan = planOf(dayPlanId)?.plan
      if (!plan) return refused('日计划不存在')
      // Each upload gets its own file id, so a picture added twice under the same key can be
      // deleted once without losing the other.
      plan.photos.push(...imgList.map((key) => ({ fileId: world.newId('F'), key })))
      return done('上传成功')
    },
  )
  // Of the item, and so of all its plans on these days
  post('overhaul/engineerContentImgList', ({ engineerContentId, startDate, endDate }) =>
    ok(
      (itemOf(engineerContentId)?.days ?? [])
        .filter(({ date }) => date >= startDate && date <= endDate)
        .flatMap(({ photos }) => photos.map(({ fileId, key }) => ({ fileId, imgUrl: key }))),
    ),
  )
  post('overhaul/deleteDayPlanImgByFileId', ({ fileId }) => {
    // The request names only the photo, so the plan that holds it is searched for among all
    // projects.
    const plan = plansOf(items()).find((one) =>
      one.plan.photos.some((photo) => photo.fileId === fileId),
    )?.plan
    if (!plan) return refused('图片不存在')
    plan.photos = plan.photos.filter((photo) => photo.fileId !== fileId)
    return done('删除成功')
  })
}
