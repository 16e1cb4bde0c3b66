import { createServices } from '@sandbox/services'
import { expect, onTestFinished, test, vi } from 'vitest'
import { day, dayAfter } from '@/app/services/dates'
import { waitingDrafts } from '@/app/services/drafts'
import { store } from '@/app/services/local-storage'
import {
  answering,
  button,
  card,
  cards,
  count,
  fillStorage,
  goodAnswer,
  holding,
  jpeg,
  nativeShell,
  networkError,
  open,
  openScreen,
  page,
  passTime,
  requests,
  sent,
  silence,
  tapFirst,
  tapTwice,
  told,
  world,
} from '@/testing'
import { pictureOf, recordingPhone } from '@/testing/recording-phone'
import { picturesOf } from '@sandbox/areas/common/state'
import { patrolsOf } from '@sandbox/areas/patrol/state'

const photo = 'uploadfiletoserverbase64'
const link = 'saveOffLineRecordFile'
const record = 'saveOffRecord'

function phone(recorded?: Parameters<typeof recordingPhone>[0]) {
  const made = recordingPhone(recorded)
  return { ...made, ...nativeShell(made.answers) }
}

const idle = () => expect.poll(() => document.querySelector('.running, .van-button--loading')).toBeNull()
const sentTab = () => page.getByRole('tab', { name: '已上传' }).click()
const left = page.getByRole('status')

test('a patrol is marked and its outcome shown as soon as it is accepted, its photos when they are linked', async () => {
  const { called, patrol } = phone()
  await openScreen('offLineUpload')
  store('recodeName', '赵磊')
  await expect
    .poll(() => called('OfflinePlugin.recodeList'))
    .toContainEqual([0, `${day()} 00:00:00`, `${day()} 23:59:59`])
  await expect.element(page.getByText('快速巡视')).toBeVisible()

  const photoAnswers = holding(photo)
  await tapFirst('记录上传')
  await told('离线巡视记录上传成功')
  await told('没有更多了')
  expect(patrol.ins_status).toBe(1)
  await expect.element(left).toHaveTextContent('正在上传图片 0/3')
  expect(called('OfflinePlugin.updataImgStatus')).toEqual([])
  // Several at once would be too slow for their time limit on a weak connection.
  await expect.poll(() => count(photo)).toBe(1)
  photoAnswers.release()
  await told('巡视图片文件上传成功')
  await expect.element(left).not.toBeInTheDocument()

  expect(called('OfflinePlugin.updataImgStatus')).toEqual([['1', [1, 2, 3]]])
  expect(called('OfflinePlugin.updataRecodeStatus')).toEqual([['1', 'p1']])
  const { photos, kind, signInTime } = patrolsOf(world).find(({ id }) => id === 'p1')!
  expect([photos.length, kind, signInTime]).toEqual([3, '9', patrol.ins_record_createtime])
  const stored = await Promise.all(
    photos.map(({ fliePath }) => picturesOf(world).get(fliePath!)!.arrayBuffer()),
  )
  expect(stored.map((bytes) => new Uint8Array(bytes).at(-1))).toEqual([1, 2, 3])
  expect(await sent(photo, 0)).toEqual({
    module: 'offlineImg',
    picContent: pictureOf(1),
    suffixName: 'jpg',
    addWatermark: 'true',
    lineName: '500kV云临线#005',
    location: '',
    userName: '赵磊',
    picTime: `${day()} 09:31:00`,
    changeName: true,
    id: 1,
  })
  expect(requests.find(({ line }) => line.includes(photo))!.request.headers.has('token')).toBe(false)
})

/** Fails at the n-th request, before or after the service has done its work. */
function failingOnce(path: string, nth: number, when: 'before' | 'after', failure: unknown) {
  const services = createServices(world)
  let asked = 0
  answering(path, async (request: Request) => {
    const fails = ++asked === nth
    if (fails && when === 'before') return failure
    const answer = await services.fetch(request)
    return fails ? failure : answer
  })
}
const lost = networkError()

