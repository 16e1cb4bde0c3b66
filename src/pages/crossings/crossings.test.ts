/*
 * Runs the crossing screens in a page against a sandbox world, from the ledger and its edit form
 * to the statistics and the overview. Most tests prepare a crossing with `first` or open its form
 * with `edit`, then act as a user would and compare the request that was sent with what the
 * screens show. `holding` keeps an answer back until the test releases or loses it, which makes
 * the moments in between visible. The world's records are live objects, so changing one while a
 * form is open plays the part of a colleague.
 */
import { expect, test, vi } from 'vitest'
import { camerasOf, crossingsOf } from '@sandbox/areas/crossings/state'
import { patrolsOf } from '@sandbox/areas/patrol/state'
import { day } from '@/app/services/dates'
import { open } from '@/app/services/navigation'
import {
  answering,
  button,
  camera,
  card,
  choose,
  count,
  fieldWith,
  good,
  holding,
  jpeg,
  nativeShell,
  networkError,
  openScreen,
  page,
  picturesShown,
  requestsTo,
  sent,
  shows,
  told,
  world,
} from '@/testing'

/**
 * A locator searches each time it is used, so it can be made before any dialog is open.
 */
const dialog = page.getByRole('dialog')
/**
 * Counts from 0 and gives undefined while there is no such chart, so it can be polled.
 */
const drawn = (nth: number) => document.querySelectorAll('.chart')[nth]?.textContent

/** The first row of the lists, over a highway and with one photo of the whole */
function first() {
  // Changes the sandbox's own record, so it has to run before the screen that should show it. Code
  // 4 is 高速公路, and photo type 2 is the group 全景照片.
  const [crossing] = crossingsOf(world)
  crossing.saved.cross_type = '4'
  crossing.photos = [{ id: 'p1', type: '2', name: 'a.jpg', key: 'a' }]
  return crossing
}
async function edit() {
  const crossing = first()
  await openScreen('updateStride', { record: { id: crossing.id } })
  await told('提交信息')
  return crossing
}
/**
 * The first button only asks; the request goes out once the question is confirmed. Tests that
 * expect a refusal press the first button alone.
 */
async function save() {
  await button('修改').click()
  await button('确认').click()
}

test('a changed crossing is in both lists and the figures with its texts unharmed, and its patrol is filed for its tower', async () => {
  nativeShell({ 'ShowActivityPlugin.getAddress': { address: '城南路', lat: 31.1, lon: 111.2 } })
  const { id, saved: before } = first()
  // Texts that suffer if they are encoded or decoded once too often or too seldom: "%25" would
  // shrink to "%", "+" would become a space, and "&" would cut a form field short.
  const [name, conductor, remark] = ['云泽高铁 K12+300 & 100%25', '2×JL/G1A-400 50%', '1+1=2 & 5%20']
  // Counted after `first` has made its crossing one over a highway, so the change below must add
  // exactly one.
  const railways = crossingsOf(world).filter(({ saved }) => saved.cross_type === '1').length
  const tower = world.province.line(before.line_id)!.towers[4]

  await openScreen('strideListNew', { as: 'admin' })
  await button('修改').first().click()
  await choose('跨越物类型', '高速铁路')
  await choose('PMS跨越档小号侧杆塔', tower.number)
  // The position has to arrive before saving, because a form that still awaits a look-up refuses
  // to be saved.
  await expect.element(fieldWith('小号侧经度')).toHaveValue(tower.lng.toFixed(6))
  await fieldWith('被跨越物名称').fill(name)
  await fieldWith('跨越段导线型号').fill(conductor)
  await fieldWith('备注').fill(remark)
  await save()
  await shows('strideListNew')
  // Three texts still carry one encoding after the form has been parsed, while the remark doesn't.
  // All that the user left alone goes back as it was.
  expect(await sent('tripleSpan/save')).toEqual({
    ...before,
    'connection-from': 'app',
    use_flag: '1',
    id,
    cross_type: '1',
    remark,
    line: encodeURIComponent(before.line),
    cross_article: encodeURIComponent(name),
    conductor_type: encodeURIComponent(conductor),
    start_running_tower_id: tower.id,
    start_tower: tower.number,
    start_tower_lon: tower.lng.toFixed(6),
    start_tower_lat: tower.lat.toFixed(6),
  })
  await card(`高速铁路(${name})`).getByRole('heading').click()
  await expect.element(dialog).toHaveTextContent(remark)

  await openScreen('strideDetail')
  // The older list and the figures call the same kind 跨高铁, which the ledger calls 高速铁路.
  await expect.element(card(`跨高铁(${name})`)).toHaveTextContent(conductor)
  await openScreen('stride')
  await expect.element(button(/跨高铁/)).toHaveTextContent(new RegExp(`^${railways + 1}\\s*跨高铁`))

  await openScreen('threeSpans')
  await card(name).getByText('快速巡视').click()
  await button('巡视上报').click()
  await expect.poll(() => patrolsOf(world)[0].tower).toBe(tower)
}, 90_000)

