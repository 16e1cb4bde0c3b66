import { createServices } from '@sandbox/services'
import { expect, onTestFinished, test, vi } from 'vitest'
import { readJson, store } from '@/app/services/stored'
import { answering, count, nativeShell, openScreen, page, requests, sent, told, world } from '@/testing'
import { picturesOf } from '@sandbox/areas/common/ledger'
import { patrolsOf } from '@sandbox/areas/patrol/ledger'

const photo = 'uploadfiletoserverbase64'
const link = 'saveOffLineRecordFile'
const record = 'saveOffRecord'

/** A phone that has recorded one patrol */
function phone({ photos = 3, known = 3 } = {}) {
  const patrol = {
    ins_id: 'p1',
    ins_line_id: 'L014',
    ins_line_name: '500kV云临线',
    ins_tower_id: 'L014-005',
    ins_tower_name: '#005',
    ins_recode_type: '9',
    ins_record_createtime: '2026-05-04 09:30:00',
    ins_recode_dec: '无异常',
    ins_status: 0,
    longitude: '110.7',
    latitude: '31.2',
    signInAddress: '云汉市',
  }
  const pictures = Array.from({ length: photos }, (_, index) => ({
    pic_id: index + 1,
    pic_ins_id: 'p1',
    pic_url: btoa(`picture ${index + 1}`),
    line_name: '500kV云临线',
    tower_name: '#005',
    signInAddress: index ? '云汉市' : 'undefined',
    create_time: '2026-05-04 09:31:00',
    pic_status: 0,
  }))
  const json = (data: unknown) => JSON.stringify({ data })
  const records = (status: number) => () => {
    const uploaded = pictures.filter(({ pic_status }) => pic_status).length
    const counts = { sussessImg: uploaded, failImg: photos - uploaded, ins_pic_numone: photos }
    return json(patrol.ins_status === status ? [{ ...patrol, ...counts }] : [])
  }
  const answers: Record<string, unknown> = {
    'OfflinePlugin.recodeList': records(0),
    'OfflinePlugin.recodeListDown': records(1),
    'OfflinePlugin.photoList': () => json(pictures.slice(0, known)),
    'OfflinePlugin.photoListDown': () => json(pictures),
    'OfflinePlugin.updataRecodeStatus': () => void (patrol.ins_status = 1),
    'OfflinePlugin.updataImgStatus': ([, ids]: [string, number[]]) => {
      for (const picture of pictures) if (ids.includes(picture.pic_id)) picture.pic_status = 1
    },
  }
  return { answers, patrol, pictures, ...nativeShell(answers) }
}

const tap = (name: string) => page.getByRole('button', { name }).first().click()
const idle = () => expect.element(page.getByRole('status')).not.toBeInTheDocument()

