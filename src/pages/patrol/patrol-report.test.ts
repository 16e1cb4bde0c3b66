/*
 * Drives the patrol report through its real screens in a browser, with a scripted phone shell and
 * a sandbox server whose state is `world`. Tests open a route with a query or scanned record, work
 * the form by its visible labels, then check the requests sent, the drafts kept and the sandbox's
 * records. The shared variable `here` is read when the shell is asked for its address, so
 * assigning it moves the phone. Only interval timers are faked: a position arrives when the test
 * advances the clock, so `here` must be set before that, while other timeouts run in real time.
 */
import { beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest'
import { ownDrafts, readDrafts, waitingDrafts } from '@/app/services/drafts'
import { back } from '@/app/services/navigation'
import { router } from '@/app/services/router'
import { awaitsPicture } from '@/app/services/taken-pictures'
import {
  answering,
  arrivesUnanswered,
  button,
  camera,
  cards,
  choose,
  count,
  goodAnswer,
  holding,
  nativeShell,
  networkError,
  open,
  openScreen,
  page,
  photograph as addPhoto,
  pressBack,
  requestsTo,
  rowValues,
  seen,
  sent,
  shows,
  silence,
  sleep,
  tapTwice,
  told,
  toldOf,
  world,
} from '@/testing'
import { defectsOf } from '@sandbox/areas/defects/state'
import { plansOf } from '@sandbox/areas/patrol-plans/state'
import { patrolsOf } from '@sandbox/areas/patrol/state'

const saving = 'appTourRecord/saveRecord'
const summary = page.getByLabelText('巡视小结')
/**
 * Counts photos by their remove buttons, so a picture that has no such button yet is not counted.
 */
const photographed = () => document.querySelectorAll('.photo-grid .remove').length

/**
 * The coordinates equal those `openTask` puts into its bean, so a report signed in here has
 * distance '0'. `inOffice` lies half a degree off in both directions and can't be mistaken for it.
 */
const atTower = { address: '柳泉路 86 号', lat: 36, lon: 117 }
const inOffice = { address: '公司大楼', lat: 36.5, lon: 117.5 }
/** Where the phone is */
let here: typeof atTower | undefined

// `here` is reset because tests reassign it. Faking only the interval functions leaves
// `setTimeout` real, which `sleep`, polling and the five-second wait in `fileWithoutPlace` depend
// on.
beforeEach(() => {
  here = atTower
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] })
})

/** A phone that takes pictures and knows where it is */
const phone = (more: Record<string, unknown> = {}) =>
  nativeShell({
    ...camera,
    'ShowActivityPlugin.getAddress': () => here,
    ...more,
  })

/** The phone is asked for its position once a second. */
const passSecond = () => vi.advanceTimersByTimeAsync(1000)

/** A patrol waits for its place. */
async function file() {
  // The second must pass before the button is pressed: the position is then already there, and the
  // report goes out without waiting.
  await passSecond()
  await button('巡视上报').click()
}
/** After five seconds it goes without. */
async function fileWithoutPlace() {
  // The faked clock is not advanced here, so no position comes in and the wait runs out in real
  // time. The 7000 ms leave two seconds beyond the five. As the count must become exactly 1, this
  // suits only the first submission of a test.
  await button('巡视上报').click()
  await expect.poll(() => count(saving), { timeout: 7000 }).toBe(1)
}

async function photograph(item: string) {
  // A second wait follows the new thumbnail: a photo in a draft's `photos` without a `failure` is
  // still on its way, and filing is refused while that lasts. A failed photo also ends the wait,
  // so this does not prove that the upload succeeded.
  const before = photographed()
  await button(`拍摄${item}`).click()
  await expect.poll(photographed).toBe(before + 1)
  await expect
    .poll(() => ownDrafts().some(({ photos }) => photos.some(({ failure }) => !failure)))
    .toBe(false)
}

/** Opens a defect report and fills it in. */
async function describeDefect() {
  // Leaves the defect form filled in but unsaved; the caller presses 保存, which lets it first
  // decide how the server will answer. The final second gives the defect form its position.
  await button('新增缺陷').click()
  await choose('缺陷部件', '绝缘子')
  await choose('缺陷部位', '伞裙')
  await choose('缺陷描述', '破损')
  await choose('缺陷等级', '严重')
  await page.getByRole('textbox').fill('破损 2 片')
  await addPhoto()
  await passSecond()
}