test('a new line empties towers, texts and positions together, and nothing is saved before its voltage has come', async () => {
  const { saved } = await edit()
  await choose('市公司', '云汉公司')
  await expect.element(button(/请选择县公司/)).toBeVisible()
  // A new unit alone leaves the texts of the old line in place. They go when a new line is chosen.
  await expect.element(fieldWith('小号侧经度')).toHaveValue(saved.start_tower_lon)
  // Must be set before the line is chosen, or the request would already have been answered.
  const voltage = holding('getLineInfo')
  await choose('PMS线路', '220kV城南一线')
  await button('修改').click()
  await told('正在获取线路和杆塔信息，请稍候')
  voltage.lose()
  await expect.element(button(/点击重试/)).toBeVisible()
  // A failed look-up blocks saving just as a pending one does, and no question may open that would
  // cover the retry button.
  await button('修改').click()
  // No question lies over it.
  holding('getLineInfo').release()
  await button(/点击重试/).click()
  await told('220kV')
  // Only the start is chosen, so the section's text ends with its hyphen.
  await choose('PMS起点耐张塔', '#002')
  await told('#002-')
  // Cancelling the date picker must not put a date into the request that follows.
  await button(/跨越段投运日期/).click()
  await dialog.getByText('取消').click()
  // The refusal also keeps the form open, so that the date can still be tried below.
  answering('tripleSpan/save', { code: 500, msg: '重复' })
  await save()
  await told('保存失败：重复')
  // The county went with the old unit, but the team stays. The towers that were not chosen again
  // are empty in id, text and position.
  expect(await sent('tripleSpan/save')).toMatchObject({
    ywdw_id: 'PMS-C01',
    county_id: '',
    group_id: saved.group_id,
    line_id: 'L027',
    voltage_code: '33',
    section: '#002-',
    section_end_tower_id: '',
    start_running_tower_id: '',
    start_tower: '',
    start_tower_lon: '',
    end_tower: '',
    end_tower_lat: '',
    construction_date: '',
  })
  await button(/跨越段投运日期/).click()
  await dialog.getByText('确认').first().click()
  await told(`${day()} 00:00`)
}, 60_000)

test('a record without a unit id finds it by name; one without tower ids keeps its texts until the line changes', async () => {
  // Has the city's name without its id, texts without tower ids, and two numbers where other
  // records have texts.
  answering(
    'tripleSpan/get',
    good({
      id: 'x',
      city: '云汉公司',
      line: '旧线',
      section: '#7',
      start_tower: '#7',
      start_tower_lon: 110.5,
      tension_type: 2,
    }),
  )
  await openScreen('updateStride', { record: { id: 'x' } })
  await expect.element(button(/耐张段形式.*耐直耐/)).toBeVisible()
  await save()
  await told('保存失败：跨越点不存在')
  // The numbers come back as texts, 110.5 as "110.5" and 2 as "2", and the unit has got its id.
  expect(await sent('tripleSpan/save')).toMatchObject({
    ywdw_id: 'PMS-C01',
    section: '#7',
    start_tower_lon: '110.5',
    tension_type: '2',
  })
  // No tower was ever chosen here, yet its texts must go, because every look-up also watches the
  // line.
  await choose('PMS线路', '220kV城南一线')
  await expect.element(fieldWith('小号侧经度')).toHaveValue('')
  await expect.element(page.getByText('#7').first()).not.toBeInTheDocument()
})