test.each<
  [
    string,
    Parameters<typeof failingOnce>,
    message: string,
    photos: number,
    links: number,
    records: number,
    unknown?: object,
  ]
>([
  ['a photo is lost', [photo, 2, 'before', lost], '第2张图片上传失败', 4, 1, 1],
  ['the answer to a photo is lost', [photo, 2, 'after', lost], '第2张图片上传失败', 4, 1, 1],
  ['a photo has no key', [photo, 3, 'before', { code: 200, data: {} }], '第3张图片上传失败', 4, 1, 1],
  ['the photos are refused', [link, 1, 'before', { code: 500 }], '巡视图片上传失败', 3, 2, 1],
  ['the answer to the photos is lost', [link, 1, 'after', lost], '巡视图片上传失败，可能已经送达', 3, 1, 1],
  ['the photos are lost', [link, 1, 'before', lost], '巡视图片上传失败，可能已经送达', 3, 2, 1],
  ['the patrol is refused', [record, 1, 'before', { code: 500, msg: '任务已关闭' }], '任务已关闭', 3, 1, 2],
  ['the answer to the patrol is lost', [record, 1, 'after', lost], '记录可能已经送达：网络请求失败', 3, 1, 1],
  ['the patrol is lost', [record, 1, 'before', lost], '记录可能已经送达：网络请求失败', 3, 1, 2],
  // So may a service answer that has no such record.
  ['the patrol is lost', [record, 1, 'before', lost], '记录可能已经送达：网络请求失败', 3, 1, 2, {}],
])(
  '%s: that stays said, and going on finishes what is missing',
  async (_, failure, message, photos, links, records, unknown) => {
    if (unknown) answering('getRecordInfo', { code: 200, msg: 'SUCCESS', data: unknown })
    const { patrol, pictures } = phone()
    const patrolFails = failure[0] === record
    failingOnce(...failure)
    await openScreen('offLineUpload')
    await tapFirst('记录上传')
    await expect.element(left).toHaveTextContent(message)
    expect(patrol.ins_status).toBe(patrolFails ? 0 : 1)
    expect(pictures.map(({ pic_status }) => pic_status)).toEqual(Array(3).fill(patrolFails ? 1 : 0))

    // The application was closed meanwhile: only what is stored is left.
    await openScreen('offLineUpload')
    await expect.element(left).toHaveTextContent(message)
    if (!patrolFails) await sentTab()
    await tapFirst(patrolFails ? '记录上传' : '继续上传')
    await expect.element(left).not.toBeInTheDocument()
    expect(patrol.ins_status).toBe(1)
    expect([count(photo), count(link), count(record)]).toEqual([photos, links, records])
    const arrived = patrolsOf(world).filter(({ id }) => id === 'p1')
    expect(arrived.map(({ photos }) => photos.length)).toEqual([3])
    expect(pictures.every(({ pic_status }) => pic_status)).toBe(true)
    await expect.poll(waitingDrafts).toEqual([])
  },
)

test('photos that may have arrived are sent again only where their patrol shows that they are missing', async () => {
  phone()
  failingOnce(link, 1, 'after', lost)
  answering(record, lost)
  await openScreen('offLineUpload')
  const unverified = '图片可能已经送达，记录上传后才能核对'
  for (const message of ['巡视图片上传失败，可能已经送达', unverified]) {
    await tapFirst('记录上传')
    await expect.element(left).toHaveTextContent(message)
    await idle()
  }
  answering(record, goodAnswer)
  await tapFirst('记录上传')
  await expect.element(left).not.toBeInTheDocument()
  expect([count(photo), count(link), count(record)]).toEqual([3, 1, 3])
  expect(patrolsOf(world).find(({ id }) => id === 'p1')!.photos).toHaveLength(3)
})

