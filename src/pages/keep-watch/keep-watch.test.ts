/*
 * Plays the life of a watch through its screens: planning, changing, ending, deleting, reporting
 * from the site and searching the records. The tests act through the page as a user would, then
 * compare the requests sent, and often the sandbox's world, with what was entered. Many of them
 * hold back, lose or replace an answer of the service, and such a hold has to be set before the
 * tap that sends the request. Others move the clock or read the drafts again, to see what outlasts
 * a failure or a restart.
 */
import { expect, test, vi } from 'vitest'
import { dangersOf } from '@sandbox/areas/hidden-dangers/state'
import { statusOf, watchesOf } from '@sandbox/areas/keep-watch/state'
import { day, dayAfter } from '@/app/services/dates'
import { readDrafts, waitingDrafts } from '@/app/services/drafts'
import { open } from '@/app/services/navigation'
import {
  answering,
  arrivesUnanswered,
  button,
  camera,
  card,
  checkbox,
  choose,
  count,
  fieldWith,
  holding,
  nativeShell,
  openScreen,
  page,
  photograph,
  picturesShown,
  pressBack,
  refused,
  seen,
  sent,
  shows,
  sleep,
  success,
  tab,
  tapTwice,
  told,
  world,
} from '@/testing'

/**
 * Gives the labels of the ticked boxes in page order, "全选" included. It reads the page once
 * without waiting, so most callers poll it.
 */
const ticked = () =>
  page
    .getByRole('checkbox', { checked: true })
    .elements()
    .map((one) => one.textContent!.trim())
/**
 * Groups count from 0: in the planning form the rules come first and the persons of the chosen
 * team second.
 */
const tickAll = (group: number) => checkbox('全选').nth(group).click()

/**
 * Status "1" is a watch that has not started, found on the list as it opens; "2" is one under
 * "进行中". The result is the live object of the sandbox, so changing it changes what the service
 * answers next.
 */
const ownWatch = (status: string) =>
  watchesOf(world).find((watch) => watch.team.id === 'C0111' && statusOf(watch) === status)!
const idOf = (login: string) => world.province.person(login)!.id

/** Taps a day of the calendar that is open on this month, or of the month before or after. */
async function tapDay(date: string) {
  const calendar = page.getByRole('dialog', { name: /日期|时间/ })
  await expect.element(calendar.getByRole('grid')).toBeVisible()
  // The first seven characters are year and month, which sort as text in the order of time. One
  // arrow is tapped once, so a date two months away would end in the wrong month.
  const [wanted, shown] = [date, day()].map((one) => one.slice(0, 7))
  const arrows = calendar.element().querySelectorAll<HTMLElement>('.van-calendar__header-action')
  if (wanted !== shown) arrows[wanted < shown ? 1 : 2].click()
  // Number turns "05" into "5", as the cell is labelled, and the exact match keeps "1" from also
  // finding "11".
  await calendar.getByRole('gridcell', { name: String(Number(date.slice(8))), exact: true }).click()
}
const confirmDay = () =>
  page
    .getByRole('dialog')
    .filter({ has: page.getByRole('grid') })
    .getByText('确认')
    .click()
/**
 * Here the tap on a day is enough to close the calendar. Waiting until the grid is gone keeps the
 * next call from tapping in the old calendar.
 */
async function chooseDay(label: string, date: string) {
  await button(new RegExp(label)).click()
  await tapDay(date)
  await expect.element(page.getByRole('grid')).not.toBeInTheDocument()
}

