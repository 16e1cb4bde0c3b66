import { beforeEach, describe, expect, test, vi } from 'vitest'
import { back } from '@/app/services/navigation'
import { router } from '@/app/services/router'
import { readText, store } from '@/app/services/stored'
import { answering, camera, count, nativeShell, openScreen, page, sent, silence, world } from '@/testing'
import { plansOf } from '@sandbox/areas/patrol-plans/ledger'

const saving = 'appTourRecord/saveRecord'
const button = (name: string | RegExp) => page.getByRole('button', { name, exact: typeof name === 'string' })
const summary = page.getByLabelText('巡视小结')
const screen = () => String(router.currentRoute.value.name)
const photographed = () => document.querySelectorAll('.photo-grid img').length
const file = () => button('巡视上报').click()

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] })
})

/** A phone that takes pictures and knows where it is */
const phone = (more: Record<string, unknown> = {}) =>
  nativeShell({
    ...camera,
    'ShowActivityPlugin.getAddress': { address: '柳泉路 86 号', lat: 36, lon: 117 },
    ...more,
  })

/** The phone is asked for its position once a second. */
const passSecond = () => vi.advanceTimersByTimeAsync(1000)

async function photograph(item: string) {
  const before = photographed()
  await button(`拍摄${item}`).click()
  await expect.poll(photographed).toBe(before + 1)
}

/** An open task of a periodic patrol, as the task list hands it over */
function openTask(more: object = {}) {
  const plan = plansOf(world).find(
    ({ planType, tasks }) => planType === '1' && tasks.some(({ patrol }) => !patrol),
  )!
  const task = plan.tasks.find(({ patrol }) => !patrol)!
  const { line } = plan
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

/** Rows of the chosen place, from voltage to tower */
const place = () => [...document.querySelectorAll('.form-row .value')].map((value) => value.textContent)
const pick = async (level: string, option: string) => {
  await button(new RegExp(level)).click()
  await button(option).click()
}

test('a patrol is filed once, with the photographed items only, and finishes its task', async () => {
  const { called } = phone()
  const { task, query } = openTask()
  await openTaskReport(query)
  await photograph('基础')
  await photograph('杆号牌')
  await passSecond()
  await summary.fill('无异常')
  document.querySelector<HTMLElement>('footer button')!.click()
  document.querySelector<HTMLElement>('footer button')!.click()
  await expect.poll(screen).toBe('Login')

  expect(count(saving)).toBe(1)
  const report = await sent(saving)
  const photo = { flieType: '1', crateTime: report.signInTime, picType: '2', fliePath: expect.any(String) }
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
  const [, request, answer] = called('VPNPlugins.writeError').at(-1) as string[]
  expect(JSON.parse(JSON.parse(request).fileList)).toHaveLength(2)
  expect(JSON.parse(answer)).toMatchObject({ status: 200, body: { code: 200 } })

  await openTaskReport(query)
  await expect.element(summary).toHaveValue('')
})

describe('where the patrol was', () => {
  test('is chosen from voltage to tower, and the first gap is said', async () => {
    phone()
    await openScreen('spectionUp', { query: { entryType: '0' } })
    const line = world.province.lines.find(({ city }) => city.name === '云汉公司')!
    const steps: [string, () => Promise<void>][] = [
      ['请选择电压等级', () => pick('电压等级', line.voltage.name)],
      ['请选择线路名称', () => pick('线路名称', line.fullName)],
      ['请选择杆塔名称', () => pick('杆塔名称', line.towers[3].number)],
    ]
    for (const [gap, choose] of steps) {
      await file()
      await expect.element(page.getByText(gap, { exact: true })).toBeVisible()
      await choose()
    }
    expect(count(saving)).toBe(0)
    await file()
    await expect.poll(() => count(saving)).toBe(1)
    expect(await sent(saving)).toMatchObject({ towerId: line.towers[3].id, planId: '', taskId: '' })
  })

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
    phone()
    answering('getNearTowerList', { code: 200, data: [near] })
    const scanned = { dydj: 'V9', dydjmc: '500kV', ssxl: 'L9', xlmc: '云汉线', gtbhId: 'T9', gtbh: '#009' }
    for (const [key, value] of Object.entries(scanned)) store(key as 'dydj', value)
    await openScreen('QuickInspection', { query })
    await expect.element(page.getByRole('heading', { name: title })).toBeVisible()
    expect(place()).toEqual(preset)
    expect(document.querySelectorAll('.form-row:not(.locked)')).toHaveLength(free)

    await button('附近杆塔').click()
    await passSecond()
    await button('汉东线 -- #001').click()
    expect(place()).toEqual(afterNear)
    expect(await sent('getNearTowerList')).toEqual({ lat: '36', lng: '117', lineId })
  })

  test('the distance is measured to the tower shown, wherever it came from; 100 when a place is unknown', async () => {
    const [tower, other] = world.province.lines[0].towers
    phone({ 'ShowActivityPlugin.getAddress': { address: '', lat: tower.lat, lon: tower.lng } })
    const scanned = { ssxl: tower.lineId, gtbhId: tower.id, gtbh: tower.number, dydj: '1' }
    for (const [key, value] of Object.entries(scanned)) store(key as 'dydj', value)
    answering(saving, { code: 500, msg: '重复上报' })
    await openScreen('spectionUp', { query: { type: '0' } })
    await file()
    await expect.poll(() => count(saving)).toBe(1)
    expect((await sent(saving)).distance).toBe('100')

    await passSecond()
    await expect.element(page.getByText('重复上报')).toBeVisible()
    await file()
    await expect.poll(() => count(saving)).toBe(2)
    expect((await sent(saving)).distance).toBe('0')

    await pick('杆塔名称', other.number)
    await file()
    await expect.poll(() => count(saving)).toBe(3)
    const { distance, towerId } = await sent(saving)
    expect(towerId).toBe(other.id)
    expect(Number(distance)).toBeGreaterThan(100)
  })
})