test('a tower stays with its line, though a colleague has moved the crossing to another one', async () => {
  const { saved } = await edit()
  const { id: line_id, towers } = world.province.line(saved.line_id)!
  await choose('PMS跨越档小号侧杆塔', towers[4].number)
  await expect.element(fieldWith('小号侧经度')).toHaveValue(towers[4].lng.toFixed(6))
  // Taken out before the loop below overwrites the record; these are the values that the user saw.
  const { section, end_running_tower_id } = saved
  const other = crossingsOf(world).find((one) => one.saved.line_id !== line_id)!.saved
  // Plays the colleague: the stored crossing now lies on another line while the form is still
  // open.
  for (const key of ['line_id', 'line', 'section', 'end_running_tower_id'] as const) saved[key] = other[key]
  await save()
  // The user changed only a tower, but line, section and far tower go along as the form had them.
  // Otherwise the tower would end up on the colleague's line.
  await expect
    .poll(() => sent('tripleSpan/save'))
    .toMatchObject({ line_id, section, start_running_tower_id: towers[4].id, end_running_tower_id })
})

test.each(['lost', 'still awaited'])(
  'what was %s for a new line and its towers when the form was left is read once it is opened again',
  async (outcome) => {
    await edit()
    const { id: line_id, towers, voltage } = world.province.line('L027')!
    const paths = ['getLineInfo', 'getLinesTowers', 'findCoordinateByTower']
    // Three paths serve four look-ups, since both towers of the span ask the same one for their
    // position. That is why four retry buttons are expected below.
    const lookups = paths.map(holding)
    await choose('市公司', '云汉公司')
    await choose('PMS线路', '220kV城南一线')
    await choose('PMS起点耐张塔', towers[1].number)
    await choose('PMS跨越档小号侧杆塔', towers[2].number)
    await choose('PMS跨越档大号侧杆塔', towers[3].number)
    // Typed while the position is still awaited. The answer may fill the latitude but must leave
    // this longitude alone.
    await fieldWith('小号侧经度').fill('110.5')
    if (outcome === 'lost') {
      for (const { lose } of lookups) lose()
      await expect.poll(() => button(/点击重试/).elements().length).toBe(4)
    }
    await button('修改').click()
    await button('返回').last().click()
    // Held back again before the form is reopened, so that it can be seen waiting for the readings
    // it starts by itself.
    const again = paths.map(holding)
    await open('waiting')
    await button('继续').click()
    await button('修改').click()
    await told('正在获取线路和杆塔信息，请稍候')
    for (const { release } of again) release()
    // The far tower's latitude shows that the readings have been taken over, and only then can the
    // form be saved.
    await expect.element(fieldWith('大号侧纬度')).toHaveValue(towers[3].lat.toFixed(6))
    await save()
    await expect
      .poll(() => sent('tripleSpan/save'))
      .toMatchObject({
        line_id,
        voltage_code: voltage.code,
        section: `${towers[1].number}-`,
        start_running_tower_id: towers[2].id,
        start_tower: towers[2].number,
        start_tower_lon: '110.5',
        start_tower_lat: towers[2].lat.toFixed(6),
        end_tower: towers[3].number,
        end_tower_lon: towers[3].lng.toFixed(6),
      })
  },
  60_000,
)

test('a tower that its record has without number and position keeps what is typed for it, also in a form that is opened again', async () => {
  const unknown = {
    start_tower: '',
    start_tower_lat: '',
    end_tower: '',
    end_tower_lon: '',
    end_tower_lat: '',
  }
  // `edit` calls `first` again, which sets only the kind and the photos, so these empty texts
  // survive.
  Object.assign(first().saved, unknown)
  await edit()
  await fieldWith('小号侧经度').fill('110.5')
  answering('tripleSpan/save', { code: 500, msg: '服务维护中' })
  await save()
  await told('保存失败：服务维护中')
  await button('返回').last().click()
  await open('waiting')
  await button('继续').click()
  await save()
  await expect.poll(() => count('tripleSpan/save')).toBe(2)
  expect(await sent('tripleSpan/save')).toMatchObject({ ...unknown, start_tower_lon: '110.5' })
  // The tower has an id but was not chosen anew, so its position is not looked up, neither at
  // first nor after reopening.
  expect(count('findCoordinateByTower')).toBe(0)
})