test('a watch planned from a hidden danger is kept today, and its record is found under task, search and danger', async () => {
  const shell = {
    ...camera,
    'ShowActivityPlugin.getAddress': { address: '城南路 86 号', lat: 31.1, lon: 111.2 },
  }
  nativeShell(shell)
  const danger = dangersOf(world).find(({ id }) => id === 'HD2')!
  const [tower] = danger.towers
  const line = world.province.line(tower.lineId)!

  await openScreen('HiddenDetail', { query: { dangerId: danger.id } })
  // The form is opened on top of the danger's page, which is where a successful submission has to
  // lead back to.
  await open('keepWatchCreate', { query: { dangerId: danger.id, enter: '3' } })
  await button(/任务类型.*隐患/).click()
  await expect.element(button(new RegExp(line.fullName))).toBeVisible()
  // The danger already settles the type, so the choices of types are not even requested.
  expect(count('getTaskType')).toBe(0)
  await fieldWith('任务名称').fill('吊车值守')
  await chooseDay('开始日期', day())
  await chooseDay('结束日期', dayAfter(1))
  await checkbox('夜间蹲守').click()
  await choose('蹲守班组', /输电一班/)
  await checkbox('孙岩').click()
  await fieldWith('蹲守范围').fill('150米')
  await checkbox(tower.number).click()
  await fieldWith('蹲守说明').fill('盯住吊车')
  // Two quick taps must create one watch, which the count of requests below confirms.
  await tapTwice(button('提交'))
  await told('蹲守任务创建成功')
  await shows('HiddenDetail')
  expect(count('saveKeepWatchTask')).toBe(1)
  // The whole request is compared, so an extra field would fail too. The range typed as "150米"
  // travels as "150", and type "2" is the one tagged "隐患".
  expect(await sent('saveKeepWatchTask')).toEqual({
    dataSourceId: danger.id,
    taskExplain: '盯住吊车',
    taskName: '吊车值守',
    taskType: '2',
    taskRange: '150',
    lineId: line.id,
    lineName: line.fullName,
    dataSourceType: '2',
    startDate: day(),
    endDate: dayAfter(1),
    deptId: 'C0111',
    deptName: expect.stringContaining('输电一班'),
    taskUsers: idOf('sunyan'),
    taskRules: 'WR3',
    taskSignins: tower.id,
  })

  await openScreen('MySquat')
  // Another card is awaited first: on a list still loading, the absence of the new watch would
  // prove nothing.
  await expect.element(card('签到距离')).toBeVisible()
  await expect.element(card('盯住吊车')).not.toBeInTheDocument()

  await openScreen('MySquat', { as: 'sunyan' })
  await card('盯住吊车').click()
  await shows('SquatGoUp')
  await expect.element(card(line.fullName)).toHaveTextContent(/150.*盯住吊车.*夜间蹲守\(1\);/)
  await told('城南路 86 号')
  await photograph()
  expect(await sent('uploadfiletoserver')).toMatchObject({
    lineName: line.fullName,
    location: '城南路 86 号',
    userName: '孙岩',
  })
  await fieldWith('现场情况').fill('吊车已撤离')
  await button('提交').click()
  await shows('MySquat')
  // The watch just planned is expected at the head of the sandbox's list, and its id and records
  // serve the rest of the test.
  const [{ id: taskId, records }] = watchesOf(world)
  // The day's id is the watch's id, a hyphen and today's date. Latitude and longitude go out as
  // text, and the photo is named by the key under which the sandbox stored it.
  expect(await sent('saveKeepWatchRecord')).toEqual({
    dayId: `${taskId}-${day()}`,
    taskId,
    gbLatitude: '31.1',
    gbLongitude: '111.2',
    address: '城南路 86 号',
    recordExplain: '吊车已撤离',
    lineName: line.fullName,
    lineId: line.id,
    fileList: JSON.stringify([{ fileType: '1', filePath: records[0].photos[0] }]),
  })

  await openScreen('SquatDeatil', { query: { taskId } })
  await expect.element(card(records[0].at)).toHaveTextContent('孙岩')
  await tab('任务信息').click()
  await expect.element(card('150米')).toHaveTextContent(`${tower.number},`)

  await openScreen('SquatReacordList')
  const pictures = picturesShown()
  await card(records[0].at).click()
  await told('吊车已撤离')
  // The URL ends in the moment of reading, which bypasses the cache, so it can be matched by
  // pattern only.
  expect(pictures()).toEqual([expect.stringMatching(/imagePath=photo.*&time=\d+$/)])

  await openScreen('HiddenDetail', { query: { dangerId: danger.id } })
  await tab('现场值守').click()
  await card(`${day()}~${dayAfter(1)}`).click()
  await told('吊车已撤离')
}, 90_000)