/** An open task of a periodic patrol that is the user's, as the task list hands it over */
function openTask(more: object = {}) {
  // Looks for a task without a patrol on every call and gives it to the user in the sandbox.
  // Repeated calls find the same task until its patrol is filed, then another one. A test that
  // returns to a task after filing must therefore keep the `query` it got first.
  const plan = plansOf(world).find(
    ({ planType, tasks }) => planType === '1' && tasks.some(({ patrol }) => !patrol),
  )!
  const task = plan.tasks.find(({ patrol }) => !patrol)!
  task.person = world.province.person('zhaolei')!
  const { line } = plan
  // `more` is spread last, so it overrides what the plan supplies: `{ id: '' }` makes a patrol
  // without a task, `{ lng: null }` a tower without a known place.
  const bean = {
    id: task.id,
    plan_id: plan.id,
    dydj: line.voltage.code,
    voltageName: line.voltage.name,
    lineId: line.id,
    lineName: line.fullName,
    towerId: task.tower.id,
    towerName: task.tower.number,
    lng: 117,
    lat: 36,
    startTime: '2026-06-01',
    endTime: '2026-06-30',
    tourContent: '检查通道',
    ...more,
  }
  return { task, query: { entryType: '3', bean: encodeURIComponent(JSON.stringify(bean)) } }
}
const openTaskReport = (query = openTask().query) => openScreen('spectionUp', { query })

/** Opens the patrol of a tower whose records its user may see, as its label is scanned. */
function openOwnTower() {
  // The label's values travel as `record`, beside the query and not in it. The first tower of this
  // line is shown as #001, which later expectations rely on.
  const line = world.province.lines.find(({ fullName }) => fullName === '220kV城南一线')!
  const [tower] = line.towers
  const scanned = { ssxl: line.id, xlmc: line.fullName, obj_ID: tower.id, gtbh: tower.number, dydj: '1' }
  return openScreen('spectionUp', { query: { type: '0' }, record: scanned })
}

const openQuickReport = () => openScreen('spectionUp', { query: { entryType: '0' } })

/** Opens the one that waits, after the phone has ended the application. */
async function openWaiting() {
  // The page itself is not reloaded. Reading the drafts again plays the restart, so what a test
  // wants to find here must have reached storage before.
  readDrafts()
  await openScreen('waiting')
  await cards().first().click()
  await expect.element(summary).toBeVisible()
}

/**
 * The level is matched as a pattern because its button also carries the current value, while the
 * option is looked up by its own name.
 */
const pick = async (level: string, option: string) => {
  await button(new RegExp(level)).click()
  await button(option).click()
}

test('a patrol is filed once, with the photographed items only, and finishes its task', async () => {
  const { called } = phone()
  const { task, query } = openTask()
  await openTaskReport(query)
  await passSecond()
  await told(atTower.address)
  await photograph('基础')
  await photograph('杆号牌')
  await summary.fill('无异常')
  // Two DOM clicks in the same turn, with no await between them, so the second lands before the
  // screen can react to the first. Awaited locator clicks would leave time for the button to
  // change, and the single request expected below would prove less.
  document.querySelector<HTMLElement>('footer button')!.click()
  document.querySelector<HTMLElement>('footer button')!.click()
  await shows('Login')

  expect(count(saving)).toBe(1)
  expect(await sent('uploadfiletoserver', 0)).toMatchObject({ location: atTower.address })
  const report = await sent(saving)
  // Photos carry the report's own sign-in time, so this is built from the sent report and not from
  // a fixed value.
  const photo = { flieType: '1', crateTime: report.signInTime, picType: '2', fliePath: expect.any(String) }
  // Comparing entries instead of an object makes the order of the fields part of the expectation.
  // `fileList` is sent as JSON text and is decoded first, so that its items can be compared.
  expect(Object.entries({ ...report, fileList: JSON.parse(report.fileList) })).toEqual([
    ['planId', task.plan.id],
    ['taskId', task.id],
    ['defectIds', ''],
    ['towerId', task.tower.id],
    ['dangerIds', ''],
    ['signInTime', expect.stringMatching(/^\d{4}-\d\d-\d\d \d\d:\d\d:\d\d$/)],
    ['distance', '0'],
    ['signinGbLongitude', '117'],
    ['signinGbLatitude', '36'],
    ['signinAddress', '柳泉路 86 号'],
    ['tourContent', '无异常'],
    [
      'fileList',
      [
        { ...photo, unitId: '2', typeItem: '基础' },
        { ...photo, unitId: '6', typeItem: '杆号牌' },
      ],
    ],
  ])
  expect(task.patrol?.content).toBe('无异常')
  // The last log entry holds the request and its answer as JSON texts. `fileList` is JSON inside
  // that JSON, hence the two parses.
  const [, request, answer] = called('VPNPlugins.writeError').at(-1) as string[]
  expect(JSON.parse(JSON.parse(request).fileList)).toHaveLength(2)
  expect(JSON.parse(answer)).toMatchObject({ status: 200, body: { code: 200 } })

  // The same query would bring back an unfinished patrol with its text, so an empty summary shows
  // that the draft went with the filing.
  await openTaskReport(query)
  await expect.element(summary).toHaveValue('')
})