test('a phone that cannot mark a patrol sends it no second time', async () => {
  const { answers, patrol, called } = phone()
  const mark = answers['OfflinePlugin.updataRecodeStatus']
  answers['OfflinePlugin.updataRecodeStatus'] = new Error('busy')
  await openScreen('offLineUpload')
  await tapFirst('记录上传')
  await expect.poll(() => called('OfflinePlugin.updataRecodeStatus').length).toBe(1)
  await idle()
  answers['OfflinePlugin.updataRecodeStatus'] = mark
  await tapFirst('记录上传')
  await expect.poll(() => patrol.ins_status).toBe(1)
  expect([count(photo), count(link), count(record)]).toEqual([3, 1, 1])
})

test('photos that the phone has marked without saying so are not sent again', async () => {
  const { answers, pictures } = phone()
  answers['OfflinePlugin.updataImgStatus'] = () => {
    for (const picture of pictures) picture.pic_status = 1
    return new Error('busy')
  }
  await openScreen('offLineUpload')
  await tapFirst('记录上传')
  await expect.element(left).toHaveTextContent('图片已上传，手机未能标记')
  await sentTab()
  await tapFirst('继续上传')
  await expect.element(left).not.toBeInTheDocument()
  expect([count(photo), count(link), count(record)]).toEqual([3, 1, 1])
})

test('a phone without room for the progress links the photos all the same', async () => {
  const { pictures } = phone()
  await openScreen('offLineUpload')
  fillStorage()
  await tapFirst('记录上传')
  await expect.poll(() => pictures.every(({ pic_status }) => pic_status)).toBe(true)
  await idle()
  expect(patrolsOf(world).find(({ id }) => id === 'p1')!.photos).toHaveLength(3)
})

test.each([
  ['a text', btoa('no picture')],
  ['a JPEG that was cut off', btoa(String.fromCharCode(...jpeg().slice(0, -40)))],
  ['no Base64', '照片'],
])('%s is not uploaded as a photo, and neither holds back nor doubles the others', async (_, text) => {
  const { pictures } = phone()
  pictures[1].pic_url = text
  await openScreen('offLineUpload')
  await tapFirst('记录上传')
  await told('第2张图片已损坏，未上传')
  await idle()
  await sentTab()
  await tapFirst('继续上传')
  await idle()
  expect([count(photo), count(link)]).toEqual([2, 1])
  expect(pictures.map(({ pic_status }) => pic_status)).toEqual([1, 0, 1])
})

test('the days to look at are chosen, and shown', async () => {
  const { called } = phone()
  await openScreen('offLineUpload')
  await page.getByRole('button', { name: '时间区段:' }).click()
  await page.getByText('完成').click()
  await told(`${day()}-${day()}`)
  await expect
    .poll(() => called('OfflinePlugin.recodeList').at(-1))
    .toEqual([1, `${day()} 00:00:00`, `${day()} 23:59:59`])
})

test('an unsent patrol of an earlier day is not passed off as nothing left', async () => {
  const { patrol, pictures } = phone({ on: dayAfter(-20) })
  await openScreen('offLineUpload')
  await told('所选时间区段内没有其他记录')
  await tapFirst('其他日期还有 1 条未上传')
  failingOnce(photo, 1, 'before', lost)
  await tapFirst('记录上传')
  await expect.poll(() => patrol.ins_status).toBe(1)
  await expect.element(left).toHaveTextContent('第1张图片上传失败')

  // Nor are its photos, even those from before midnight.
  pictures[0].create_time = `${dayAfter(-21)} 23:57:00`
  await openScreen('offLineUpload')
  await tapFirst('查看该记录')
  await tapFirst('继续上传')
  await told('巡视图片文件上传成功')
  await expect.element(left).not.toBeInTheDocument()
})

test.each(['记录上传', '继续上传'])('%s: photos that the phone withholds stay due', async (name) => {
  const { called } = phone({ photos: 3, known: 2 })
  await openScreen('offLineUpload')
  await tapFirst(name)
  await expect.element(left).toHaveTextContent('手机未能交出全部图片，请稍后继续上传')
  expect(called('OfflinePlugin.updataImgStatus')).toEqual([['1', [1, 2]]])
})

