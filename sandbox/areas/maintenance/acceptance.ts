/** Acceptances: the leader of a professional team runs them, and the team closes what was put right. */
import {
  endpoints,
  ok,
  paged,
  photosIn,
  pictureUrl,
  refused,
  timeText,
  type Fields,
  type Services,
  type World,
} from '../../kit'
import type { Person } from '../../province'
import { acceptancesOf, rectificationTexts, type Acceptance, type Rectification } from './state'

/**
 * Walks the known text keys rather than the request, so other fields are ignored and each key is
 * present. A text that the request leaves out becomes empty, also when an existing item is
 * updated.
 */
const textsIn = (fields: Fields) =>
  Object.fromEntries(rectificationTexts.map((key) => [key, fields[key] ?? ''])) as Rectification['texts']
const openIn = ({ items }: Acceptance) => items.filter(({ closed }) => !closed)

export function acceptance(services: Services, world: World) {
  const { post } = endpoints(services, '/mobileBackstage/appAcceptPlan')
  const done = (msg: string) => ok(null, { msg })

  const planOf = (wanted: string) => acceptancesOf(world).find(({ id }) => id === wanted)
  // Requests about an item carry only the item's id, so its plan has to be found through the
  // items.
  const planWith = (item: string) =>
    acceptancesOf(world).find(({ items }) => items.some(({ id }) => id === item))
  const itemOf = (wanted: string) => planWith(wanted)?.items.find(({ id }) => id === wanted)

  /** Changes a plan that still awaits acceptance, where the user's role allows it. */
  function change(
    plan: Acceptance | undefined,
    user: Person,
    roles: string[],
    apply: (plan: Acceptance) => unknown,
  ) {
    // The role is tested first, so a user without the right gets the same answer whether or not
    // the plan exists. A plan that has passed is closed to each change made through this helper,
    // its items included.
    if (!roles.includes(user.role)) return refused('没有操作权限')
    if (!plan) return refused('记录不存在')
    return plan.passed ? refused('该计划已验收') : apply(plan)
  }

  // A user without a city sees the plans of all units. Any `plan_status` other than "1", or none,
  // lists the plans that still await acceptance.
  post('getAcceptPlanList', (fields, { city }) =>
    paged(
      acceptancesOf(world).filter(
        ({ unit, passed }) => (!city || unit === city) && passed === (fields.plan_status === '1'),
      ),
      fields,
      (plan) => ({
        id: plan.id,
        project_name: plan.name,
        remarks: plan.remarks,
        creation_time: plan.created,
        acceptance_times: plan.times,
        todoNum: openIn(plan).length,
        doneNum: plan.items.length - openIn(plan).length,
      }),
    ),
  )
  post('saveAcceptPlan', ({ project_name: name, remarks }, { role, city: unit }) => {
    if (role !== 'ZYBZ') return refused('没有操作权限')
    const fresh = { created: timeText(), times: 0, passed: false, items: [] }
    // The plan belongs to the city of its creator, which is what the list filters by.
    acceptancesOf(world).unshift({ id: world.newId('YS'), name, remarks, unit, ...fresh })
    return done('创建成功')
  })
  post('updatePlanStatus', ({ id, plan_status }, user) =>
    change(planOf(id), user, ['ZYBZ'], (plan) => {
      // Open items block only a pass. Another status leaves the plan waiting but still counts as a
      // round: a plan with two open items goes from `times` 0 to 1 when it's sent back, and to 2
      // when it passes after both are closed.
      if (plan_status === '1' && openIn(plan).length) return refused('尚有未关闭的整改内容')
      Object.assign(plan, { passed: plan_status === '1', times: plan.times + 1 })
      return done('操作成功')
    }),
  )

  post('getAcceptRectificationList', (fields) => {
    const plan = planOf(fields.plan_id)
    if (!plan) return refused('记录不存在')
    // Status "0" narrows the list to open items; any other value lists closed ones as well.
    return paged(
      fields.status === '0' ? openIn(plan) : plan.items,
      fields,
      ({ id, texts, closed, reported }) => ({
        id,
        tower_section: texts.tower_section,
        status_name: closed ? '已整改' : '待整改',
        escalator_name: reported.by,
      }),
    )
  })
  post('getAcceptRectificationInfo', ({ rectification_id }, _user, c) => {
    const item = itemOf(rectification_id)
    if (!item) return refused('记录不存在')
    return ok({
      rectification: {
        ...item.texts,
        escalator_name: item.reported.by,
        report_time: item.reported.at,
        close_user_name: item.closed?.by,
        close_time: item.closed?.at,
      },
      fileList: item.photos.map((key) => ({ file_path: pictureUrl(c, key) })),
    })
  })
  post('saveAcceptRectification', (fields, user) =>
    change(planOf(fields.plan_id), user, ['ZYBZ'], ({ items }) => {
      const [photos, reported] = [photosIn(fields.fileList, 'file_path'), { by: user.name, at: timeText() }]
      items.push({ id: world.newId('ZG'), texts: textsIn(fields), photos, reported })
      return done('新增成功')
    }),
  )
  post('updateRectification', (fields, user) =>
    change(planWith(fields.id), user, ['ZYBZ', 'ZYBY'], () => {
      // `change` has already found the plan through this very id, so the item is there and the
      // assertion holds.
      itemOf(fields.id)!.texts = textsIn(fields)
      return done('修改成功')
    }),
  )
  post('closeRectification', ({ id }, user) =>
    change(planWith(id), user, ['ZYBZ', 'ZYBY'], () => {
      // Closing twice succeeds both times but keeps the first name and time.
      itemOf(id)!.closed ??= { by: user.name, at: timeText() }
      return done('关闭成功')
    }),
  )
}