describe('where the patrol was', () => {
  test('is chosen from voltage to tower, and the first missing input is reported', async () => {
    phone()
    await openScreen('spectionUp', { query: { entryType: '0' } })
    const line = world.province.lines.find(({ city }) => city.name === '云汉公司')!
    // Each turn tries to file with only the earlier levels chosen, expects the message for the
    // next one, then fills it. The order can't be changed: lines are looked up by voltage and
    // towers by line.
    const steps: [string, () => Promise<void>][] = [
      ['请选择电压等级', () => pick('电压等级', line.voltage.name)],
      ['请选择线路名称', () => pick('线路名称', line.fullName)],
      ['请选择杆塔名称', () => pick('杆塔名称', line.towers[3].number)],
    ]
    for (const [missing, choose] of steps) {
      await file()
      await expect.element(page.getByText(missing, { exact: true })).toBeVisible()
      await choose()
    }
    expect(count(saving)).toBe(0)
    await file()
    await expect.poll(() => count(saving)).toBe(1)
    expect(await sent(saving)).toMatchObject({ towerId: line.towers[3].id, planId: '', taskId: '' })

    const lookups = requestsTo('getCompanyOperation')
    // The pattern cuts from the first space to the last "Operation", leaving for example `GET
    // DydjInfo`. Comparing the whole list also shows that the three refused attempts to file
    // caused no further lookups.
    expect(lookups.map(({ line, request }) => [line.replace(/ .*Operation/, ' '), request.body])).toEqual([
      ['GET DydjInfo', null],
      [`POST LineList?voltageGrade=${line.voltage.code}`, null],
      [`POST TowerList?lineId=${line.id}`, null],
    ])
  })

  // The same line and tower are described in the differing key names of a plan, a crossing and a
  // scanned label, so that the cases below can expect the same texts from each. `near` is another
  // line on purpose: if a choice nearby takes effect, it shows.
  const row = { id: 'L9', tower: 'T9' }
  const plan = { id: 'P9', voltageGrade: 'V9', voltageGradeName: '500kV', lineId: row.id, lineName: '云汉线' }
  const crossing = {
    voltage_code: 'V9',
    voltage_name: '500kV',
    line_id: row.id,
    line: '云汉线',
    start_running_tower_id: row.tower,
    start_tower: '#009',
  }
  const json = (record: object) => encodeURIComponent(JSON.stringify(record))
  const near = {
    XLMC: '汉东线',
    GTBH: '#001',
    OBJ_ID: 'T1',
    voltageId: 'V1',
    voltageName: '220kV',
    lineId: 'L1',
  }

  // `preset` and `afterNear` list the rows from voltage to tower, before and after a tower nearby
  // is chosen. `lineId` is what the nearby lookup must be limited to; left out, an empty one is
  // expected.
  interface Opening {
    title: string
    query: Record<string, string>
    preset: string[]
    /** How many levels can be chosen */
    free: number
    afterNear: string[]
    lineId?: string
  }
  test.each<Opening>([
    {
      title: '快速巡视',
      query: { entryType: '0' },
      preset: ['不限', '不限', '不限'],
      free: 3,
      afterNear: ['220kV', '汉东线', '#001'],
    },
    {
      title: '保电巡视',
      query: { entryType: '1', bean: json(plan) },
      preset: ['500kV', '云汉线', '不限'],
      free: 1,
      afterNear: ['500kV', '云汉线', '#001'],
      lineId: 'L9',
    },
    {
      title: '特殊巡视',
      query: {
        entryType: '4',
        bean: json({ ...plan, dydj: 'V9', voltageName: '500kV', towerId: 'T9', towerName: '#009' }),
      },
      preset: ['500kV', '云汉线', '#009'],
      free: 0,
      afterNear: ['500kV', '云汉线', '#009'],
    },
    {
      title: '快速巡视',
      query: { entryType: '4', threespan: json(crossing) },
      preset: ['500kV', '云汉线', '#009'],
      free: 3,
      afterNear: ['220kV', '汉东线', '#001'],
    },
    {
      title: '快速巡视',
      query: { type: '0' },
      preset: ['500kV', '云汉线', '#009'],
      free: 3,
      afterNear: ['500kV', '云汉线', '#009'],
    },
  ])('$title opened with $query', async ({ title, query, preset, free, afterNear, lineId = '' }) => {
    // A row that is free to choose does not always follow a tower nearby. The power protection
    // keeps voltage and line and takes #001, because its plan fixes the first two. The scanned
    // label has three free rows and still keeps #009, whereas the crossing, also with three, moves
    // to 汉东线.
    phone()
    answering('getNearTowerList', { code: 200, data: [near] })
    const scanned = { dydj: 'V9', dydjmc: '500kV', ssxl: 'L9', xlmc: '云汉线', obj_ID: 'T9', gtbh: '#009' }
    // `query.type` is set only in the label case; for the others this yields undefined, and no
    // record is handed over.
    await openScreen('QuickInspection', { query, record: query.type && scanned })
    await expect.element(page.getByRole('heading', { name: title })).toBeVisible()
    expect(rowValues()).toEqual(preset)
    expect(document.querySelectorAll('.form-row:not(.locked)')).toHaveLength(free)
    await passSecond()
    await told(atTower.address)

    await button('附近杆塔').click()
    // The lookup needs a position of its own, which arrives with this second; without it the list
    // of towers would not appear.
    await passSecond()
    await button('汉东线 -- #001').click()
    expect(rowValues()).toEqual(afterNear)
    expect(await sent('getNearTowerList')).toEqual({ lat: '36', lng: '117', lineId })
  })

  // Three submissions from one form: no position gives 100, standing at the tower's own
  // coordinates gives 0, and the office gives a measured distance.
  test('the distance is measured to the tower shown, wherever it came from; 100 when a place is unknown', async () => {
    const [tower, other] = world.province.lines[0].towers
    here = undefined
    phone()
    const scanned = { ssxl: tower.lineId, obj_ID: tower.id, gtbh: tower.number, dydj: '1' }
    // The refusal keeps the form open, so the next submissions start from the same patrol. It
    // stays in force for them too; only what was sent matters here.
    answering(saving, { code: 500, msg: '重复上报' })
    await openScreen('spectionUp', { query: { type: '0' }, record: scanned })
    await fileWithoutPlace()
    expect((await sent(saving)).distance).toBe('100')

    await told('重复上报')
    here = { address: '塔下', lat: tower.lat, lon: tower.lng }
    await button('刷新').click()
    await passSecond()
    await told('塔下')
    await file()
    await expect.poll(() => count(saving)).toBe(2)
    expect((await sent(saving)).distance).toBe('0')

    here = inOffice
    await pick('杆塔名称', other.number)
    await passSecond()
    await told(inOffice.address)
    await file()
    await expect.poll(() => count(saving)).toBe(3)
    const { distance, towerId } = await sent(saving)
    expect(towerId).toBe(other.id)
    // Strictly more than 100, because exactly 100 is what an unknown place yields and would not
    // prove a measurement.
    expect(Number(distance)).toBeGreaterThan(100)
  })
})