test('photos that cannot be read hold up no patrol, and follow later', async () => {
  const { answers, called, patrols, pictures } = phone({ patrols: 2, photos: 1 })
  const read = answers['OfflinePlugin.photoList']
  answers['OfflinePlugin.photoList'] = silence
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'], shouldAdvanceTime: true })
  await openScreen('offLineUpload')
  for (const tower of ['#005', '#006']) await card(tower).getByRole('button', { name: '记录上传' }).click()
  await expect.poll(() => count(record)).toBe(2)
  // Busy with the photos, the phone would answer too late.
  await passTime(50_000)
  expect(called('OfflinePlugin.updataRecodeStatus')).toEqual([])
  await passTime(10_000)
  await expect.poll(() => patrols.map(({ ins_status }) => ins_status)).toEqual([1, 1])
  await expect.element(left.first()).toHaveTextContent('图片读取失败，请找到该记录，点“继续上传”')

  answers['OfflinePlugin.photoListDown'] = read
  await sentTab()
  for (const tower of ['#005', '#006']) await card(tower).getByRole('button', { name: '继续上传' }).click()
  await expect.element(left).not.toBeInTheDocument()
  expect(pictures.map(({ pic_status }) => pic_status)).toEqual([1, 1])
  expect([count(photo), count(link), count(record)]).toEqual([2, 2, 2])
  await idle()
  // The lists are read again, and the phone answers one question after the other: the next test finds it free.
  await passTime(120_000)
})

test('the phone is asked for all photos of the chosen days at once, and again if it has failed', async () => {
  const { answers, called, pictures } = phone({ patrols: 2 })
  pictures[0].pic_status = 1
  const read = answers['OfflinePlugin.photoList']
  answers['OfflinePlugin.photoList'] = new Error('busy')
  await openScreen('offLineUpload')
  const asked = () => called('OfflinePlugin.photoList')
  await expect.poll(asked).toEqual([[['p1', 'p2'], `${day()} 00:00:00`, `${day()} 23:59:59`]])
  await page.getByRole('button', { name: '未传图片 2' }).click()
  await told('图片读取失败')
  const before = asked().length
  answers['OfflinePlugin.photoList'] = read
  await tapFirst('加载失败，点击重试')
  await expect.poll(() => page.getByRole('button', { name: /查看照片/ }).elements().length).toBe(2)
  expect(asked()).toHaveLength(before + 1)
})

test("several patrols' photos go up one at a time, and a shell that knows no pages shows each patrol once", async () => {
  const { answers, patrols, pictures } = phone({ patrols: 3, photos: 2 })
  const paged = answers['OfflinePlugin.recodeList'] as (args: unknown[]) => string
  answers['OfflinePlugin.recodeList'] = ([, ...days]: unknown[]) =>
    JSON.stringify({ data: [0, 1, 2].flatMap((nth) => JSON.parse(paged([nth, ...days])).data) })
  await openScreen('offLineUpload')
  await expect.poll(() => cards().elements().length).toBe(3)
  const photoAnswers = holding(photo)
  for (const { ins_tower_name } of patrols) {
    await card(ins_tower_name).getByRole('button', { name: '记录上传' }).click()
    await expect.element(card(ins_tower_name)).not.toBeInTheDocument()
  }
  expect([count(record), count(photo)]).toEqual([3, 1])
  photoAnswers.release()
  await expect.poll(() => pictures.every(({ pic_status }) => pic_status)).toBe(true)
  await idle()
})