test('planning names its missing inputs in order, keeps a refused form, and ends on the list, whose arrow leads to the map', async () => {
  await openScreen('keepWatchCreate')
  await refused('提交', '请输入任务名称')
  await fieldWith('任务名称').fill('保电')
  await refused('提交', '请输入开始日期')
  await chooseDay('开始日期', dayAfter(1))
  // The end is deliberately put a day before the start, to meet the check of their order before it
  // is corrected.
  await chooseDay('结束日期', day())
  await refused('提交', '请输入正确的开始和结束日期')
  await button(/结束日期/).click()
  await tapDay(dayAfter(1))
  const steps: [message: string, fill: () => Promise<unknown>][] = [
    ['请选择任务类型', () => choose('任务类型', '保电')],
    ['请选择电压等级', () => choose('电压等级', '220kV')],
    ['请选择线路名称', () => choose('线路名称', '220kV城南一线')],
    ['请选择蹲守规则', () => tickAll(0)],
    ['请选择蹲守班组', () => choose('蹲守班组', /输电一班/)],
    ['请选择蹲守人员', () => checkbox('赵磊').click()],
    ['请输入蹲守范围', () => fieldWith('蹲守范围').fill('100')],
    ['请选择杆塔', () => checkbox('#003').click()],
    ['请输入蹲守说明', () => fieldWith('蹲守说明').fill(' ')],
  ]
  // A step first expects the refusal and then fills the field it names, so the list above is also
  // the order of the checks. The last step shows that a single space passes as an explanation.
  for (const [message, fill] of steps) await refused('提交', message).then(fill)
  expect(count('saveKeepWatchTask')).toBe(0)

  // The service's own text "内部错误" is not what the user reads here: planning reports its failure in
  // a fixed message. The form stays filled, so a second tap on "提交" is enough.
  holding('saveKeepWatchTask').release({ code: 500, msg: '内部错误' })
  await refused('提交', '蹲守任务创建失败')
  holding('saveKeepWatchTask').release()
  await button('提交').click()
  await shows('squatTask')
  // Without a danger the source id is empty, yet the source type is still "2". "全选" has put all
  // four rules into one text, joined by commas.
  expect(await sent('saveKeepWatchTask')).toMatchObject({
    dataSourceId: '',
    dataSourceType: '2',
    taskRules: 'WR1,WR2,WR3,WR4',
  })
  await expect.element(card(`${dayAfter(1)} - ${dayAfter(1)}`)).toHaveTextContent('220kV城南一线')
  await button('返回').click()
  await shows('Index')
}, 90_000)

test('another line or team takes its ticks away; the same one keeps them', async () => {
  await openScreen('keepWatchCreate')
  await choose('线路名称', '220kV城南一线')
  await checkbox('#003').click()
  await choose('蹲守班组', /输电一班/)
  await expect.element(checkbox('赵磊')).toBeVisible()
  await tickAll(1)
  // Choosing the line that is already chosen must not count as a change, or the ticked tower would
  // be lost.
  await choose('线路名称', '220kV城南一线')
  await expect.poll(ticked).toEqual(expect.arrayContaining(['#003', '赵磊', '全选']))
  await choose('线路名称', '220kV城南二线')
  await choose('蹲守班组', /输电二班/)
  await expect.poll(ticked).toEqual([])
  await choose('电压等级', '110kV')
  await expect.element(button(/线路名称.*不限/)).toBeVisible()
}, 60_000)