describe('the position', () => {
  const positioning = page.getByText('获取定位中...')

  test('is said to be awaited until it comes, on its own screen, also after a detour', async () => {
    here = undefined
    phone()
    await openTaskReport()
    await summary.click()
    // Thirty requests for the position go unanswered, and the screen must still say that it is
    // waiting.
    await vi.advanceTimersByTimeAsync(30_000)
    await expect.element(positioning).toBeVisible()
    await open('offLineList')
    await expect.element(positioning).not.toBeInTheDocument()
    await pressBack()
    await expect.element(positioning).toBeVisible()
    here = atTower
    await passSecond()
    await told(atTower.address)
    await expect.element(positioning).not.toBeInTheDocument()
  })

  test('that comes late for "附近杆塔" leaves the user in the picker', async () => {
    here = undefined
    phone()
    await openScreen('spectionUp', { query: { entryType: '0' } })
    // The lookup is begun without a position and then abandoned. When the position does arrive,
    // its result must not replace the voltage picker that is open by then: 220kV can still be
    // chosen, and no dialog is left.
    await button('附近杆塔').click()
    await pressBack()
    await button(/电压等级/).click()
    here = atTower
    await passSecond()
    await told(atTower.address)
    await button('220kV').click()
    await expect.element(page.getByRole('dialog')).not.toBeInTheDocument()
  })

  test('is asked for whenever the report is opened, until the first photo: from then on it is that of the work', async () => {
    phone()
    answering('getHiddenDangerByTower', { code: 200, data: [{ id: 'H1', big_type_name: '树竹放电' }] })
    // A detour that comes back to the report. The second at its end lets a new position arrive if
    // the report asks for one, so the same steps show a change before the first photo and none
    // after it.
    const lookAtDanger = async () => {
      await page.getByText('树竹放电').click()
      await shows('HiddenDetail')
      await pressBack()
      await expect.element(summary).toBeVisible()
      await passSecond()
    }
    here = inOffice
    await openTaskReport()
    await summary.fill('无异常')
    await passSecond()
    await told(inOffice.address)
    here = atTower
    await lookAtDanger()
    await told(atTower.address)
    await photograph('基础')

    // The phone is back in the office, yet the report must carry the tower's address and distance
    // 0, since the photo was taken there.
    here = inOffice
    await openTaskReport()
    await lookAtDanger()
    await file()
    await told('上报成功')
    expect(await sent(saving)).toMatchObject({ signinAddress: atTower.address, distance: '0' })
  })

  test('is waited for', async () => {
    phone()
    await openTaskReport()
    await button('巡视上报').click()
    // A real pause without a tick of the faked clock: the report is held back, not sent without a
    // place. One tick then releases it, with no second press.
    await sleep(300)
    expect(count(saving)).toBe(0)
    await passSecond()
    await told('上报成功')
    expect((await sent(saving)).signinAddress).toBe(atTower.address)
  })

  test('is asked for by a draft that was left before it came', async () => {
    here = undefined
    phone()
    await openTaskReport()
    await summary.fill('无异常')
    await openTaskReport()
    await expect.element(positioning).toBeVisible()
    here = atTower
    await passSecond()
    await told(atTower.address)
    await file()
    await told('上报成功')
    expect(await sent(saving)).toMatchObject({ signinAddress: atTower.address, tourContent: '无异常' })
  })

  async function beginAtTower() {
    await openQuickReport()
    await choose('电压等级', '220kV')
    await choose('线路名称', '220kV城南一线')
    await choose('杆塔名称', '#001')
  }

  test('is waited for wherever its user has gone after 巡视上报', async () => {
    here = undefined
    phone()
    await beginAtTower()
    await button('巡视上报').click()
    await pressBack()
    await shows('Login')
    here = atTower
    await passSecond()
    await toldOf('快速巡视', '已完成')
    expect(await sent(saving)).toMatchObject({ signinAddress: atTower.address })
  })

  // Both cases move the phone to the office and change the tower; they differ in what was entered
  // first. A photo ties the position to the place of the work, text alone does not, so the
  // expected addresses differ.
  test.each([
    ['stays with the photos', () => photograph('基础'), atTower],
    ['is found anew', () => summary.fill('正常'), inOffice],
  ])('%s when its user looks at the towers nearby and chooses another one', async (_, begin, expected) => {
    phone()
    answering('getNearTowerList', { code: 200, data: [] })
    await beginAtTower()
    await passSecond()
    await told(atTower.address)
    await begin()
    here = inOffice
    await button('附近杆塔').click()
    await passSecond()
    await told('未找到附近杆塔')
    await pressBack()
    await choose('杆塔名称', '#002')
    await passSecond()
    await told(expected.address)
  })
})