test('a patrol and its photos arrive as they were recorded, and only then it is marked', async () => {
  const { called, patrol } = phone()
  await openScreen('offLineUpload')
  store('recodeName', '赵磊')
  const today = new Date().toLocaleDateString('sv')
  await expect
    .poll(() => called('OfflinePlugin.recodeList'))
    .toEqual([[0, `${today} 00:00:00`, `${today} 23:59:59`]])
  await expect.element(page.getByText('快速巡视')).toBeVisible()

  let answerPhotos = () => {}
  const wait = new Promise<void>((resolve) => (answerPhotos = resolve))
  const services = createServices(world)
  answering(photo, (request: Request) => wait.then(() => services.fetch(request)))
  await tap('记录上传')
  await expect.poll(() => patrolsOf(world).some(({ id }) => id === 'p1')).toBe(true)
  await expect.element(page.getByText('正在上传图片 0/3')).toBeVisible()
  expect(called('OfflinePlugin.updataRecodeStatus')).toEqual([])
  // Several at once would be too slow for their time limit on a weak connection.
  expect(count(photo)).toBe(1)
  answerPhotos()
  await told('离线巡视记录上传成功')
  await expect.element(page.getByText('没有更多了')).toBeVisible()

  expect(patrol.ins_status).toBe(1)
  expect(called('OfflinePlugin.updataImgStatus')).toEqual([['1', [1, 2, 3]]])
  expect(called('OfflinePlugin.updataRecodeStatus')).toEqual([['1', 'p1']])
  const { photos, kind, signInTime } = patrolsOf(world).find(({ id }) => id === 'p1')!
  expect([photos.length, kind, signInTime]).toEqual([3, '9', '2026-05-04 09:30:00'])
  const stored = await Promise.all(photos.map(({ fliePath }) => picturesOf(world).get(fliePath!)!.text()))
  expect(stored.sort()).toEqual(['picture 1', 'picture 2', 'picture 3'])
  expect(await sent(photo, 0)).toEqual({
    module: 'offlineImg',
    picContent: btoa('picture 1'),
    suffixName: 'jpg',
    addWatermark: 'true',
    lineName: '500kV云临线#005',
    location: '',
    userName: '赵磊',
    picTime: '2026-05-04 09:31:00',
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
const lost = new TypeError('Failed to fetch')

test.each<
  [string, Parameters<typeof failingOnce>, words: string, photos: number, links: number, records: number]
>([
  ['a photo is lost', [photo, 2, 'before', lost], '巡视图片上传失败', 4, 1, 1],
  ['the answer to a photo is lost', [photo, 2, 'after', lost], '巡视图片上传失败', 4, 1, 1],
  ['a photo has no key', [photo, 3, 'before', { code: 200, data: {} }], '巡视图片上传失败', 4, 1, 1],
  ['the photos are refused', [link, 1, 'before', { code: 500 }], '巡视图片上传失败', 3, 2, 1],
  ['the answer to the photos is lost', [link, 1, 'after', lost], '巡视图片上传失败', 3, 2, 1],
  ['the patrol is refused', [record, 1, 'before', { code: 500, msg: '任务已关闭' }], '任务已关闭', 3, 1, 2],
  ['the answer to the patrol is lost', [record, 1, 'after', lost], '网络请求失败!!!', 3, 1, 2],
])('%s: going on finishes what is missing', async (_, failure, words, photos, links, records) => {
  const { patrol, pictures } = phone()
  failingOnce(...failure)
  await openScreen('offLineUpload')
  await tap('记录上传')
  await told(words)
  expect(patrol.ins_status).toBe(0)
  if (words === '巡视图片上传失败') expect(pictures.some(({ pic_status }) => pic_status)).toBe(false)

  // The application was closed meanwhile: only what is stored is left.
  await openScreen('offLineUpload')
  await tap('记录上传')
  await expect.poll(() => patrol.ins_status).toBe(1)
  expect([count(photo), count(link), count(record)]).toEqual([photos, links, records])
  const arrived = patrolsOf(world).filter(({ id }) => id === 'p1')
  expect(arrived.map(({ photos }) => photos.length)).toEqual([3])
  expect(pictures.every(({ pic_status }) => pic_status)).toBe(true)
  await expect.poll(() => readJson('offlineUploads')).toEqual({})
})

test('a phone that cannot mark a patrol sends it no second time', async () => {
  const { answers, patrol, called } = phone()
  const mark = answers['OfflinePlugin.updataRecodeStatus']
  answers['OfflinePlugin.updataRecodeStatus'] = new Error('busy')
  await openScreen('offLineUpload')
  await tap('记录上传')
  await expect.poll(() => called('OfflinePlugin.updataRecodeStatus').length).toBe(1)
  await idle()
  answers['OfflinePlugin.updataRecodeStatus'] = mark
  await tap('记录上传')
  await expect.poll(() => patrol.ins_status).toBe(1)
  expect([count(photo), count(link), count(record)]).toEqual([3, 1, 1])
})

test('the days to look at are chosen, and said', async () => {
  const { called } = phone()
  await openScreen('offLineUpload')
  await page.getByRole('button', { name: '时间区段:' }).click()
  await page.getByText('完成').click()
  await expect.poll(() => called('OfflinePlugin.photoList').length).toBe(2)
  const today = new Date().toLocaleDateString('sv')
  await expect.element(page.getByText(`${today}-${today}`)).toBeVisible()
  expect(called('OfflinePlugin.photoList').at(-1)).toEqual([['p1'], `${today} 00:00:00`, `${today} 23:59:59`])
})

test.each(['记录上传', '继续上传'])(
  '%s: a patrol whose photos are not all at hand stays unsent',
  async (name) => {
    const { patrol, called } = phone({ photos: 3, known: 2 })
    await openScreen('offLineUpload')
    await tap(name)
    await told('其余图片不在所选时间区段内, 请扩大后继续上传')
    expect(patrol.ins_status).toBe(0)
    expect(called('OfflinePlugin.updataImgStatus')).toEqual([['1', [1, 2]]])
  },
)

test('a patrol without photos travels alone; a sent one sends all its photos again', async () => {
  const { patrol } = phone({ photos: 0 })
  await openScreen('offLineUpload')
  await tap('记录上传')
  await expect.poll(() => patrol.ins_status).toBe(1)
  expect([count(photo), count(link), count(record)]).toEqual([0, 0, 1])

  const { patrol: other, pictures } = phone()
  other.ins_status = 1
  for (const picture of pictures) picture.pic_status = 1
  await openScreen('offLineUpload')
  await page.getByRole('tab', { name: '已上传' }).click()
  for (const times of [1, 2]) {
    await page.getByRole('button', { name: '继续上传' }).click()
    await expect.poll(() => count(link)).toBe(times)
    await idle()
  }
  expect([count(photo), count(record)]).toEqual([6, 1])
})

test('a browser without a shell has sample patrols, which the services take', async () => {
  const said = vi.spyOn(window, 'alert').mockImplementation(() => {})
  onTestFinished(() => said.mockRestore())
  await openScreen('offLineList')
  await tap('离线巡视')
  await expect.poll(() => said.mock.calls.length).toBe(1)
  await openScreen('offLineUpload')
  await tap('记录上传')
  await expect.poll(() => patrolsOf(world)[0].photos.length).toBe(3)
  await page.getByRole('tab', { name: '已上传' }).click()
  await page.getByRole('button', { name: '上传图片 3 数' }).click()
  await expect.poll(() => page.getByRole('button', { name: /查看照片/ }).elements().length).toBe(3)
})
