/*
 * Tests the report form, the list with its filters, and the actions offered to each role. Screens
 * are driven as a user would, while `answering` and `holding` replace or delay single responses of
 * the simulated service. Many checks read the requests that went out, by their number or their
 * fields, so they depend on how many were sent before.
 */
import { beforeEach, describe, expect, test } from 'vitest'
import { addDraft, ownDrafts } from '@/app/services/drafts'
import type { Collecting } from '@/components/findings/findings'
import { open } from '@/app/services/navigation'
import { router } from '@/app/services/router'
import {
  answering,
  button,
  camera,
  choose,
  count,
  holding,
  nativeShell,
  openScreen,
  page,
  path,
  photograph,
  requests,
  sent,
  told,
  world,
} from '@/testing'
import { defectsOf } from '@sandbox/areas/defects/state'

beforeEach(() => {
  nativeShell({
    ...camera,
    'ShowActivityPlugin.getAddress': { address: '城南路 86 号', lat: 31.1, lon: 111.2 },
  })
})

describe('a report', () => {
  // Builds the query with which the form opens when the place is already known: voltage, line and
  // tower, each with its name.
  const tower = () => {
    const [one] = world.province.lines.find(({ name }) => name === '城南一线')!.towers
    const line = world.province.line(one.lineId)!
    return {
      enterType: '1',
      dydj: line.voltage.code,
      dyname: line.voltage.name,
      lineId: line.id,
      lineName: line.fullName,
      towerId: one.id,
      towerName: one.number,
    }
  }
  async function classify() {
    await choose('缺陷部件', '绝缘子')
    await choose('缺陷部位', '伞裙')
    await choose('缺陷描述', '破损')
    await choose('缺陷等级', '严重')
  }

  test('made on its own asks for the place', async () => {
    nativeShell()
    await openScreen('addDefect')
    // The photograph is tried before a line is chosen, and the form asks for the line instead of
    // taking it.
    await page.getByText('点击拍照').click()
    await page.getByText('拍照', { exact: true }).click()
    await told('请先选择线路名称')
    await choose('线路名称', /500kV云青一线/)
    expect(requests.at(-1)!.line).toContain(
      'GET /mobileBackstage/appCommon/getCompanyOperationLineList?voltageGrade=',
    )
    await button('保存').click()
    await told('请选择电压等级')
  })

  test('names the first missing input, sends the record in order, and hands its id back', async () => {
    const given = tower()
    await openScreen('defectManager')
    // Two drafts of the same kind wait for findings. The form is opened for the first one, and the
    // second must stay empty, which shows that a result goes to the draft named by `collector`
    // alone.
    const [patrol, another] = [1, 2].map(() => {
      const fields: Collecting = { findings: [] }
      return addDraft({ opened: { name: 'spectionUp', query: {} }, base: {}, fields }).fields
    })
    await open('addDefect', { query: given, record: { collector: ownDrafts()[0].id } })
    // The address must have arrived before the photograph is taken, since the upload checked below
    // carries it as `location`.
    await told('城南路 86 号')
    await button(/线路名称/).click()
    // Tapping the line loads no choices, because the place was given by the query.
    expect(count('getCompanyOperationLineList')).toBe(0)

    await button('保存').click()
    await told('请选择缺陷部件')
    await classify()
    await button('保存').click()
    await told('请填写缺陷说明')
    await page.getByRole('textbox').fill('伞裙破损 2 片')
    await button('保存').click()
    await told('请拍摄缺陷图片')
    expect(count('addDefectRecord')).toBe(0)
    await photograph()
    expect(await sent('uploadfiletoserver')).toMatchObject({
      lineName: given.lineName,
      location: '城南路 86 号',
      userName: '赵磊',
    })

    // A refused report must not reach the draft. The form keeps its input, so the next tap on 保存
    // sends the same report again.
    answering('addDefectRecord', { code: 500, msg: '服务维护中' })
    await button('保存').click()
    await told('服务维护中')
    expect(patrol.findings).toEqual([])

    // The answer comes when the user is back on the form that collects.
    const answer = holding('addDefectRecord')
    await button('保存').click()
    await button('返回').click()
    await expect.poll(path).not.toBe('/addDefect')
    // The id arrives as the number 103 and is handed over as the string "103", although the form
    // that asked for it has been left.
    answer.release({ code: 200, data: 103 })
    await expect
      .poll(() => patrol.findings)
      .toMatchObject([{ kind: 'defectIds', id: '103', towerId: given.towerId }])
    expect(another.findings).toEqual([])
    const record = await sent('addDefectRecord')
    // Joining the keys checks their order as well as their names, which `toMatchObject` would not.
    expect(Object.keys(record).join(' ')).toBe(
      'towerId defectExplain defectGradeId defectrGradeName defectPartId defectPartName defectPlaceId ' +
        'defectPlaceName defectDescribeId defectDescribeName gbLongitude gbLatitude address fileList',
    )
    expect(record).toMatchObject({
      towerId: given.towerId,
      defectrGradeName: '严重',
      defectDescribeName: '破损',
      gbLongitude: '111.2',
    })
    expect(JSON.parse(String(record.fileList))).toEqual([
      { fileType: '1', filePath: expect.stringMatching(/^photo/) },
    ])
  })
})