// A row holds the user's role, the tasks it may manage, and whether it may plan new ones. "ZYBZ"
// goes by the user's own team, "DSGSSDZZ" by the task's isShow, and the other two roles manage
// nothing.
test.each([
  ['ZYBZ', ['own', 'both'], true],
  ['DSGSSDZZ', ['shown', 'both'], true],
  ['SGSLD', [], false],
  ['ZYBY', [], false],
])('%s manages %j', async (enname, managed, plans) => {
  // The user's team is "T", so "own" matches by team alone, "shown" by isShow alone, and "both" by
  // either. isShow comes once as the number 1 and once as text, and both must count.
  const data = [
    { id: '1', lineName: 'own', deptId: 'T', isShow: '0' },
    { id: '2', lineName: 'shown', deptId: 'U', isShow: 1 },
    { id: '3', lineName: 'both', deptId: 'T', isShow: '1' },
  ]
  answering('getKeepWatchTaskList', { code: 200, msg: 'SUCCESS', data, count: 3 })
  // The role is held back until the list is shown, to see that no task can be deleted while the
  // role is unknown.
  const role = holding('getUserInfo')
  await openScreen('squatTask')
  await told('both')
  const offering = (action: string) =>
    page
      .getByRole('article')
      .filter({ has: button(action) })
      .elements()
      .map((one) => one.querySelector('h3')!.innerText.trim())
  expect(offering('删除任务')).toEqual([])
  role.release({ code: 200, data: { enname, dept_id: 'T' } })
  await tab('进行中').click()
  // All three rows are awaited by a button that any role gets. Otherwise the roles that manage
  // nothing would pass on a list that is still empty.
  await expect.poll(() => offering('查看详情').length).toBe(3)
  await expect.poll(() => offering('修改结束时间')).toEqual(managed)
  await tab('未开始').click()
  await expect.poll(() => offering('删除任务')).toEqual(managed)
  expect(button('新增蹲守计划').elements().length > 0).toBe(plans)
})

test('a changed watch keeps what was not touched, and the list shows the change', async () => {
  const watch = ownWatch('1')
  // The ids are copied beforehand, because saving writes into this same watch object.
  const before = {
    rules: watch.rules.map(({ id }) => id).join(),
    persons: watch.persons.map(({ id }) => id).join(),
  }
  watch.name = '一个比十个字更长的任务名称'
  // The team's list offers 孙岩 alone, so other persons of the watch would have no box to be ticked
  // in. They must still be sent, as the form's user has not touched them.
  answering('getDunShouUser', { code: 200, msg: 'SUCCESS', data: [{ id: idOf('sunyan'), NAME: '孙岩' }] })
  await openScreen('squatTask')
  await card(watch.line.fullName).getByText('修改任务信息').click()
  await expect.poll(ticked).toContain('孙岩')
  // Unlike in planning, a unit is refused here and not cut off. The digits that follow are sent as
  // typed: "080" keeps its zero.
  await fieldWith('蹲守范围').fill('80米')
  await refused('提交', '蹲守范围请输入数字')
  await fieldWith('蹲守范围').fill('080')
  await choose('任务类型', watch.type === '1' ? '隐患' : '保电')
  const change = holding('modifyKeepWatchTask')
  await button('提交').click()
  await expect.poll(() => count('modifyKeepWatchTask')).toBe(1)
  // The list is held only after the change was sent and before it is answered, so that the hold
  // catches the reload that follows the saving.
  const list = holding('getKeepWatchTaskList')
  change.release()
  await told('修改蹲守信息成功')
  expect(await sent('modifyKeepWatchTask')).toMatchObject({
    id: watch.id,
    taskName: '一个比十个字更长的任务名称',
    taskRange: '080',
    deptId: 'C0111',
    taskRules: before.rules,
    taskUsers: before.persons,
  })

  // A second edit of the old row would undo the first.
  const offered = (name: string) => card(watch.line.fullName).getByRole('button', { name })
  await told('加载中...')
  list.lose()
  await expect.element(button(/点击重试/)).toBeVisible()
  // While the reload has failed, the row still shows the old values. Looking at it is allowed, but
  // changing or deleting waits for fresh data.
  for (const name of ['修改任务信息', '删除任务']) await expect.element(offered(name)).toBeDisabled()
  await expect.element(offered('查看详情')).toBeEnabled()
  holding('getKeepWatchTaskList').release()
  await button(/点击重试/).click()
  await offered('修改任务信息').click()
  await expect.element(fieldWith('蹲守范围')).toHaveValue('080')
}, 60_000)