describe('nothing that was entered is lost', () => {
  test('by reporting a defect on the way, whose id goes with the patrol once', async () => {
    phone()
    await openTaskReport()
    await photograph('基础')
    await summary.fill('导线断股')
    await button('新增缺陷').click()
    await expect.poll(screen).toBe('addDefect')
    expect(JSON.parse(readText('bean'))).toMatchObject({ contentValue: '导线断股', signFileList: [] })
    store('defectIds', 'D7')

    await back()
    await expect.element(summary).toHaveValue('导线断股')
    expect(photographed()).toBe(1)
    await button('新增隐患').click()
    await expect.poll(screen).toBe('dangerPage')
    expect(readText('defectIds')).toBe('D7')
    store('hiddenIds', 'H8')
    await back()
    await expect.element(summary).toHaveValue('导线断股')
    await file()
    await expect.poll(() => count(saving)).toBe(1)
    expect(await sent(saving)).toMatchObject({ defectIds: 'D7', dangerIds: 'H8', tourContent: '导线断股' })
  })

  test('by a refused or unanswered submission, by the end of the application, or by another patrol', async () => {
    phone()
    const { query } = openTask()
    await openTaskReport(query)
    await photograph('基础')
    await summary.fill('无异常')
    expect(readText('patrolDrafts')).toContain('无异常')
    for (const [answer, words] of [
      [{ code: 500, msg: '任务已结束' }, '任务已结束'],
      [new TypeError('Failed to fetch'), '网络请求失败!!!'],
      [null, '网络请求失败!!!'],
    ] as const) {
      answering(saving, answer)
      await file()
      await expect.element(page.getByText(words)).toBeVisible()
      expect(photographed()).toBe(1)
    }

    await openScreen('spectionUp', { query: { entryType: '0' } })
    await expect.element(summary).toHaveValue('')
    expect(photographed()).toBe(0)
    await summary.fill('另一次巡视')

    await openTaskReport(query)
    await expect.element(summary).toHaveValue('无异常')
    expect(photographed()).toBe(1)

    await button('返回').click()
    await expect.poll(screen).toBe('Login')
    await openTaskReport(query)
    await expect.element(summary).toHaveValue('')
  })

  test('by a photo that is still on its way', async () => {
    phone()
    let arrive = (_: unknown) => {}
    answering('uploadfiletoserver', () => new Promise((resolve) => (arrive = resolve)))
    await openTaskReport()
    await button('拍摄基础').click()
    await expect.poll(() => count('uploadfiletoserver')).toBe(1)
    for (const action of ['巡视上报', '新增隐患']) {
      await button(action).click()
      await expect.element(page.getByText('照片正在上传，请稍候')).toBeVisible()
    }
    expect(screen()).toBe('spectionUp')
    expect(count(saving)).toBe(0)

    arrive({ code: 500 })
    await expect.element(page.getByText('图片上传失败，请重新上传')).toBeVisible()
    answering('uploadfiletoserver', { data: { key: 'k', isOss: 1 } })
    await photograph('基础')
  })
})

test('a phone without position, camera and services still files a patrol', async () => {
  nativeShell({ 'Camera.takePicture': new Error('no camera') })
  for (const path of ['getDefectRecordByTower', 'getHiddenDangerByTower', 'getInspectionItem']) {
    answering(path, path.startsWith('getH') ? silence : { code: 500, msg: null })
  }
  await openTaskReport(openTask({ lng: null }).query)
  await page.getByText('获取定位中...').click()
  await expect.element(page.getByText('获取定位中...')).not.toBeInTheDocument()
  answering('getInspectionItem', { code: 200, data: [{ typeName: '基础', typeValue: '2' }] })
  await button('暂无检查项，点击刷新').click()
  await button('拍摄基础').click()
  await file()
  await expect.poll(() => count(saving)).toBe(1)
  expect(await sent(saving)).toMatchObject({ distance: '100', signinAddress: '', fileList: '[]' })
})

test('open defects and dangers of the tower are listed, and looked at without harm to the form', async () => {
  phone()
  const danger = { big_type_name: '树竹放电', small_type_name: '毛竹', danger_grade_name: '严重' }
  answering('getHiddenDangerByTower', {
    code: 200,
    data: [
      { ...danger, id: 'H1', danger_status: 2 },
      { ...danger, id: 'H2', danger_status: '4' },
    ],
  })
  await openTaskReport()
  await summary.fill('毛竹较高')
  expect(page.getByText('树竹放电 - 毛竹').elements()).toHaveLength(1)
  await page.getByText('树竹放电 - 毛竹').click()
  await expect.poll(() => router.currentRoute.value.fullPath).toBe('/HiddenDetail?dangerId=H1')
  await back()
  await expect.element(summary).toHaveValue('毛竹较高')
})
