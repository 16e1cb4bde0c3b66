/*
 * Drives the UAV screens as a user would and checks three things: what is shown, what was sent,
 * and what the sandbox's `world` holds afterwards. Answers are replaced with `answering`, or kept
 * back with `holding` until the test releases or loses them, which is how late and lost answers
 * are staged. An audit leads on to a signature, so many tests pass from the task list to the pad
 * and also look at the drafts that wait in between. The order of steps matters: an answer has to
 * be arranged before the press that asks for it.
 */
import { expect, test } from 'vitest'
import { day } from '@/app/services/dates'
import { readDrafts, stateOf, waitingDrafts } from '@/app/services/drafts'
import { open, openDraft } from '@/app/services/navigation'
import { router } from '@/app/services/router'
import {
  answering,
  button,
  cards,
  choose,
  chooseToday,
  count,
  dispatchTouch,
  goodAnswer,
  holding,
  holdPhone,
  nativeShell,
  networkError,
  openScreen,
  page,
  picturesShown,
  pressBack,
  refused,
  requests,
  seen,
  sent,
  shows,
  sleep,
  told,
  toldOf,
  world,
} from '@/testing'
import { flightPlansOf } from '@sandbox/areas/uav/state'

/**
 * Handed to the tests that walk through several screens or repeat slow steps; the value is in
 * milliseconds, so they get 45 seconds.
 */
const long = { timeout: 45_000 }
/**
 * This user is offered deletion in the task list, whereas `sunyan`, used further down, is not.
 */
const asAuditor = { as: 'chenli' }
const pad = () => page.getByRole('img', { name: '签名区域' })

/** The darkest colour in the picture that was uploaded last */
async function uploadedInk() {
  // `sent` gives the body of the latest matching request, so a test that uploads twice has to look
  // at the first picture before causing the second.
  const picture = await createImageBitmap((await sent('uploadFileToOss')).file)
  const paper = new OffscreenCanvas(picture.width, picture.height).getContext('2d')!
  paper.drawImage(picture, 0, 0)
  const { data } = paper.getImageData(0, 0, picture.width, picture.height)
  let darkest = 0
  // Four bytes make a pixel, and only green, the second, is compared. That is enough here: white
  // has 255, the red ink 10 and black 0. On a blank sheet nothing is below the first pixel, so
  // `darkest` stays 0 and white is returned.
  for (let at = 0; at < data.length; at += 4) if (data[at + 1] < data[darkest + 1]) darkest = at
  // Alpha is included, so a transparent background would not pass for the white one that the tests
  // expect.
  return [...data.slice(darkest, darkest + 4)]
}

/**
 * Returns right after the press, without waiting for an answer, so that callers can hold it, lose
 * it or leave the screen meanwhile. The default card is looked up afresh on each call.
 */
async function reject(card = cards().first()) {
  await card.getByRole('button', { name: '审核', exact: true }).click()
  await page.getByRole('radio', { name: '审核不通过' }).click()
  await button('提交').click()
}