test('a watch that a colleague has given to another team since it was listed keeps that team with its persons', async () => {
  const watch = ownWatch('1')
  await openScreen('squatTask', { as: 'chenli' })
  const change = card(watch.line.fullName).getByText('修改任务信息')
  await expect.element(change).toBeVisible()
  const person = world.province.people.find(({ team }) => team && team.name !== watch.team.name)!
  const moved = { name: '同事改的名', team: person.team!, persons: [person] }
  // The watch changes after its row was listed, so the row now holds an old name and team. The
  // form has to show the new person's tick all the same.
  Object.assign(watch, moved)
  await change.click()
  await expect.poll(ticked).toContain(person.name)
  // The index 0 means the first request, and no index the latest. Whatever was asked of the list
  // since then has the same page and filter.
  expect(await sent('getKeepWatchTaskList')).toEqual(await sent('getKeepWatchTaskList', 0))
  await fieldWith('蹲守范围').fill('80')
  await button('提交').click()
  await told('修改蹲守信息成功')
  expect(watch).toMatchObject({ ...moved, range: '80' })
})

test("the task's own ticks are waited for; when they can't be read, a group is ticked anew or read again", async () => {
  const { line, persons } = ownWatch('1')
  const info = holding('getTaskInfo')
  await openScreen('squatTask')
  await card(line.fullName).getByText('修改任务信息').click()
  await refused('提交', '请选择蹲守规则')
  // Until the task's own ticks are known no box can be tapped, since a tick made now could be
  // mixed up with those still to come.
  expect(page.getByRole('checkbox', { disabled: false }).elements()).toEqual([])

  // After the failure the rules are ticked by hand, while the persons are read again below. The
  // request at the end therefore has "WR3" alone, beside all persons of the task.
  info.release({ code: 500, msg: '服务维护中' })
  await checkbox('夜间蹲守').click()
  await refused('提交', '请选择蹲守人员')
  holding('getTaskInfo').release()
  await button(/点击重试/)
    .last()
    .click()
  await expect.poll(ticked).toContain('孙岩')
  // What was filled in by then counts as input still.
  expect(Object.keys(localStorage).filter((key) => key.startsWith('draft'))).toHaveLength(1)
  await button('提交').click()
  await told('修改蹲守信息成功')
  const taskUsers = persons.map(({ id }) => id).join()
  expect(await sent('modifyKeepWatchTask')).toMatchObject({ taskRules: 'WR3', taskUsers })
})

test('a type that only the service knows has its name', async () => {
  // "3" has no tag of its own in typeTags, so the name must come from the service. It sends the
  // number 3 while the watch holds the text "3", and the two must still meet.
  answering('getTaskType', success([{ name: '防汛', typeValue: 3 }]))
  const watch = ownWatch('1')
  watch.type = '3'
  await openScreen('squatTask')
  await card(watch.line.fullName).getByText('修改任务信息').click()
  await expect.element(button(/任务类型:.*防汛/)).toBeVisible()
})

test('a report that did not get through waits beside the next one of its watch', async () => {
  nativeShell({ ...camera, 'ShowActivityPlugin.getAddress': { lat: 31, lon: 112 } })
  await openScreen('MySquat')
  await card('签到距离').click()
  await photograph()
  await fieldWith('现场情况').fill('正常')
  holding('saveKeepWatchRecord').lose()
  await refused('提交', '网络请求失败，可能已经送达')
  await pressBack()
  await card('签到距离').click()
  // The new form of the same watch starts empty: the report that may have arrived stays among the
  // waiting ones and isn't poured into it.
  await expect.element(fieldWith('现场情况')).toHaveValue('')
  // It was tried without a position, and doesn't take that of the office, later.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 11 * 60_000 })
  const office = { address: '公司大楼', lat: 31.1, lon: 111.2 }
  nativeShell({ ...camera, 'ShowActivityPlugin.getAddress': office })
  await openScreen('waiting')
  await card('蹲守上报').click()
  await expect.element(card('签到距离')).toBeVisible()
  // Leaves time for the office's position to come in. Without the pause the comparison below could
  // pass just because the position was late.
  await sleep(1500)
  await button('提交').click()
  await button('再次提交').click()
  await expect.poll(() => count('saveKeepWatchRecord')).toBe(2)
  expect(await sent('saveKeepWatchRecord')).toEqual(await sent('saveKeepWatchRecord', 0))

  // Its photo among the records of the watch shows that it has arrived.
  await seen(/网络请求失败，可能已经送达/)
  answering('saveKeepWatchRecord', arrivesUnanswered)
  await button('提交').click()
  await button('再次提交').click()
  await expect.poll(() => count('saveKeepWatchRecord')).toBe(3)
  await seen(/网络请求失败，可能已经送达/)
  // The record is now stored although its answer was lost. The form finds it and reports success,
  // and the count stays at 3 instead of rising to 4.
  await button('提交').click()
  await told('提交成功')
  expect(count('saveKeepWatchRecord')).toBe(3)
}, 60_000)

