/*
 * Checks the dangers' statistics from the figures through the filtered list to the detail, by the
 * requests sent and the text shown. Answers that need a particular row or picture are canned
 * before the step that asks for them.
 */
import { expect, test } from 'vitest'
import {
  answering,
  button,
  choose,
  count,
  nativeShell,
  openScreen,
  page,
  requests,
  seen,
  sent,
  told,
} from '@/testing'
import { sentInOrder } from '../testing'

test('the figures are the dangers’, and their list is narrowed by all that its filter offers', async () => {
  await openScreen('hiddenDanger', { as: 'admin' })
  await button('详情').click()
  expect(await sent('dangerRangeTitle')).toMatchObject({ type: '1' })
  await seen(/^1、/)

  const row = { id: 'HD8', companyName: '云汉公司', lineTowerName: '&plusmn;800kV云汉线', towerNo: '#01' }
  answering('hiddenPage', { data: [row] })
  await button('筛选').click()
  await page.getByPlaceholder('线路名称').fill('云汉')
  await choose('运维单位', '云汉公司')
  await choose('电压等级', '500kV')
  // Picking the company again, even the same one, takes the voltage back: `voltageGrade` goes out
  // empty below, although 500kV was chosen.
  await choose('运维单位', '云汉公司')
  await choose('隐患等级', '危急')
  await choose('是否消缺', '已消缺')
  // Only the opening has asked so far; the choices wait for “确定”.
  expect(count('hiddenPage')).toBe(1)
  await button('确定').click()
  await button('1、云汉公司:±800kV云汉线#01杆').click()
  expect(await sentInOrder('hiddenPage')).toEqual([
    ['connection-from', 'app'],
    ['pageNo', 1],
    ['pageSize', 12],
    ['type', 1],
    ['companyId', 'C01'],
    ['voltageGrade', ''],
    ['lineName', '云汉'],
    ['dangerRange', '3'],
    ['onFinish', '2'],
    ['startDate', ''],
    ['endDate', ''],
  ])
  await told('陈丽')
  expect(requests.map(({ line }) => line)).toContain(
    'POST /mobileBackstage/appHiddenDanger/getDangerDetailInfo?connection-from=app&id=',
  )
}, 40_000)

test('the detail parts line and towers at the “#”, and shares a picture from the gallery', async () => {
  const shell = nativeShell({ 'Canvas2ImagePlugin.saveImageDataToLibrary': '/gallery/1.jpg' })
  // A blank canvas gives a picture as a data URL, so the test needs no image file.
  const file_url = document.createElement('canvas').toDataURL()
  answering('getDangerDetailInfo', {
    data: {
      dangerBaseInfo: { lineTowerName: '甲线#126-#127，乙线#003-#004' },
      equipPhotoList: [{}, { file_url }],
    },
  })
  await openScreen('yhDetails', { as: 'admin', query: { id: 'HD8' } })
  await told('甲线')
  await told('#126-#127')
  await button('查看照片1').click()
  await button('分享').click()
  // What is shared is the path that saving to the gallery returned, not the picture's data. The
  // saving therefore has to come first.
  await expect.poll(() => shell.called('VPNPlugins.shareWeChat')).toEqual([['/gallery/1.jpg']])
})