test('a position that a colleague enters by hand, without a tower, goes back with another’s remark', async () => {
  const { saved } = await edit()
  const position = { end_tower_lon: '117.55', end_tower_lat: '31.66' }
  // Nor has its new line a name.
  const { id: line_id } = world.province.lines.find(({ id }) => id !== saved.line_id)!
  // Changes the record under the open form. The user touches none of the fields that go together,
  // so they must be sent as the colleague left them, even where they are empty.
  Object.assign(saved, { end_running_tower_id: '', end_tower: '', ...position, line_id, line: '' })
  await fieldWith('备注').fill('已改双串')
  await save()
  await expect
    .poll(() => sent('tripleSpan/save'))
    .toMatchObject({ remark: '已改双串', end_running_tower_id: '', ...position, line_id, line: '' })
})

test('a change that waits says which of its line’s crossings it is about, and leads to it', async () => {
  const { cross_article, section } = first().saved
  await openScreen('strideListNew', { as: 'admin' })
  await button('修改').first().click()
  await fieldWith('备注').fill('已改双串')
  answering('tripleSpan/save', { code: 500, msg: '服务维护中' })
  await save()
  await told('保存失败：服务维护中')
  await open('waiting')
  // The object's name and the section tell this crossing from others on the same line.
  for (const text of [cross_article, section])
    await expect.element(card('跨越点修改')).toHaveTextContent(text)
  await button('继续').click()
  await expect.element(fieldWith('备注')).toHaveValue('已改双串')
})

test('form and crossed object are named by their codes, as the dictionaries have them', async () => {
  // Code 9 lies beyond the five built-in forms, so its name can only come from the dictionary.
  answering('tripleSpan/get', good({ id: 'x', ywdw_id: 'PMS-C01', tension_type: 9, cross_type: '1' }))
  // One code is a number in the record and a text here, the other the reverse, so they match only
  // if both are compared as text. Both dictionaries get this same answer.
  answering('getBusinessDictList', [
    { name: '高铁', typeValue: 1 },
    { name: '孤立档', typeValue: '9' },
  ])
  await openScreen('updateStride', { record: { id: 'x' } })
  await expect.element(button(/耐张段形式.*孤立档/)).toBeVisible()
  await expect.element(button(/跨越物类型.*高铁/)).toBeVisible()
})

const whole = page.getByRole('group', { name: '全景照片' })
const ofSize = (bytes: number) => {
  const data = new Uint8Array(bytes)
  // Starts with a real JPEG and fills up with zeros, which gives a picture of exactly the wanted
  // size.
  data.set(jpeg())
  return { ...camera, 'Files.read': { name: 'a.jpg', data: data.buffer } }
}

// The count of 9 in two of the answers is a trap: it would show if a refused photo's answer were
// believed, or if the oversized photo were sent at all. That one is a single byte above 8 MiB.
test.each([
  ['refused', '相册', camera, { code: 500, msg: '存储已满', count: 9 }, '图片上传失败'],
  ['turned away', '拍照', camera, () => new Response('', { status: 413 }), '图片上传失败：服务器返回 413'],
  ['too large', '拍照', ofSize(8 * 1024 * 1024 + 1), { count: 9 }, '图片超过8M'],
])('a photo that is %s is not counted', async (_, source, phone, answer, message) => {
  nativeShell(phone)
  answering('uploadFile', answer)
  await edit()
  await whole.getByLabelText(source).click()
  await told(message)
  await expect.element(whole).toHaveTextContent('已上传 1 张')
})

test('photos are counted as the record has them once an upload got no answer, and it keeps its time', async () => {
  nativeShell(camera)
  const { photos } = await edit()
  // Stands for the photo that did reach the service although its answer was lost. Added after the
  // form is open, it can be counted only by asking again.
  photos.push({ id: 'p2', type: '2', name: 'b.jpg', key: 'b' })
  answering('uploadFile', networkError())
  await whole.getByLabelText('拍照').click()
  await told('没有收到答复，照片可能已经送达，请核对')
  await expect.element(whole).toHaveTextContent('已上传 2 张')
  // Moves the clock on by a minute, so a name made anew for the second upload would differ from
  // the first.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 60_000 })
  await button(/^重新上传照片/).click()
  await expect.poll(() => count('uploadFile')).toBe(2)
  const [before, again] = await Promise.all([sent('uploadFile', 0), sent('uploadFile', 1)])
  expect(again.files.name).toBe(before.files.name)
})