test('a report counts for the day for which its form was opened', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date().setHours(23, 50) })
  const evening = day()
  nativeShell({ ...camera, 'ShowActivityPlugin.getAddress': { lat: 31, lon: 112 } })
  await openScreen('MySquat')
  await card('签到距离').click()
  await shows('SquatGoUp')
  // 23:50 plus 30 minutes is 00:20 of the next day, yet the report must still carry the day on
  // which the form was opened.
  vi.setSystemTime(Date.now() + 30 * 60_000)
  await photograph()
  await fieldWith('现场情况').fill('正常')
  await button('提交').click()
  await told('提交成功')
  const { taskId, dayId } = await sent('saveKeepWatchRecord')
  expect(dayId).toBe(`${taskId}-${evening}`)
})

test('a plan that comes back has the towers and persons of its choices, with its ticks', async () => {
  // What a danger presets is no input, and isn't kept.
  await openScreen('keepWatchCreate', { query: { dangerId: 'HD2' } })
  // "#" is part of the towers' labels, so this waits until the danger's presets are in place
  // before the drafts are looked at.
  await expect.poll(() => checkbox('#').elements().length).toBeGreaterThan(0)
  readDrafts()
  expect(waitingDrafts()).toEqual([])

  await openScreen('keepWatchCreate')
  await choose('线路名称', '220kV城南一线')
  await checkbox('#003').click()
  await choose('蹲守班组', /输电一班/)
  await checkbox('赵磊').click()
  await tickAll(0)
  // The phone has ended the application.
  readDrafts()
  await openScreen('waiting')
  await card('220kV城南一线').click()
  await expect.poll(ticked).toEqual(expect.arrayContaining(['#003', '赵磊', '全天值守']))
}, 60_000)

test('a refused change comes back with its own team and ticks, also when a colleague has changed the watch', async () => {
  const { line, persons } = ownWatch('1')
  const edit = () => card(line.fullName).getByText('修改任务信息').click()
  // Goes the way of a user who returns: from the waiting entry to the list, and from there into
  // the form again, which has to pick up the draft.
  async function goOn() {
    await openScreen('waiting')
    await button('继续').click()
    await shows('squatTask')
    await edit()
  }
  await openScreen('squatTask')
  await edit()
  await expect.poll(ticked).toContain('上午蹲守')
  await checkbox('上午蹲守').click()
  await fieldWith('任务名称').fill('改名')
  await choose('蹲守班组', /输电二班/)
  // The old team's persons must be gone before all are ticked, or the tap could land on them.
  await expect.poll(ticked).not.toContain('孙岩')
  await tickAll(1)
  const changed = ticked()
  answering('modifyKeepWatchTask', { code: 500, msg: '服务维护中' })
  await refused('提交', '服务维护中')
  await goOn()
  await expect.poll(ticked).toEqual(changed)
  await expect.element(fieldWith('任务名称')).toHaveValue('改名')

  // A colleague takes a person off the watch. The draft has its own team and persons, so its ticks
  // must come back exactly as before.
  persons.pop()
  await goOn()
  await expect.poll(ticked).toEqual(changed)
}, 60_000)