test('a patrol without photos is sent alone; a sent one sends its photos again if its user wants that', async () => {
  const { patrol } = phone({ photos: 0 })
  await openScreen('offLineUpload')
  await tapFirst('记录上传')
  await expect.poll(() => patrol.ins_status).toBe(1)
  expect([count(photo), count(link), count(record)]).toEqual([0, 0, 1])

  const { patrol: other, pictures } = phone()
  other.ins_status = 1
  for (const picture of pictures) picture.pic_status = 1
  await openScreen('offLineUpload')
  await sentTab()
  const again = page.getByRole('button', { name: '继续上传' })
  await expect.element(again).toBeVisible()
  await idle()
  await again.click()
  await button('取消').click()
  await expect.element(left).not.toBeInTheDocument()
  await idle()
  for (const times of [1, 2]) {
    await again.click()
    await button('再次上传').click()
    await expect.poll(() => count(link)).toBe(times)
    await idle()
  }
  expect([count(photo), count(record)]).toEqual([6, 1])
})

test('a browser without a shell has sample patrols, which the services take', async () => {
  const said = vi.spyOn(window, 'alert').mockImplementation(() => {})
  onTestFinished(() => said.mockRestore())
  await openScreen('offLineList')
  await tapFirst('离线巡视')
  await expect.poll(() => said.mock.calls.length).toBe(1)
  await openScreen('offLineUpload')
  await tapFirst('记录上传')
  await expect.poll(() => patrolsOf(world)[0].photos.length).toBe(3)
  await sentTab()
  await page.getByRole('button', { name: '上传图片 3 数' }).click()
  await expect.poll(() => page.getByRole('button', { name: /查看照片/ }).elements().length).toBe(3)
})

test('a patrol is not sent again from its old row while the phone lists the new ones', async () => {
  const { answers } = phone()
  await openScreen('offLineUpload')
  await expect.element(page.getByText('快速巡视')).toBeVisible()
  Object.assign(answers, { 'OfflinePlugin.recodeList': new Error('busy') })
  answering(record, { code: '200', msg: '已接收' })
  await tapFirst('记录上传')
  await told('巡视图片文件上传成功')
  await idle()
  for (const name of ['记录上传', '继续上传'])
    await expect.element(page.getByRole('button', { name, exact: true })).toBeDisabled()
})

test("two taps send a filed patrol's photos once more, not twice", async () => {
  phone()
  await openScreen('offLineUpload')
  await tapFirst('记录上传')
  await told('巡视图片文件上传成功')
  await sentTab()
  const again = page.getByRole('button', { name: '继续上传' })
  await expect.element(again).toBeEnabled()
  await idle()
  answering(photo, { code: 200, data: { key: 'k' } })
  await tapTwice(again)
  await tapTwice(button('再次上传'))
  await idle()
  expect(count(link)).toBe(2)
})

test('an upload is given up in the list only once it has ended', async () => {
  phone()
  await openScreen('offLineUpload', { as: 'zhaolei' })
  const answers = holding(photo)
  await tapFirst('记录上传')
  await expect.poll(() => count(photo)).toBe(1)
  await open('waiting')
  await told('正在提交')
  await expect.element(button('放弃')).toBeDisabled()
  answers.lose()
  await told('第1张图片上传失败，请找到该记录，点“继续上传”')
  await expect.element(button('放弃')).toBeEnabled()
})

test('an upload that was given up is said to be unfinished nowhere, and can be begun again', async () => {
  const { pictures } = phone()
  failingOnce(photo, 1, 'before', lost)
  await openScreen('offLineUpload', { as: 'zhaolei' })
  await tapFirst('记录上传')
  await expect.element(left).toHaveTextContent('第1张图片上传失败')
  await idle()
  await open('waiting')
  await button('放弃').click()
  await page.getByRole('dialog').getByRole('button', { name: '放弃' }).click()
  await told('没有未提交的内容')
  await open('offLineUpload')
  await sentTab()
  await expect.element(button('继续上传')).toBeVisible()
  await expect.element(left).not.toBeInTheDocument()
  await tapFirst('继续上传')
  await expect.poll(() => pictures.every(({ pic_status }) => pic_status)).toBe(true)
})