test('a photo whose answer is lost after its form was cancelled is said to wait', async () => {
  nativeShell(camera)
  await edit()
  // Held so that the form is already gone when the answer fails. The message must then say by
  // itself which photo it is about.
  const upload = holding('uploadFile')
  await whole.getByLabelText('相册').click()
  await expect.poll(() => count('uploadFile')).toBe(1)
  await button('取消').last().click()
  await expect.element(card(':')).toBeVisible()
  upload.lose()
  await told('跨越点全景照片：没有收到答复，照片可能已经送达，请核对，内容已留在“未提交”')
})

test('photos are stored and deleted at once, each in its group, and the list counts them though the form is cancelled', async () => {
  // Exactly 8 MiB, the largest size that is still accepted.
  nativeShell(ofSize(8 * 1024 * 1024))
  const crossing = first()
  await openScreen('strideListNew')
  await button('修改').first().click()
  const big = page.getByRole('group', { name: '大号侧照片' })
  for (const photos of [1, 2]) {
    await big.getByLabelText('拍照').click()
    await expect.element(big).toHaveTextContent(`已上传 ${photos} 张`)
  }
  const { files, ...fields } = await sent('uploadFile')
  expect(fields).toMatchObject({ id: crossing.id, type: '0' })
  // The space is encoded and the colons are not. Month, day and hour have no leading zero.
  expect(files.name).toMatch(/^\d{4}-\d\d?-\d\d?%20\d\d?:\d\d:\d\d$/)

  const pictures = picturesShown()
  await whole.getByText('已上传').click()
  await expect
    .poll(pictures)
    .toContainEqual(
      expect.stringMatching(/\?connection-from=app&imagePath=a&transfer_oss=1&disk_path=a&data-original=a$/),
    )
  // Holds the reading that follows a deletion. Until it is done the button stays disabled, so the
  // picture can't be deleted twice.
  const group = holding('findPicture')
  await dialog.getByText('删除').click()
  await button('确认').click()
  await told('加载中...')
  await expect.element(dialog.getByText('删除', { exact: true })).toBeDisabled()
  group.release()
  await told('暂无图片')
  await button('关闭').click()
  await expect.element(whole).toHaveTextContent('已上传 0 张')
  await button('取消').last().click()
  // Two new photos and the deleted one make 2, although the form itself was cancelled.
  await expect.element(card(':')).toHaveTextContent('现场照片(2张)')
}, 60_000)

test.each(['返回', '取消'])(
  'a form left by %s while its photo goes up keeps the photo only, and its row waits to be fresh',
  async (way) => {
    nativeShell(camera)
    first().saved.remark = '原样'
    await openScreen('strideListNew')
    await button('修改').first().click()
    await fieldWith('备注').fill('已改双串')
    const upload = holding('uploadFile')
    await whole.getByLabelText('拍照').click()
    await expect.poll(() => count('uploadFile')).toBe(1)
    await button(way).last().click()
    await expect.element(card(':')).toHaveTextContent('现场照片(1张)')
    // Has to be in place before the upload is released, because its success makes the list read
    // again.
    const list = holding('tripleSpan/page')
    upload.release()
    await told('加载中...')
    for (const name of ['删除', '修改']) await expect.element(button(name).first()).toBeDisabled()
    list.release()
    await button('修改').first().click()
    // The typed remark is gone with the form, while the photo has been stored: one from `first`
    // and one new make 2.
    await expect.element(fieldWith('备注')).toHaveValue('原样')
    await expect.element(whole).toHaveTextContent('已上传 2 张')
  },
  60_000,
)