test('a watch that has changed since keeps what its user has changed, also after a restart', async () => {
  const watch = ownWatch('1')
  const { id, name, type, startDate, endDate, team, range, explanation } = watch
  // The history gives back the row that the form was opened with.
  const record = {
    id,
    taskName: name,
    taskType: type,
    startDate,
    endDate,
    deptId: team.id,
    deptName: team.name,
    taskRange: range,
    taskExplain: explanation,
  }
  await openScreen('changeInformation', { query: { id }, record })
  await expect.poll(ticked).toContain('孙岩')
  await fieldWith('蹲守说明').fill('夜间加派一人')
  answering('modifyKeepWatchTask', { code: 500, msg: '服务维护中' })
  await refused('提交', '服务维护中')

  // The two changes test opposite rules: the persons were left alone in the form and follow the
  // service, while the explanation was edited and wins over the colleague's text.
  const left = watch.persons.pop()!
  watch.explanation = '改为白天值守'
  readDrafts()
  await openScreen('changeInformation', { query: { id }, record })
  await expect.poll(ticked).not.toContain(left.name)
  await expect.element(fieldWith('蹲守说明')).toHaveValue('夜间加派一人')
}, 60_000)

test("the task's persons, when they come late, are not sent for another team", async () => {
  const { line } = ownWatch('1')
  const info = holding('getTaskInfo')
  await openScreen('squatTask')
  await card(line.fullName).getByText('修改任务信息').click()
  await choose('蹲守班组', /输电二班/)
  info.release()
  // The morning rule's tick shows that the late answer has arrived. Its rules are taken over, but
  // its persons belong to the former team and must not fill the new one.
  await expect.poll(ticked).toContain('上午蹲守')
  await refused('提交', '请选择蹲守人员')
  await choose('蹲守班组', '请选择')
  await refused('提交', '请选择蹲守班组')
})

test("a member of a team sees a watch's form and can't send it", async () => {
  const { id } = ownWatch('1')
  await openScreen('changeInformation', { as: 'sunyan', query: { id }, record: { id } })
  // Waiting for the tick proves that the form is complete, so the missing button is not merely one
  // that has yet to appear.
  await expect.poll(ticked).toContain('孙岩')
  await expect.element(button('提交')).not.toBeInTheDocument()
})

test('a watch is deleted after a question, and a refusal leaves it', async () => {
  const { line, startDate, endDate } = ownWatch('1')
  await openScreen('squatTask')
  // The refusal comes with code 200, so the code alone doesn't make a success. With undefined, the
  // sandbox gives its own answer and really deletes the watch.
  for (const [answer, message] of [
    [{ code: 200, msg: '没有权限' }, '删除失败'],
    [undefined, '删除成功'],
  ] as const) {
    holding('delKeepWatchTask').release(answer)
    await card(line.fullName).getByText('删除任务').click()
    await expect.element(page.getByRole('dialog')).toHaveTextContent(`${startDate} - ${endDate}`)
    await button('确认').click()
    await told(message)
  }
  await expect.element(card(line.fullName)).not.toBeInTheDocument()
})

test('the end moves to a day from the start on, and the calendar stays until one is accepted', async () => {
  // With the start moved to today, today is the earliest end allowed and yesterday is just too
  // early.
  const watch = Object.assign(ownWatch('2'), { startDate: day() })
  await openScreen('squatTask')
  await tab('进行中').click()
  await card(watch.line.fullName).getByText('修改结束时间').click()
  await button('确认').click()
  holding('modifyEndDate').release({ code: 500, msg: '任务已锁定' })
  // Confirming without tapping a day sends today. The calendar stays open after the refusal, so
  // the second confirmation needs no new way in.
  await confirmDay()
  await told('任务已锁定')
  holding('modifyEndDate').release()
  await confirmDay()
  await told('修改日期成功')
  expect(await sent('modifyEndDate')).toEqual({ id: watch.id, startDate: day(), endDate: day() })
  await expect.element(card(`${day()} - ${day()}`)).toBeVisible()
  await expect.element(page.getByRole('grid')).not.toBeInTheDocument()

  await openScreen('squatTask')
  await tab('进行中').click()
  await card(watch.line.fullName).getByText('修改结束时间').click()
  await button('确认').click()
  await tapDay(dayAfter(-1))
  await confirmDay()
  await told('结束日期不能早于开始日期')
  // The two requests are the refused one and the accepted one: an end before the start is stopped
  // in the form.
  expect(count('modifyEndDate')).toBe(2)
}, 60_000)