describe('the list', () => {
  // Reads one field from the last four list requests, oldest first. The result lines up with
  // states 1 to 4 only when all four have gone out, so the tests wait for the count first.
  const asked = async (field: string) => {
    const bodies = await Promise.all([-4, -3, -2, -1].map((nth) => sent('getDefectRecordList', nth)))
    return bodies.map((body) => (body as Record<string, string>)[field])
  }

  test('filters all four states at once, and only when confirmed', async () => {
    await openScreen('defectManager', { as: 'chenli' })
    await expect.poll(() => count('getDefectRecordList')).toBe(4)
    expect(await asked('defectStatus')).toEqual(['1', '2', '3', '4'])
    expect(await asked('pageNo')).toEqual(['1', '1', '1', '1'])

    await button('筛选').click()
    await choose('数据范围', '代运维')
    await choose('市公司', '云汉公司')
    await choose('县公司', '溪桥区公司')
    await expect.element(button(/数据范围/)).not.toBeInTheDocument()
    await choose('责任班组', /输电/)
    expect(requests.at(-1)!.line).toMatch(/^GET .*getDepList\?companyId=\w+&ssds=\w+$/)
    await choose('缺陷部件', '导线')
    await choose('排序方式', '按杆塔升序')
    await choose('市公司', '青川公司')
    await expect.element(button(/县公司/)).toHaveTextContent('不限')
    // Still the four requests from opening the list: choices alone send nothing until 确定.
    expect(count('getDefectRecordList')).toBe(4)

    await button('确定').click()
    await expect.poll(() => count('getDefectRecordList')).toBe(8)
    expect(await asked('ssds')).toEqual(Array(4).fill(world.province.cities[1].id))
    // Choosing another city has cleared the county company, and the range picked at the start is
    // no longer sent either.
    expect(await asked('companyId')).toEqual(['', '', '', ''])
    expect(await asked('dataRange')).toEqual(['', '', '', ''])
    expect(await asked('defectPartId')).not.toContain('')
    expect(await asked('sort')).toEqual(Array(4).fill('towerInfo.GTPLXH asc'))

    await button('筛选').click()
    await button('重置').click()
    // 重置 applies at once, without 确定, so the count goes from 8 to 12.
    await expect.poll(() => count('getDefectRecordList')).toBe(12)
    expect(await asked('ssds')).toEqual(['', '', '', ''])
    expect(await asked('sort')).toEqual(Array(4).fill('a.discover_time desc'))
    await button('筛选').click()
    await expect.element(button(/数据范围/)).toBeVisible()
  })

  test('a refused state says why and leaves the others alone; the way back finds the list as it was', async () => {
    // Answers by the state asked for: state 2 fails, and the others return one row whose line name
    // carries the state's number.
    answering('getDefectRecordList', async (request: Request) => {
      const status = new URLSearchParams(await request.text()).get('defectStatus')
      if (status === '2') return { code: 500, msg: '消缺服务维护中' }
      const data = [{ id: status, lineName: `线路${status}`, defectrGradeName: '未知' }]
      return { code: 200, msg: 'SUCCESS', data, count: 1 }
    })
    await openScreen('defectManager')
    const tabs = page.getByRole('tab')
    await expect.element(tabs.nth(0)).toHaveTextContent('上报审核1')
    await tabs.nth(1).click()
    await told('消缺服务维护中')

    await tabs.nth(2).click()
    await page.getByText('线路3').click()
    await expect.poll(path).toBe('/defectDetail')
    // Going back from a defect must show the kept list without asking again. Leaving the list
    // itself ends that, so opening it anew sends four more requests.
    const before = count('getDefectRecordList')
    await button('返回').click()
    await expect.element(page.getByText('线路3')).toBeVisible()
    expect(count('getDefectRecordList')).toBe(before)
    await button('返回').click()
    await router.push('/defectManager')
    await expect.poll(() => count('getDefectRecordList')).toBe(before + 4)
  })
})