test.each([
  ['strideListNew', '跨越类型', 'imagePath=stored'],
  ['threeSpans', '跨越形式', 'imagePath=object&transfer_oss=1&disk_path=object'],
])(
  '%s: photos open on the last tab; filters count at once, and a new unit drops the voltage',
  async (name, kind, address) => {
    // The two addresses differ, which shows which of them each screen passes on.
    answering('findPicture', good([{ file_url: 'stored', oss_url: 'object' }]))
    const pictures = picturesShown()
    await openScreen(name)
    await button(/现场照片/)
      .first()
      .click()
    await page.getByRole('tab', { name: '大号侧照片' }).click()
    await button('关闭').click()
    await button(/现场照片/)
      .nth(1)
      .click()
    // The second crossing opens at once on the tab that was last used for the first one, type 0.
    await expect
      .poll(() => sent('findPicture'))
      .toMatchObject({ type: '0', relevanceId: crossingsOf(world)[1].id })
    await expect.poll(pictures).toContainEqual(expect.stringMatching(`connection-from=app&${address}$`))
    await button('关闭').click()

    await choose('电压等级', '220kV')
    await choose(kind, '高速公路')
    await choose('耐张段形式', '耐直耐')
    await choose('是否关联PMS系统', '已关联')
    await expect.poll(() => sent('tripleSpan/page')).toMatchObject({ dydjs: '33', pms_flag: '1' })
    // Drops the voltage chosen above: `dydjs` was "33" and is now empty, while the other filters
    // stay.
    await choose('运维单位', '云汉公司')
    // Both signs have a meaning in a URL, so they arrive whole only if the query encodes them.
    await page.getByPlaceholder('线路名称').fill('a&b#')
    await expect
      .poll(() => sent('tripleSpan/page'))
      .toEqual({
        'connection-from': 'app',
        pageNo: '1',
        pageSize: '12',
        city: '云汉公司',
        dydjs: '',
        cross_type: '4',
        line: 'a&b#',
        tension_type: '2',
        pms_flag: '1',
      })
    await told('没有更多了')
    await expect.element(page.getByRole('heading', { level: 1 })).toHaveTextContent('(0)')
  },
  60_000,
)

test('a crossing is deleted after a question, and its row stays until the list is read again', async () => {
  const { id, saved } = first()
  saved.cross_article = '待删除'
  await openScreen('threeSpans')
  await button('删除').first().click()
  await button('确认').click()
  await told('删除成功')
  expect(await sent('batchDelete')).toMatchObject({ ids: id })
  await expect.element(card('待删除')).toBeVisible()
  // The row is still shown but no longer exists, so neither button may act on it.
  for (const name of ['删除', '修改']) await expect.element(button(name).first()).toBeDisabled()
  // A changed filter reads the list again, and the heading's total shows that this text still
  // matches every remaining crossing.
  await page.getByPlaceholder('线路名称').fill('kV')
  await expect.element(page.getByText(`三跨巡视(${crossingsOf(world).length})`)).toBeVisible()
  await expect.element(card('待删除')).not.toBeInTheDocument()
})

test("the older list has its own codes and leads to a crossing's devices, of which one without pictures shows none", async () => {
  await openScreen('strideDetail')
  await choose('跨越类型', '跨高速公路')
  // Here a highway has code 3, not the 4 of the ledger, so the codes of the two lists can't be
  // exchanged.
  await expect
    .poll(() => sent('stridePageInfo'))
    .toMatchObject({ STRIDE_TYPE_ID: '3', MAINTENANCE_UNIT: '', DYDJ: '', LINE: '' })
  const crossing = crossingsOf(world).find(({ saved }) => saved.cross_type === '4')!
  answering(
    'getEquip',
    good([
      { equipName: '甲', picList: ['a', 'b'] },
      { equipName: '乙', picList: [] },
    ]),
  )
  await card('跨高速公路')
    .getByText(`可视化(${camerasOf(crossing).length}台)`)
    .click()
  await told('乙')
  expect(await sent('getEquip')).toMatchObject({ id: crossing.id, pageSize: '12' })
  await button('查看照片').click()
  await told('1 / 2')
  await expect.element(button('下载')).toBeVisible()
})