describe('nothing that was entered is lost, or filed twice', () => {
  test('by a defect whose answer comes late: the patrol waits, and keeps its id for itself', async () => {
    phone()
    const { query } = openTask()
    await openTaskReport(query)
    await photograph('基础')
    await describeDefect()
    // Holds back the answer until `release`, so the defect is still under way when the patrol is
    // submitted.
    const defect = holding('addDefectRecord')
    await button('保存').click()
    await pressBack()
    await file()
    await told('缺陷或隐患仍在上报，请稍候')
    defect.release()
    await expect.element(page.getByText(/绝缘子.+伞裙.+破损/).first()).toBeVisible()

    // An empty task id makes this a patrol of its own, although it belongs to the same plan. Its
    // empty `defectIds` and `fileList` show that the defect and photo stayed with the first one.
    await openTaskReport(openTask({ id: '' }).query)
    await file()
    await told('上报成功')
    expect(await sent(saving)).toMatchObject({ defectIds: '', fileList: '[]' })
    await openTaskReport(query)
    await file()
    await expect.poll(() => patrolsOf(world)[0].defectIds).toEqual([defectsOf(world)[0].id])
    expect(count(saving)).toBe(2)
    const { defectIds, fileList } = await sent(saving)
    expect([defectIds, JSON.parse(fileList).length]).toEqual([defectsOf(world)[0].id, 1])
  })

  test('by a refused or unanswered submission, by the end of the application, or by another patrol', async () => {
    phone()
    await openTaskReport()
    await photograph('基础')
    await summary.fill('无异常')
    for (const [answer, message] of [
      [{ code: 500, msg: '任务已结束' }, '任务已结束'],
      [networkError(), '网络请求失败，可能已经送达'],
    ] as const) {
      answering(saving, answer)
      await file()
      await told(message)
      expect(photographed()).toBe(1)
    }
    // The repeated submission must equal the first in every field, sign-in time included, although
    // a second has passed between them.
    expect(await sent(saving, 1)).toEqual(await sent(saving, 0))

    await openScreen('spectionUp', { query: { entryType: '0' } })
    await expect.element(summary).toHaveValue('')
    expect(photographed()).toBe(0)
    await summary.fill('另一次巡视')

    await openTaskReport()
    await expect.element(summary).toHaveValue('无异常')
    expect(photographed()).toBe(1)
  })

  test('by an answer that was lost: the records show that it has arrived', async () => {
    phone()
    await openOwnTower()
    await photograph('基础')
    await summary.fill('无异常')
    // The sandbox records the patrol but its answer is lost. The second press finds it among the
    // records and reports success without sending again, so the count stays at 1 and no draft is
    // left waiting.
    answering(saving, arrivesUnanswered)
    await file()
    await told('网络请求失败，可能已经送达')
    await file()
    await told('上报成功')
    expect(count(saving)).toBe(1)
    expect(waitingDrafts()).toEqual([])
  })

  test('by one outage: what was added meanwhile is not taken for what had arrived before', async () => {
    phone()
    await openOwnTower()
    await summary.fill('甲')
    answering(saving, arrivesUnanswered)
    // With the records unavailable too, the app can't tell whether 甲 arrived, so it asks, and the
    // user goes on editing. Once the records can be read, they hold 甲 but not 甲乙. Taking the one
    // for the other would lose the addition, hence 再次提交 and a request with the full text.
    answering('getRecordList', networkError())
    await file()
    await told('网络请求失败，可能已经送达')
    await file()
    await button('修改内容').click()
    await summary.fill('甲乙')
    answering(saving, networkError())
    await file()
    await expect.poll(() => count(saving)).toBe(2)
    await told('网络请求失败，可能已经送达')

    answering(saving, goodAnswer)
    answering('getRecordList', goodAnswer)
    await file()
    await button('再次提交').click()
    await told('上报成功')
    expect(await sent(saving)).toMatchObject({ tourContent: '甲乙' })
  })

  test('by going on to the next tower after a lost answer: what may have arrived keeps its own', async () => {
    phone()
    answering('getNearTowerList', { code: 200, data: [{ XLMC: '汉东线', GTBH: '#009', OBJ_ID: 'T9' }] })
    await openOwnTower()
    await summary.fill('甲')
    answering(saving, networkError())
    await file()
    await told('网络请求失败，可能已经送达')
    await file()
    await button('修改内容').click()
    await summary.fill('乙')
    // After a submission that may have arrived, the place is locked. Choosing #009 nearby must
    // leave #001, or the text would move to a tower other than the one already sent.
    expect(document.querySelectorAll('.form-row:not(.locked)')).toHaveLength(0)
    await button('附近杆塔').click()
    await passSecond()
    await button('汉东线 -- #009').click()
    expect(rowValues()[2]).toBe('#001')

    // The same label now opens an empty form. The uncertain patrol stays among the waiting ones
    // with 乙 and #001, untouched by the filing at #002.
    await openOwnTower()
    await expect.element(summary).toHaveValue('')
    await choose('杆塔名称', '#002')
    answering(saving, goodAnswer)
    await file()
    await told('上报成功')
    expect(await sent(saving)).toMatchObject({ tourContent: '' })
    expect(waitingDrafts()).toMatchObject([{ fields: { summary: '乙', place: { tower: { text: '#001' } } } }])
  })

  test('by choosing another tower: photos go along, defects stay where they were found', async () => {
    phone()
    await openOwnTower()
    await photograph('基础')
    await describeDefect()
    await button('保存').click()
    await shows('spectionUp')
    await openWaiting()
    await choose('杆塔名称', '#002')
    await file()
    await shows('waiting')
    // After the change of tower the photo is still sent, one item in `fileList`, but the defect's
    // id is not, as it belongs to #001.
    const { defectIds, fileList } = await sent(saving)
    expect([defectIds, JSON.parse(fileList).length]).toEqual(['', 1])
  }, 45_000)

  // None of these openings names a task, so opening the same one again starts afresh, where a
  // task's query would resume its draft. The earlier patrol is reached through the waiting list
  // instead.
  test.each([
    ['a quick patrol', { entryType: '0' }, undefined],
    [
      'a tower of a power protection',
      { entryType: '1', bean: '{"id":"P9","lineId":"L027","lineName":"甲"}' },
      undefined,
    ],
    ['a scanned label', { type: '0' }, { obj_ID: 'T9', gtbh: '#009', ssxl: 'L027', xlmc: '甲' }],
  ])(
    'by the next one: %s that was left stands in nobody’s way, and is found again',
    async (_, query, record) => {
      phone()
      await openScreen('spectionUp', { query, record })
      await summary.fill('第一次')
      await button('返回').click()
      await shows('Login')
      await open('spectionUp', { query, record })
      await expect.element(summary).toHaveValue('')
      await openWaiting()
      await expect.element(summary).toHaveValue('第一次')
    },
  )

  test('by a defect that could not be sent: the patrol asks before it goes without it', async () => {
    phone()
    await openTaskReport()
    await describeDefect()
    answering('addDefectRecord', networkError())
    await button('保存').click()
    await seen(/可能已经送达/)
    await pressBack()
    await file()
    // Pressing back declines the question, and nothing is sent. The defect is then sent again from
    // the waiting list, with a confirmation because it may have arrived, and only then does the
    // patrol carry its id.
    await seen(/有1条缺陷或隐患尚未确认上报成功（见“未提交”），本次上报将不包含它/)
    await pressBack()
    expect(count(saving)).toBe(0)

    await open('waiting')
    await cards().filter({ hasText: '缺陷上报' }).click()
    answering('addDefectRecord', goodAnswer)
    await button('保存').click()
    await button('再次提交').click()
    await shows('waiting')
    await pressBack()
    await file()
    await told('上报成功')
    expect(await sent(saving)).toMatchObject({ defectIds: defectsOf(world)[0].id })
  }, 45_000)

  test('by a full storage: its user has the patrol for as long as the application runs', async () => {
    phone()
    const { setItem } = Storage.prototype
    // Only keys starting with `draft ` fail; other entries are passed on to the real method. It
    // must be a `function`, not an arrow, so that `this` is the storage it was called on.
    const full = vi.spyOn(Storage.prototype, 'setItem').mockImplementation(function (
      this: Storage,
      key,
      text,
    ) {
      if (key.startsWith('draft ')) throw new DOMException('full', 'QuotaExceededError')
      setItem.call(this, key, text)
    })
    // Restores storage even if an expectation fails midway, so later tests are not affected. The
    // call further down comes earlier because filing is to happen with working storage.
    onTestFinished(() => full.mockRestore())
    await openTaskReport()
    await summary.fill('无异常')
    await describeDefect()
    await button('保存').click()
    await shows('spectionUp')
    await pressBack()
    await open('spectionUp', { query: openTask().query })

    full.mockRestore()
    await file()
    await told('上报成功')
    expect(await sent(saving)).toMatchObject({ tourContent: '无异常', defectIds: defectsOf(world)[0].id })
  }, 45_000)

  test('by any way out, the map included', async () => {
    phone()
    const { query } = openTask()
    await openTaskReport(query)
    await summary.fill('无异常')
    // Each way out must really remove the form before it is opened again; otherwise the text found
    // afterwards could be that of the screen that was never left.
    for (const leave of [pressBack, () => open('Index'), () => button('返回').click()]) {
      await leave()
      await expect.element(summary).not.toBeInTheDocument()
      await openTaskReport(query)
      await expect.element(summary).toHaveValue('无异常')
    }
  })

  test('by leaving while a photo is on its way; two taps open the camera once', async () => {
    const { called } = phone()
    const { query } = openTask()
    const upload = holding('uploadfiletoserver')
    await openTaskReport(query)
    await tapTwice(button('拍摄基础'))
    await expect.poll(() => count('uploadfiletoserver')).toBe(1)
    expect(called('Camera.takePicture')).toHaveLength(1)
    await file()
    await told('照片正在上传，请稍后再提交')
    await button('返回').click()
    await shows('Login')
    await openTaskReport(query)
    await expect.element(button('照片正在上传')).toBeDisabled()
    upload.release()
    // The drafts may be read again only after the uploaded photo's path has reached storage;
    // sooner, the reading would find the photo unfinished.
    await expect.poll(() => JSON.stringify(localStorage)).toContain('photo/')
    readDrafts()
    await openTaskReport(query)
    await expect.poll(photographed).toBe(1)
    expect(count(saving)).toBe(0)
    expect(called('Camera.takePicture')).toHaveLength(1)
  })

  test.each(['spectionUp', 'QuickInspection'])(
    'by opening %s while the patrol is being sent',
    async (name) => {
      phone()
      const { query } = openTask()
      const answer = holding(saving)
      await openTaskReport(query)
      await summary.fill('无异常')
      await file()
      await button('返回').click()
      await shows('Login')
      await open(name, { query })
      await told('正在提交，请稍候')
      // A DOM click acts at once, whatever state the button is in. It tries to send the patrol a
      // second time while the first answer is still held back.
      document.querySelector<HTMLElement>('footer button')!.click()
      answer.release()
      await shows('Login')
      expect(count(saving)).toBe(1)
      await open(name, { query })
      await expect.element(summary).toHaveValue('')
    },
  )
})