describe('who may do what', () => {
  const review = ['误报', '转隐患', '归档']
  const work = ['处理跟踪', '申请关闭']
  // Department 7 is the team in charge in the records below, which hold it as the string "7", so
  // the match must work across number and string.
  const user = (enname: string, dept_id = 7) => ({ enname, dept_id })

  // Each row gives a user, extra fields of the record and the actions expected in states 1 to 4.
  // The city leader gets none despite `isShow` "1", and the leader of the team in charge gets the
  // auditor's actions without it, so neither the role nor that field decides alone.
  test.each([
    ['an auditor', user('DSGSSDLD'), { isShow: 1 }, [review, work, ['消缺审核'], []]],
    ['an auditor elsewhere', user('DSGSSDZZ'), { isShow: '0' }, [[], [], [], []]],
    ['the leader of the team in charge', user('ZYBZ'), {}, [review, work, ['消缺审核'], []]],
    ['the leader of another team', user('ZYBZ', 8), {}, [[], work, [], []]],
    ['a member of the team', user('ZYBY'), {}, [[], work, [], []]],
    ['a volunteer', user('QZBY', 8), {}, [[], work, [], []]],
    ['a city leader', user('DSGSLD'), { isShow: '1' }, [[], [], [], []]],
  ])('%s', async (_, data, more, expected) => {
    answering('getUserInfo', { code: 200, data })
    for (const [index, names] of expected.entries()) {
      const record = {
        id: 'd',
        lineName: `状态${index + 1}`,
        defectStatus: index + 1,
        dutyDeptId: '7',
        ...more,
      }
      answering('getDefectRecordInfo', { code: 200, data: record })
      await openScreen('defectDetail', { query: { id: 'd' } })
      // The line name differs for each state, so this waits for the new record and not for one
      // left from the previous round.
      await told(`状态${index + 1}`)
      if (names.length) {
        await button('处理').click()
        await expect.element(page.getByText(names[0], { exact: true })).toBeVisible()
      } else await expect.element(button('处理')).not.toBeInTheDocument()
      // Compares the whole list in order, so an extra action fails as well as a missing one.
      expect([...document.querySelectorAll('.sheet .action')].map((one) => one.textContent)).toEqual(names)
    }
  })

  test('without the role record nothing is asked or offered', async () => {
    answering('getUserInfo', { code: 500 })
    await openScreen('defectDetail', { query: { id: defectsOf(world)[0].id } })
    await told('网络请求失败!!!')
    // The defect isn't even requested when the user's role can't be loaded.
    expect(count('getDefectRecordInfo')).toBe(0)
  })
})