test('the days of the dangers count once their end is chosen, and the unit is sent by its id', async () => {
  await openScreen('strideYhList')
  await expect.element(card(':')).toBeVisible()
  // Scrolling may ask for further pages. Counting only first pages tells how often the filter
  // itself has been applied. The clone leaves each request readable for the next poll.
  const firstPages = async () => {
    const all = requestsTo('triple/hidden/page')
    return (await Promise.all(all.map(({ request }) => request.clone().json()))).filter(
      ({ pageNo }) => pageNo === 1,
    )
  }
  // Opens the picker behind a button, moves the year by `years` if it isn't 0, confirms, and waits
  // until the picker is gone so that the next one isn't mistaken for it.
  async function turn(label: string, years = 0) {
    await button(label).click()
    const wheel = page.getByRole('dialog', { name: /时间|月份/ })
    if (years) await wheel.getByText(String(new Date().getFullYear() + years)).click()
    await wheel.getByText('确认').click()
    await expect.element(wheel).not.toBeInTheDocument()
  }
  await turn('完成时间(起始)', 1)
  // Today lies before the start a year ahead, so the range is refused and no new request goes out.
  await turn('完成时间(结束)')
  await told('开始时间不能大于结束时间')
  expect(await firstPages()).toHaveLength(1)
  // The end button now bears today's date. Two years ahead lies after the start, and the range
  // counts.
  await turn(day(), 2)
  await expect.poll(firstPages).toHaveLength(2)
  await turn('计划治理月份')
  await choose('运维单位', '云汉公司')
  await choose('治理状态', '未治理')
  await expect
    .poll(async () => (await firstPages()).at(-1))
    .toEqual({
      pageNo: 1,
      pageSize: 12,
      complete: '2',
      officeId: 'PMS-C01',
      governYear: day().slice(0, 7),
      startTime: expect.stringMatching(`^${new Date().getFullYear() + 1}-`),
      endTime: expect.stringMatching(`^${new Date().getFullYear() + 2}-`),
      hiddenType: '',
      lineName: '',
      tripleForm: '',
      voltageCode: '',
      tripleType: '',
    })
}, 60_000)

test('the statistics read kinds by position, turn the voltages round and leave two units out', async () => {
  // The kinds have no names, only places: the first value belongs to 跨重要通道 and the second to 跨高速.
  // The third is missing and counts as 0.
  answering('strideTypePercent', good([{ value: 7 }, { value: 8 }]))
  // Comes with the low voltage first, while the screen is to show the high one first.
  answering(
    'strideVoltagePercent',
    good([
      { name: '低', value: 1 },
      { name: '高', value: 2 },
    ]),
  )
  answering('strideUnitPercentAPP', good(['电科院', '甲公司', '省公司'].map((unit) => ({ unit, num: 3 }))))
  await openScreen('stride')
  await expect
    .element(page.getByRole('main').last())
    .toHaveTextContent(/2\s*个高1\s*个低0\s*跨高铁8\s*跨高速7\s*跨重要通道/)
  await expect.poll(() => drawn(1)).toContain('甲公司')
  expect(drawn(1)).not.toMatch(/电科院|省公司/)
})

test('the overview sums up, switches its units without asking, and is kept on the way to the ledger', async () => {
  answering(
    'newThreeOverPointDevice',
    good({
      threeDeviceNumMap: {
        xAsix: [{ name: '甲' }, { name: '乙' }],
        yAsix: [{ name: '微拍', value: ['2', '30'] }],
      },
    }),
  )
  answering(
    'newThreeOverPointUnit',
    good({ strideUnitList: [{ name: '点', value: 1 }], strideEquipUnitList: [{ name: '机', value: 0 }] }),
  )
  await openScreen('threeSpansDetail')
  await told(`跨越点总数:${crossingsOf(world).length}个`)
  await told('视频:0个')
  await told('微拍:32个')
  await expect.poll(() => drawn(2)).toContain('点')
  await button('跨越点装置').click()
  await open('strideListNew')
  await button('返回').click()
  await expect.poll(() => drawn(2)).toContain('机')
  // Neither switching to the devices nor coming back from the ledger has asked again.
  expect(count('newThreeOverPointUnit')).toBe(1)
})

test('a month of the governance runs to its last day and has no planned bars; another year takes it back', async () => {
  answering('getAllHiddenYear', good([2023, 2024]))
  answering('getAllHiddenMonth', good(['02']))
  const asked = () => sent('countAndPercentHiddenGroupByUnit')
  await openScreen('strideYhOverview')
  await told('总计')
  await choose(String(new Date().getFullYear()), '2024')
  await choose('月', '02')
  // 2024 is a leap year, so February ends on the 29th. The year is not sent beside the two dates.
  await expect
    .poll(asked)
    .toEqual({ 'connection-from': 'app', plan_start_date: '2024-02-01', plan_end_date: '2024-02-29' })
  expect(await sent('getAllHiddenMonth')).toMatchObject({ govern_year: '2024', govern_status: '1' })
  await told('完成率')
  await expect.element(page.getByText('总计')).not.toBeInTheDocument()
  await choose('2024', '2023')
  // The month belonged to the former year and is dropped, so the year goes out alone and no dates
  // with it.
  await expect.poll(asked).toEqual({ 'connection-from': 'app', govern_year: '2023' })
  await expect.element(button('月')).toBeVisible()
})