// Follows one plan through four screens. The objects taken from `world` are live: `task.signature`
// is read after signing from the same `task` that was found before it.
test('a plan is entered and audited, its task passed and signed, and the pilot starts it', long, async () => {
  const shell = nativeShell()
  await openScreen('uavPatrolPlan', asAuditor)
  await button('新增').click()
  await choose('运维单位:', '云汉公司')
  await choose('计划类型:', '周期')
  // The dates are still missing, so the form refuses and stays open with the choices made so far;
  // the steps below only add to them.
  await refused('确认', '时间格式不正确')
  await chooseToday('开始时间:')
  await chooseToday('结束时间:')
  await choose('巡视内容:', '红外测温')
  await choose('计划来源:', '月度计划')
  await choose('电压等级:', '220kV')
  await choose('线路:', '220kV城南一线')
  await choose('杆塔:', '#005')
  await button('确认').click()
  await shows('uavPatrolPlan')
  // Relies on the sandbox putting the new plan first in its list.
  const [plan] = flightPlansOf(world)
  const {
    line,
    towers: [tower],
  } = plan
  // The lines are looked up by the company's name, while saving sends codes for the same choices:
  // "云汉公司" becomes `C01`, "红外测温" becomes `3` and "月度计划" becomes `2`.
  expect(await sent('lineVoltage')).toMatchObject({ ywdw: '云汉公司' })
  expect(await sent('th/save')).toMatchObject({
    unit: 'C01',
    flightContent: '3',
    planSource: '2',
    startTime: day(),
    lines: [{ line: line.id, towers: [{ tower: tower.id }] }],
  })

  const card = cards().filter({ hasText: plan.id })
  await card.getByRole('button', { name: '审核' }).click()
  await page.getByRole('radio', { name: '通过', exact: true }).click()
  await button('确认').click()
  await expect.element(card).toHaveTextContent(/已发布.*详情/)
  // A passed plan keeps a single button, the one for its details; audit and deletion are gone.
  expect(card.getByRole('button').elements()).toHaveLength(1)

  await openScreen('uavPatrolTask', asAuditor)
  await page.getByPlaceholder('计划编号').fill(plan.id)
  // Until the filter has narrowed the list to this plan's only task, "审核" would match the buttons
  // of other cards too.
  await expect.poll(() => cards().elements().length).toBe(1)
  await button('审核').click()
  // The checks come one at a time: first the verdict, then the pilot, then the deadline. Each
  // message can appear only once the field before it is filled.
  await refused('提交', '请选择审核状态')
  await page.getByRole('radio', { name: '审核通过' }).click()
  await refused('提交', '请选择飞手')
  await page.getByRole('dialog').getByRole('button', { name: '飞手' }).click()
  await button('赵磊').click()
  await choose('飞机型号', '六旋翼 H6')
  await refused('提交', '请选择截止时间')
  await button(/截止时间/).click()
  // This confirms the date picker as it opened, which gives today, as `task_deadline` shows below;
  // the next press submits the audit.
  await button('确认').click()
  await button('提交').click()
  await shows('autograph')
  const [task] = plan.tasks
  const pilot = world.province.person('zhaolei')!.id
  expect(await sent('auditFlihtTask')).toMatchObject({
    audit_status: '1',
    pms_userId: `PMS${pilot}`,
    flights_user: '赵磊',
    flights_userId: pilot,
    uav_series: '3',
    task_deadline: day(),
    taskIds: [{ taskid: task.id }],
  })

  // One tap is enough to leave ink on the pad, and the ink is black until another is chosen.
  await pad().click()
  await button('确认').click()
  await shows('uavPatrolTask')
  expect(await uploadedInk()).toEqual([0, 0, 0, 255])
  expect(task.signature).toMatch(/^photo\//)
  await expect.element(cards().first()).toHaveTextContent(/赵磊.*审核通过/)
  await expect.element(button('审核')).toBeDisabled()

  await openScreen('poiltTask', { query: { enterType: '1', taskStatus: '1', plan_id: plan.id } })
  await told('无人机周期巡视任务')
  await button('立即巡视').click()
  // The native side takes its arguments by position, so their order is part of the contract. The
  // tower's id stands there twice, and the coordinates go as strings. The outer list holds the
  // calls, so this also proves that there was exactly one.
  expect(shell.called('VPNPlugins.startPoilt')).toEqual([
    [
      plan.id,
      task.id,
      line.id,
      '220kV城南一线',
      '#005',
      tower.id,
      tower.id,
      '220kV',
      '1',
      `${tower.lat}`,
      `${tower.lng}`,
    ],
  ])
  // The last request is the one for the pilot's tasks, so nothing was sent to the services after
  // it when the patrol was started.
  expect(requests.at(-1)?.line).toBe('POST /kavoDrone/flightTask/th/pageAppMyFlightTask')
})

// The verdict and the signature are two requests, and the user may leave during either. A draft
// has to lead back to the step that is still open.
test('leaving costs no signature, and the next order starts blank', long, async () => {
  await openScreen('Index', asAuditor)
  await open('uavPatrolTask')
  // Kept back so that the verdict is answered only when the user is on another screen.
  const audit = holding('auditFlihtTask')
  await reject()
  // Two presses are needed to get from the open dialog back to `Index`.
  await pressBack()
  await pressBack()
  await shows('Index')
  audit.release()
  await told(/^任务审核 .+：审核成功$/)
  // The phone ends the application.
  readDrafts()
  expect(waitingDrafts()).toHaveLength(1)
  await openDraft(waitingDrafts()[0])
  await shows('autograph')
  // The pad learns from the route's query which task it signs; the id is kept to compare with the
  // next one.
  const first = router.currentRoute.value.query.taskId
  // The full list of keys is compared, because a rejection must not carry pilot, aircraft or
  // deadline along.
  expect(Object.keys(await sent('auditFlihtTask')).sort()).toEqual([
    'audit_status',
    'audit_time',
    'connection-from',
    'taskIds',
  ])

  await pad().click()
  const upload = holding('uploadFileToOss')
  await button('确认').click()
  // Leaving before the upload has gone out would test something else, so its request is awaited
  // first.
  await expect.poll(() => count('uploadFileToOss')).toBe(1)
  await pressBack()
  await shows('Index')
  // A lost answer doesn't tell whether the upload arrived. The message says so, and the draft
  // stays for another try.
  upload.lose()
  await toldOf('无人机巡视任务', '网络请求失败，可能已经送达')
  answering('uploadFileToOss', goodAnswer)
  await openDraft(waitingDrafts()[0])
  await pad().click()
  await button('确认').click()
  await shows('uavPatrolTask')
  expect(waitingDrafts()).toEqual([])
  expect(await sent('orderSignature')).toMatchObject({ taskId: first })
  expect(await uploadedInk()).toEqual([0, 0, 0, 255])

  await reject()
  await shows('autograph')
  const second = router.currentRoute.value.query.taskId
  expect(second).not.toBe(first)
  // Confirmed without drawing, on purpose: the blank sheet sent shows that no ink of the first
  // task was carried over to the second.
  await button('确认').click()
  await shows('uavPatrolTask')
  expect(await sent('orderSignature')).toMatchObject({ taskId: second })
  expect(await uploadedInk()).toEqual([255, 255, 255, 255])
})

// Closing the dialog doesn't end the first audit. Its answer is never released, so its draft
// remains "正在提交" while the second one moves on to "尚未签名".
test('an audit needn’t wait for the one before', async () => {
  await openScreen('uavPatrolTask', asAuditor)
  holding('auditFlihtTask')
  await reject()
  await button('关闭').click()
  // Holds for requests from here on; the one already held stays without an answer.
  answering('auditFlihtTask', goodAnswer)
  await reject(cards().nth(1))
  await shows('autograph')
  expect(count('auditFlihtTask')).toBe(2)
  expect(waitingDrafts().map(stateOf).sort()).toEqual(['尚未签名', '正在提交'])
})

// In both cases the user sees the same network error. What differs is whether the verdict had
// reached the service, and so what a second press of "提交" may do.
test.each([
  ['the user’s own leads to the signature', true],
  ['a colleague’s doesn’t', false],
])('of an audit without an answer, %s', long, async (_, arrives) => {
  await openScreen('uavPatrolTask', asAuditor)
  answering('auditFlihtTask', async (request: Request) => {
    // Called for its effect on `world` alone: the verdict is recorded there, then its answer is
    // thrown away.
    if (arrives) await goodAnswer(request)
    return networkError()
  })
  await reject()
  await told('网络请求失败，可能已经送达')
  const { taskIds, audit_time } = await sent('auditFlihtTask')
  const task = flightPlansOf(world)
    .flatMap(({ tasks }) => tasks)
    .find(({ id }) => id === taskIds[0].taskid)!
  // `??=` leaves the user's own verdict alone where it had arrived. Where it hadn't, `admin` has
  // now judged the task in the meantime, and the user must be asked before that is overwritten.
  task.audit ??= { by: world.province.person('admin')!, at: '2026-01-01 08:00:00' }
  answering('auditFlihtTask', goodAnswer)
  await button('提交').click()
  if (arrives) await shows('autograph')
  else await seen('是否再次提交')
  // What had arrived is not sent again, nor over another verdict unasked.
  expect(count('auditFlihtTask')).toBe(1)
  expect((await sent('auditFlihtTask')).audit_time).toBe(audit_time)
  // With the verdict in place the draft has become a signature to give; otherwise it is still an
  // audit to submit.
  expect(waitingDrafts().map(({ title }) => title)).toEqual([arrives ? '任务单签名' : '任务审核'])
})

test(
  'an audit that isn’t submitted names its task, and leads to it wherever it stands in the list',
  long,
  async () => {
    await openScreen('uavPatrolTask', asAuditor)
    answering('auditFlihtTask', networkError())
    // The ninth card, so that the draft has to find its task again somewhere other than at the
    // top.
    await reject(cards().nth(8))
    await told('网络请求失败，可能已经送达')
    const { taskIds } = await sent('auditFlihtTask')
    const { plan, tower } = flightPlansOf(world)
      .flatMap(({ tasks }) => tasks)
      .find(({ id }) => id === taskIds[0].taskid)!

    // Reads the drafts anew, so what follows rests on what was stored and not on the dialog that
    // failed.
    readDrafts()
    await openScreen('waiting', asAuditor)
    await expect.element(cards()).toHaveTextContent(`${plan.line.fullName} ${tower.number}`)
    await cards().click()
    const dialog = page.getByRole('dialog')
    await expect
      .element(dialog)
      .toHaveTextContent(new RegExp(`${plan.line.fullName}.*${tower.number}.*${plan.id}`))
    await expect.element(dialog.getByRole('radio', { name: '审核不通过' })).toBeChecked()
    answering('auditFlihtTask', goodAnswer)
    await button('提交').click()
    // The first press only leads to a question, since the earlier request may have arrived; this
    // second one sends the audit.
    await button('再次提交').click()
    await shows('autograph')
    expect(await sent('auditFlihtTask')).toMatchObject({ taskIds })
    await button('返回').click()
    await shows('uavPatrolTask')
    // After the signature's screen is left, the list must not open the finished audit again.
    await expect.element(dialog).not.toBeInTheDocument()
  },
)

// Each case names a screen, parts of the paths of its audit and of its list, and how a verdict is
// given. Plans need only "确认", as rejection is preset; tasks need a choice and pass by the
// signature before the list is back.
test.each([
  ['uavPatrolPlan', 'auditUavTask', 'plan/th/page', () => button('确认').click()],
  [
    'uavPatrolTask',
    'auditFlihtTask',
    'pageFlightTask',
    async () => {
      await page.getByRole('radio', { name: '审核不通过' }).click()
      await button('提交').click()
      await shows('autograph')
      await button('返回').click()
    },
  ],
])(
  '%s offers no second audit and no deletion until it has been read again',
  long,
  async (name, audit, list, decide) => {
    await openScreen(name, asAuditor)
    await button('审核').first().click()
    let reread: ReturnType<typeof holding>
    // The list is held from within the audit's answer. Held earlier, the first load would hang;
    // held later, the reading that follows the verdict could slip through.
    answering(audit, (request: Request) => {
      reread = holding(list)
      return goodAnswer(request)
    })
    await decide()
    for (const action of ['审核', '删除']) await expect.element(button(action).first()).toBeDisabled()
    // A failed reading must not free the buttons: the rows are still the old ones, and the judged
    // row could be judged or deleted again.
    reread!.lose()
    await told('内容未更新，点击重试')
    await expect.element(button('删除').first()).toBeDisabled()
    answering(list, goodAnswer)
    await button(/点击重试/).click()
    // Waits until no disabled "删除" is left, which happens only after the retry has brought new
    // rows.
    await expect
      .element(page.getByRole('button', { name: '删除', disabled: true }).first())
      .not.toBeInTheDocument()
  },
)

test('a task whose deletion is answered after the user has left and come back leaves the list', async () => {
  await openScreen('uavPatrolTask', asAuditor)
  const deletion = holding('deleteTask')
  await button('删除').first().click()
  await button('确认').click()
  // Leaving and coming back gives the list a fresh reading that still contains the task, because
  // the deletion hasn't been answered.
  await open('Index')
  await open('uavPatrolTask')
  await expect.element(cards().first()).toBeVisible()
  const before = cards().first().element().textContent
  deletion.release()
  // The first card is looked up on each try, since the row that was there goes and another takes
  // its place.
  await expect.poll(() => cards().first().element().textContent).not.toBe(before)
})

test('a plan that did not get through and was cancelled does not come back', async () => {
  // A `TypeError` is what `fetch` rejects with when a request fails, so this counts as a lost
  // connection and not as a refusal.
  answering('th/save', new TypeError('lost'))
  await openScreen('uavPatrolPlan', asAuditor)
  await button('新增').click()
  await page.getByPlaceholder('请输入相关内容').fill('复查')
  await refused('确认', '网络请求失败，可能已经送达')
  await button('取消').click()
  await button('新增').click()
  // Cancelling gives the entry up: a new form must not be filled from the plan that failed.
  await expect.element(page.getByPlaceholder('请输入相关内容')).toHaveValue('')
})

test(
  'a drawing survives a refusal; another ink, "清空" and turning the phone erase it and keep the ink',
  long,
  async () => {
    // Opened without a `taskId`, so that each upload is followed by a refusal. The pad stays on
    // screen and can be sent again and again.
    await openScreen('autograph', asAuditor)
    async function inkSent() {
      // Counted before the press, so that the wait below is for this upload and not satisfied by
      // an earlier one.
      const before = count('uploadFileToOss')
      await button('确认').click()
      await expect.poll(() => count('uploadFileToOss')).toBe(before + 1)
      // "清空" becoming enabled marks the end of the submission; only then can the pad be used for
      // the next step.
      await expect.element(button('清空')).toBeEnabled()
      return uploadedInk()
    }
    const red = () => page.getByRole('radio', { name: '红色' }).click()
    await pad().click()
    await inkSent()
    await told('任务ID为空！')
    // Nothing was drawn since the last upload, so black here means the refusal left the drawing
    // alone.
    expect(await inkSent()).toEqual([0, 0, 0, 255])

    // Choosing red comes first and sets the ink for all three rounds. After each erasure the sheet
    // is white, and the next tap is red again, which shows that clearing and turning keep the
    // colour.
    for (const erase of [red, () => button('清空').click(), () => holdPhone('sideways')]) {
      await erase()
      expect(await inkSent()).toEqual([255, 255, 255, 255])
      await pad().click()
      expect(await inkSent()).toEqual([0xee, 0x0a, 0x24, 255])
    }
    // Uploads succeeded throughout, yet without a task no signature was ordered.
    expect(count('orderSignature')).toBe(0)
  },
)

test('a finger that rests on a button right after the last stroke signs, or clears the pad', async () => {
  await openScreen('autograph', { ...asAuditor, query: { taskId: 'T1' } })
  await expect.element(pad()).toBeVisible()
  const { top } = pad().element().getBoundingClientRect()
  // Draws a stroke, then at once puts the finger on a button and keeps it there. `top` of the
  // button is renamed to `y` because the outer `top` belongs to the pad.
  async function strokeAndRest(name: string) {
    const { left, top: y, width, height } = button(name).element().getBoundingClientRect()
    await dispatchTouch('touchStart', [{ x: 60, y: top + 60 }])
    // Seven moves of 20 to the right and 30 down: from (60, top + 60) the stroke ends at (200, top
    // + 270).
    for (let step = 1; step < 8; step++)
      await dispatchTouch('touchMove', [{ x: 60 + 20 * step, y: top + 60 + 30 * step }])
    await dispatchTouch('touchEnd', [])
    await dispatchTouch('touchStart', [{ x: left + width / 2, y: y + height / 2 }])
    // A rest of 600 ms makes this a long press, which must still count as a press of the button.
    await sleep(600)
    await dispatchTouch('touchEnd', [])
  }
  await strokeAndRest('清空')
  // The refusal keeps the pad open, so the second half can draw on it after the first upload has
  // been examined.
  answering('uploadFileToOss', { code: 500, msg: '存储已满' })
  await button('确认').click()
  await told('存储已满')
  expect(await uploadedInk()).toEqual([255, 255, 255, 255])
  await strokeAndRest('确认')
  // The second upload comes from the resting finger alone; no ordinary click on "确认" follows the
  // stroke.
  await expect.poll(() => count('uploadFileToOss')).toBe(2)
  expect(await uploadedInk()).toEqual([0, 0, 0, 255])
})

test('an untouched audit rejects the plan, and a refusal of audit or deletion is said', async () => {
  await openScreen('uavPatrolPlan', { as: 'sunyan' })
  await choose('计划状态', '未审核')
  await button('审核').first().click()
  // No radio is touched before this press, so the status sent, `2`, is the preset one and stands
  // for rejection.
  await refused('确认', '无权操作该计划')
  const { status, uavPlanId } = await sent('auditUavTask')
  expect(status).toBe('2')

  await button('取消').click()
  answering('plan/delete', { code: 500, msg: '不能删除' })
  await button('删除').first().click()
  // The id comes from the refused audit: both actions use the first card, so the question must
  // name the same plan.
  await page
    .getByRole('dialog')
    .filter({ hasText: new RegExp(`${uavPlanId}\\s+您确认永久删除此巡视计划吗`) })
    .getByText('确认', { exact: true })
    .click()
  await told('不能删除')
})

test('the answer to a verdict leaves the next one open', async () => {
  await openScreen('uavPatrolPlan', asAuditor)
  await choose('计划状态', '未审核')
  await button('审核').first().click()
  await page.getByRole('radio', { name: '通过', exact: true }).click()
  const audit = holding('auditUavTask')
  await button('确认').click()
  // The verdict is already on its way; this only closes its dialog.
  await button('取消').click()
  await button('审核').nth(1).click()
  audit.release()
  await told('审核成功')
  // "不通过" is the preset of a newly opened dialog. Finding it checked shows that the late answer
  // neither closed the second dialog nor carried over the "通过" of the first.
  await expect.element(page.getByRole('radio', { name: '不通过' })).toBeChecked()
})

test('tasks are filtered by a numeric audit status, and deleted only where the service allows it', async () => {
  await openScreen('uavPatrolTask', { as: 'sunyan' })
  // Rows have to be there first, as an empty list would have no "删除" either and the next check
  // would prove nothing.
  await expect.element(cards().first()).toBeVisible()
  await expect.element(button('删除')).not.toBeInTheDocument()

  await openScreen('uavPatrolTask', asAuditor)
  await choose('审核状态', '未审核')
  // `toEqual` is strict about types: the status must go as the number 0, not as "0", while filters
  // that aren't set go as empty strings.
  await expect
    .poll(async () => (await sent('pageFlightTask')).params)
    .toEqual({ ywdwId: '', dydjs: '', line_id: '', audit_status: 0, flights_userId: '', plan_id: '' })
  await button('删除').first().click()
  await expect.element(page.getByRole('dialog')).toHaveTextContent(/ #\d+\s+您确认删除此任务吗/)
  // `refused` presses the button and waits for a message; here the message happens to be one of
  // success.
  await refused('确认', '删除成功')
  const [{ taskid, planId }] = (await sent('deleteTask')).taskIds
  expect(
    flightPlansOf(world)
      .find(({ id }) => id === planId)!
      .tasks.map(({ id }) => id),
  ).not.toContain(taskid)
})

test('who may delete tasks is said by the answer that is shown, not by a late one', async () => {
  // Shadows the imported `page` within this test. The two answers differ only in `auditFlag`: 1
  // allows deletion, 0 doesn't.
  const page = (auditFlag: number) => ({ code: 200, data: { auditFlag, taskData: [{ id: 'T1' }] } })
  const first = holding('pageFlightTask')
  await openScreen('uavPatrolTask', asAuditor)
  await expect.poll(() => count('pageFlightTask')).toBe(1)
  answering('pageFlightTask', page(0))
  await choose('审核状态', '未审核')
  await expect.element(cards().first()).toBeVisible()
  // The older request is answered last and would allow deletion, though the rows shown belong to
  // the newer one.
  first.release(page(1))
  // The absence checked below is already true, so a wrong change needs time to show itself.
  await sleep(200)
  await expect.element(button('删除')).not.toBeInTheDocument()
})

test('flights: today’s at first, on after a page of twelve, and one with its time and pictures', async () => {
  // 12 minutes and 30 seconds, shown as 12.50 minutes.
  const flight = { starttime: '2025-03-05 10:00:00', endtime: '2025-03-05 10:12:30' }
  // The first page has 12 rows although 17 are asked for. A list that took this for its end would
  // never ask for page 2, which is checked at the bottom.
  answering('pagePatrolrecord', async (request: Request) => {
    const length = (await request.json()).pageNo === 1 ? 12 : 0
    // The index serves as id and as number of pictures: `f0` has none, so its pictures aren't even
    // asked for, and `f11` has eleven.
    return { code: 200, data: Array.from({ length }, (_, at) => ({ id: `f${at}`, picCount: at, ...flight })) }
  })
  answering('getUavPic', { code: 200, data: { uavPic: [{ source_url: 'full', source_thumb_url: 'small' }] } })
  const pictures = picturesShown()
  await openScreen('uav', asAuditor)
  await cards().first().click()
  await told('12.50 分钟')
  await told('暂无图片')
  expect(count('getUavPic')).toBe(0)
  expect(await sent('pagePatrolrecord')).toMatchObject({
    pageSize: 17,
    params: { startTime: day(), endTime: day() },
  })
  await pressBack()

  await cards().last().click()
  await button('查看照片1').click()
  await told('下载')
  expect(await sent('getUavPic')).toMatchObject({ uavId: 'f11' })
  // The small picture comes first and the full one after it, in the order in which they were
  // shown.
  await expect.poll(() => pictures().join(' ')).toMatch(/\?imagePath=small .*\?imagePath=full/)
  expect(await sent('pagePatrolrecord')).toMatchObject({ pageNo: 2 })
})

test('the library: no invented totals, a chart for another tower type, and samples by choices and sheet', async () => {
  // Only one of the three kinds gets a number. The other two must show "-" and not 0, which would
  // be a claim about the library.
  answering('getImageTypeCount', { code: 200, data: [{ NAME: '红外', num: 42 }] })
  await openScreen('uavImage', asAuditor)
  await expect
    .element(page.getByRole('tabpanel').first())
    .toHaveTextContent(/可见光样本总数:-.*红外样本总数:42.*变焦样本总数:-/)
  await choose('交流单回直线塔', '直流双回耐张塔')
  await expect.poll(() => sent('getUavPositionDistribution')).toMatchObject({ type: '1', code: '008' })
  // Still one request: another tower type reloads its own chart and leaves the voltage chart
  // alone.
  expect(count('getVoltageDistribution')).toBe(1)

  await page.getByRole('tab', { name: '影像库明细' }).click()
  await choose('电压等级', '220kV')
  await choose('运维单位', '云汉公司')
  await button('筛选').click()
  await page.getByPlaceholder('请输入上传人姓名').fill('赵磊')
  await choose('数据来源', '离线上传')
  // The sheet's fields wait for "确定": "离线上传" is already chosen, but `source` is still empty in the
  // latest request.
  expect(await sent('pageGetDefectData')).toMatchObject({ ywdwId: 'C01', voltageCode: '', source: '' })
  await button('确定').click()
  await expect
    .poll(() => sent('pageGetDefectData'))
    .toMatchObject({ pageSize: '12', userName: '赵磊', source: '2', beginTime: '' })
  await expect.element(cards().first()).toHaveTextContent(/云汉公司.*离线上传.*赵磊/)
})

test('the helicopter’s totals are rounded, and one failed figure leaves the others', async () => {
  // 12.6 has to appear as 13, next to the message of the figure that fails.
  const voltageData = [{ name: '500kV', list: [12.6], color: '#123456' }]
  answering('helicopterYearDistribution', { data: { xAxis: ['2024年'], yAxis: [12.6], voltageData } })
  answering('helicopterQxYh', { code: 500, msg: '服务维护中' })
  await openScreen('helicopter', asAuditor)
  await told('13')
  await told('服务维护中')
  expect(await sent('helicopterYearDistribution')).toEqual({ 'connection-from': 'app', type: '融冰装置' })
})

test('on a small phone the rows of a passed task come into view', async () => {
  await holdPhone('small')
  await openScreen('uavPatrolTask', asAuditor)
  // `disabled: false` skips tasks already judged, whose button is there but can't be pressed.
  await page.getByRole('button', { name: '审核', exact: true, disabled: false }).first().click()
  await page.getByRole('radio', { name: '审核通过' }).click()
  // These rows appear only once the task is passed. On a small screen they could lie below the
  // edge, so nine tenths of each must be visible without scrolling by the test.
  for (const row of [/飞手/, /截止时间/])
    await expect
      .element(page.getByRole('dialog').getByRole('button', { name: row }))
      .toBeInViewport({ ratio: 0.9 })
})