test('a new end that fails after leaving says whose it was, and a yes may come as a text', async () => {
  const { line, startDate, endDate } = ownWatch('2')
  const name = `蹲守计划 ${line.fullName} ${startDate} - ${endDate}`
  await openScreen('inspectionIndex')
  async function moveEnd() {
    await open('squatTask')
    await tab('进行中').click()
    await card(line.fullName).getByText('修改结束时间').click()
    await button('确认').click()
    await confirmDay()
  }
  const answer = holding('modifyEndDate')
  await moveEnd()
  await expect.poll(() => count('modifyEndDate')).toBe(1)
  // The user leaves before the answer is lost, so the message appears on another screen and has to
  // name the watch by line and period.
  await pressBack()
  await open('inspectionIndex')
  answer.lose()
  await told(new RegExp(`^${name} .+：网络请求失败，可能已经送达$`))

  // The code is the text "200" here, not a number, and must count as success all the same.
  answering('modifyEndDate', { code: '200', msg: 'SUCCESS' })
  await moveEnd()
  await told('修改日期成功')
}, 60_000)

test('a report needs a photo and then a text, stamps none from the album, and goes without a position', async () => {
  vi.useFakeTimers({ toFake: ['Date'] })
  nativeShell(camera)
  await openScreen('MySquat')
  await card('签到距离').click()
  await refused('提交', '请点击拍照后提交')
  await button('点击拍照').click()
  await button('相册').click()
  await told('上传成功')
  expect(await sent('uploadfiletoserver')).not.toHaveProperty('addWatermark')
  await refused('提交', '请填写现场情况说明后提交')
  await fieldWith('现场情况').fill('正常')
  answering('saveKeepWatchRecord', { code: 500, msg: '不在签到范围内' })
  await button('提交').click()
  // It waits a little for its place.
  await sleep(500)
  // The faked clock stands still until it is moved. These 15 seconds end the wait for a position,
  // and the report goes out with the three place fields empty.
  vi.setSystemTime(Date.now() + 15_000)
  await told('不在签到范围内')
  expect(await sent('saveKeepWatchRecord')).toMatchObject({ gbLatitude: '', gbLongitude: '', address: '' })
  await expect.element(button('删除照片')).toBeVisible()
}, 60_000)

test('the search for records sends range and city once it is used; a county hides the range, a city keeps the team', async () => {
  await openScreen('SquatReacordList', { as: 'chenli' })
  await expect.element(page.getByText(/蹲守记录\([1-9]/)).toBeVisible()
  // Before the filter is used, both keys are missing altogether. After a reset they are sent as
  // empty texts.
  for (const key of ['ssds', 'dataRange']) expect(await sent('getRecordList', 0)).not.toHaveProperty(key)
  await button('筛选').click()
  await choose('数据范围', '代运维')
  await choose('班组', /输电一班/)
  await choose('市公司', '云汉公司')
  await choose('县公司', '城南区公司')
  await expect.element(button(/数据范围/)).not.toBeInTheDocument()
  await choose('任务类型', '保电')
  await button('确定').click()
  // The range chosen first is sent empty because the county has hidden its field, while the team
  // chosen before the city is still there.
  const asked = { dataRange: '', ssds: 'C01', companyId: 'C011', deptId: 'C0111', taskType: '1', taskId: '' }
  await expect.poll(() => sent('getRecordList')).toMatchObject(asked)
  await button('筛选').click()
  await button('重置').click()
  await expect.poll(() => sent('getRecordList')).toMatchObject({ dataRange: '', ssds: '', deptId: '' })
}, 60_000)