test('a phone without position, camera and services still files a patrol', async () => {
  // `phone()` is not used, so this shell has no address to give, and its camera fails.
  nativeShell({ 'Camera.takePicture': new Error('no camera') })
  const paths = [
    'getDefectRecordByTower',
    'getHiddenDangerByTower',
    'getInspectionItem',
    'getCycleTourTaskList',
  ]
  // The dangers are left without an answer while the other paths fail with a null message, so both
  // a silent service and one that gives no reason are covered.
  for (const path of paths) {
    answering(path, path.startsWith('getH') ? silence : { code: 500, msg: null })
  }
  await openTaskReport(openTask({ lng: null }).query)
  await expect.poll(() => button(/点击重试/).elements().length).toBe(2)
  answering('getInspectionItem', { code: 200, data: [{ typeName: '基础', typeValue: '2' }] })
  await button(/点击重试/)
    .first()
    .click()
  await button('拍摄基础').click()
  // The camera's failure has to be dealt with before filing, or the report would still be
  // expecting a picture.
  await expect.poll(awaitsPicture).toBe(false)
  await fileWithoutPlace()
  expect(await sent(saving)).toMatchObject({ distance: '100', signinAddress: '', fileList: '[]' })
})

test('open defects and dangers of the tower are listed, and looked at without harm to the form', async () => {
  phone()
  const danger = { big_type_name: '树竹放电', small_type_name: '毛竹', danger_grade_name: '严重' }
  // The status comes once as a number and once as text. Only H1 is to be listed: one row is
  // expected, and opening it leads to `dangerId=H1`.
  answering('getHiddenDangerByTower', {
    code: 200,
    data: [
      { ...danger, id: 'H1', danger_status: 2 },
      { ...danger, id: 'H2', danger_status: '4' },
    ],
  })
  await openTaskReport()
  await summary.fill('毛竹较高')
  await expect.poll(() => page.getByText('树竹放电 - 毛竹').elements().length).toBe(1)
  await page.getByText('树竹放电 - 毛竹').click()
  await expect.poll(() => router.currentRoute.value.fullPath).toBe('/HiddenDetail?dangerId=H1')
  await back()
  await expect.element(summary).toHaveValue('毛竹较高')
})
