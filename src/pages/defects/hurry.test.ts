/** Quick taps and a slow connection: the shared blocks, tested through the defects' forms. */
import { expect, test } from 'vitest'
import { defectsOf } from '@sandbox/areas/defects/state'
import { waitingDrafts } from '@/app/services/drafts'
import { open, openDraft } from '@/app/services/navigation'
import {
  answering,
  arrivesUnanswered,
  button,
  camera,
  choose,
  count,
  holding,
  nativeShell,
  networkError,
  openScreen,
  page,
  photograph,
  pressBack,
  seen,
  sent,
  shows,
  tapTwice,
  told,
  world,
} from '@/testing'

/**
 * Compares teams, so the defects found are those on the lines of this user's own team. The tests
 * change these records to play a colleague's part, and read them to see what has arrived.
 */
const inState = (state: string) =>
  defectsOf(world).filter(({ status, tower }) => {
    return (
      status === state && world.province.line(tower.lineId)!.team === world.province.person('zhaolei')!.team
    )
  })
/**
 * A locator searches anew at each use, so this one serves whichever form is open.
 */
const text = page.getByRole('textbox')

/** The follow-up form of a defect, over the list, with something typed */
async function followUp() {
  // Picked once, so that the returned function opens the form of the same defect again, even if
  // the states have changed by then.
  const query = { id: inState('2')[0].id }
  nativeShell(camera)
  await openScreen('defectManager')
  await open('trackProcess', { query })
  await text.fill('已更换')
  return () => open('trackProcess', { query })
}

test('two quick taps lead to the review and approve nothing; two on its arrow are one step', async () => {
  await openScreen('defectManager')
  await open('defectDetail', { query: { id: inState('3')[0].id } })
  await button('处理').click()
  await tapTwice(button('消缺审核'))
  await shows('defectCheck')
  await tapTwice(button('返回'))
  await expect.element(page.getByText('缺陷详情')).toBeVisible()
  // A second step back would come a moment later. Without this pause the check below could pass
  // before it happened.
  await new Promise((resolve) => setTimeout(resolve, 100))
  await shows('defectDetail')
  expect(count('/review')).toBe(0)
})

test('a review leads back to the list, which shows it, and from there one tap leads home', async () => {
  await openScreen('inspectionIndex')
  await open('defectManager')
  // The pattern asks for a digit, so the tab is found only once its count has been loaded.
  const waiting = page.getByRole('tab', { name: /消缺审核\s*\d/ })
  await expect.element(waiting).toBeVisible()
  // The count is read from the page, as it depends on the records. With 5 waiting, the tab has to
  // read 消缺审核4 after the approval.
  const before = Number(waiting.element().querySelector('b')!.textContent)
  const query = { id: inState('3')[0].id }
  await open('defectDetail', { query })
  await open('defectCheck', { query })
  await button('通过').click()
  await expect.element(waiting).toHaveTextContent(`消缺审核${before - 1}`)
  // The detail and the review were opened on top of the list. That one tap reaches the index shows
  // that neither is left in between.
  await button('返回').click()
  await shows('inspectionIndex')
})

test('a follow-up that is being sent stands still, and the next one is begun beside it', async () => {
  const again = await followUp()
  // The answer is held back until `release()`, which keeps the form in its sending state for the
  // steps between.
  const answer = holding('addDefectDispose')
  await button('确认').click()
  await told('正在提交，请稍候')
  expect(document.querySelector('textarea')!.closest('[inert]')).not.toBeNull()
  await button('返回').click()
  await told('仍在提交，完成后会提示')
  // This is the form of the same defect, yet it starts empty: the first words belong to the
  // request under way.
  await again()
  await expect.element(text).toHaveValue('')
  await text.fill('已复测')
  answer.release()
  // The first answer is announced while the second form is open, and must neither close that form
  // nor take its text.
  await seen('缺陷跟踪处理：')
  await button('确认').click()
  await shows('defectManager')
  // `Promise.all` keeps the order of the indexes, so the contents are compared in the order they
  // were sent.
  const contents = await Promise.all(
    [0, 1].map(async (nth) => (await sent('addDefectDispose', nth)).disposeContent),
  )
  expect(contents).toEqual(['已更换', '已复测'])
})

test('a photo that arrives after leaving holds back no other form, and is there when its own is opened again', async () => {
  await followUp()
  const upload = holding('uploadfiletoserver')
  await photograph({ arrives: false })
  // Waits until the upload has really begun. Otherwise the refusal below might not be due to a
  // photo under way.
  await expect.poll(() => count('uploadfiletoserver')).toBe(1)
  await button('确认').click()
  await told('照片正在上传，请稍后再提交')
  await pressBack()
  // The upload is still held here, so this review of another defect shows that the photo blocks
  // its own form only.
  await open('defectCheck', { query: { id: inState('3')[0].id } })
  await button('通过').click()
  await shows('defectManager')
  upload.release()
  // The photo's form has been left, so nothing on the screen tells when the upload is through.
  await new Promise((resolve) => setTimeout(resolve, 100))
  await openDraft(waitingDrafts()[0])
  await expect.element(text).toHaveValue('已更换')
  await expect.element(page.getByLabelText('删除照片')).toBeVisible()
})

/** Opens a defect and asks for its closure. */
async function closing(id: string) {
  await openScreen('defectDetail', { query: { id } })
  await button('处理').click()
  await button('申请关闭').click()
  await shows('applyClose')
}

test('a request to close comes back only for its own defect, and can be read but not sent once that is closed', async () => {
  const [defect, another] = inState('2')
  await closing(defect.id)
  await text.fill('已更换')
  // The request ends without an answer, so the form cannot know whether it was received and has to
  // keep the text.
  answering('applicationClosed', networkError())
  await button('确认').click()
  await told('网络请求失败，可能已经送达')
  await pressBack()

  await closing(another.id)
  await expect.element(text).toHaveValue('')
  await closing(defect.id)
  await expect.element(text).toHaveValue('已更换')

  const person = world.province.person('chenli')!
  // The defect is now closed by someone else in other words, so the newest entry cannot pass for
  // this user's own request.
  defect.status = '4'
  defect.history.unshift({ ...defect.history[0], person, content: '已处理' })
  // Holding the path and releasing it at once puts an end to the network error set above; later
  // requests are answered normally.
  holding('applicationClosed').release()
  await button('确认').click()
  await told('记录的状态已经变化，无法再提交')
  // The one request counted is the one that failed. The second tap was refused before anything was
  // sent.
  expect(count('applicationClosed')).toBe(1)
  await pressBack()
  await openDraft(waitingDrafts()[0])
  await expect.element(text).toHaveValue('已更换')
})

// Both cases find the same state and the same words; only the person in the newest entry differs.
// The first entry is taken for the lost request and leads back to the detail, while the
// colleague's is refused and the form stays open.
test.each([
  ['had arrived, and says so', 'zhaolei', '处理成功', 'defectDetail'],
  ['is a colleague’s', 'sunyan', '记录的状态已经变化，无法再提交', 'applyClose'],
])('a closure found after a lost answer %s', async (_, by, message, screen) => {
  const [defect] = inState('2')
  await closing(defect.id)
  await text.fill('已更换')
  answering('applicationClosed', networkError())
  await button('确认').click()
  await told('网络请求失败，可能已经送达')
  defect.status = '3'
  defect.history.unshift({ ...defect.history[0], person: world.province.person(by)!, content: '已更换' })
  holding('applicationClosed').release()
  await button('确认').click()
  await told(message)
  await shows(screen)
})

test('an archive that had arrived without an answer says so, though its defect is classified anew by now', async () => {
  const [defect] = inState('1')
  await openScreen('defectDetail', { query: { id: defect.id } })
  for (const name of ['处理', '归档']) await button(name).click()
  await choose('缺陷类型', '本体缺陷')
  // Unlike a plain network error, this lets the request take effect and loses only the answer.
  answering('defectArchive', arrivesUnanswered)
  await button('保存').click()
  await told('网络请求失败，可能已经送达')
  // Grade "1" becomes "2" and any other becomes "1", so the record surely differs from what it was
  // when the form was saved.
  defect.grade = defect.grade === '1' ? '2' : '1'
  await button('保存').click()
  await told('归档成功')
  // The second tap reports success without sending again: the count still stands at the first
  // request.
  expect(count('defectArchive')).toBe(1)
})

test('an expired login keeps its own message, and a failed history is no empty one', async () => {
  // A function makes a new `Response` for each request, since the body of one can be read only
  // once.
  answering('getDefectDisposeInfo', () => new Response('', { status: 401 }))
  answering('addDefectDispose', () => new Response('', { status: 401 }))
  await followUp()
  await expect.element(page.getByRole('alert')).toHaveTextContent('相关权限未授予')
  await button('确认').click()
  await expect.element(button('确认')).toBeEnabled()
  // Earlier messages may still be in the document, so the last one is read, and polled for because
  // it may not be there yet.
  await expect
    .poll(() => [...document.querySelectorAll('.van-toast')].at(-1)?.textContent)
    .toContain('相关权限未授予')
  await expect.element(page.getByText('暂无记录')).not.toBeInTheDocument()
})

test('a defect whose closure was asked for takes no further step until it is read again', async () => {
  const query = { id: inState('2')[0].id }
  await openScreen('defectDetail', { query })
  await open('applyClose', { query })
  const answer = holding('applicationClosed')
  await page.getByRole('textbox').fill('已更换')
  await button('确认').click()
  await pressBack()
  await button('处理').click()
  // The loss is arranged before the release, so that it is in place when the answer makes the page
  // read the defect again.
  holding('getDefectRecordInfo').lose()
  answer.release()
  await told('内容未更新，点击重试')
  // What the page shows is older than the request, so the step must stay out of reach.
  await expect.element(button('申请关闭')).toBeDisabled()
})

test('the list of repairs shows a deletion that is answered after the return to it', async () => {
  await openScreen('recondition', { as: 'chenli' })
  await page.getByRole('article').first().click()
  const answer = holding('delDefectRepairInfo')
  await button('删除').click()
  await button('确认').click()
  await button('返回').click()
  const waiting = page.getByRole('tab', { name: /待处理\s*\d/ })
  await expect.element(waiting).toBeVisible()
  // Read while the deletion is still unanswered, so the count includes the deleted repair and must
  // drop by one after the release.
  const before = Number(waiting.element().querySelector('b')!.textContent)
  answer.release()
  await expect.element(waiting).toHaveTextContent(`待处理${before - 1}`)
})

test('a rejection whose answer was lost does not reject what the team has handed in since', async () => {
  const [defect] = inState('3')
  await openScreen('defectDetail', { as: 'zhaolei', query: { id: defect.id } })
  await button('处理').click()
  await button('消缺审核').click()
  await text.fill('照片不清楚')
  answering('review', networkError())
  await button('驳回').click()
  await told('网络请求失败，可能已经送达')
  // It had arrived, and the team has asked for the closure once more.
  const person = (name: string) => world.province.person(name)!
  // The newest entry comes first, so the rejection is put in before the request that followed it.
  // The state stays "3", as that request brought it back there.
  defect.history.unshift({ ...defect.history[0], person: person('zhaolei'), content: '照片不清楚' })
  defect.history.unshift({ ...defect.history[0], person: person('sunyan'), content: '已重新拍照' })
  holding('review').release()
  await button('驳回').click()
  await seen(/是否再次提交/)
  await pressBack()
  // The question was left without a yes, so the record must stand as the team handed it in.
  expect([defect.status, defect.history[0].content]).toEqual(['3', '已重新拍照'])
  // The next verdict needs its own words.
  await openScreen('defectDetail', { as: 'zhaolei', query: { id: defect.id } })
  await button('处理').click()
  await button('消缺审核').click()
  await expect.element(text).toHaveValue('')
})

test('a verdict that came too late leaves no words in the next one', async () => {
  const [defect] = inState('3')
  const review = async () => {
    await openScreen('defectDetail', { as: 'zhaolei', query: { id: defect.id } })
    await button('处理').click()
    await button('消缺审核').click()
  }
  await review()
  await text.fill('照片不清楚')
  // The defect goes back to "2" while the form is open, so the verdict being written no longer
  // fits its state.
  defect.status = '2'
  defect.history.unshift({
    ...defect.history[0],
    person: world.province.person('chenli')!,
    content: '缺照片',
  })
  await button('驳回').click()
  await told('记录的状态已经变化，无法再提交')
  // In "3" again, the defect awaits a new verdict. The refused words belong to the round before
  // and must show up neither in the form nor in the history.
  defect.status = '3'
  defect.history.unshift({
    ...defect.history[0],
    person: world.province.person('sunyan')!,
    content: '已补拍',
  })
  await review()
  await expect.element(text).toHaveValue('')
  await button('通过').click()
  await expect.poll(() => defect.status).toBe('4')
  expect(defect.history[0].content).not.toContain('照片不清楚')
})

test.each([
  ['defectDetail', ['处理', '误报'], 'delDefectInfo', () => inState('1')[0]],
  [
    'reconditionDetail',
    ['删除'],
    'delDefectRepairInfo',
    () => defectsOf(world).find(({ repair }) => repair?.status === '0')!.repair!,
  ],
] as const)(
  '%s deletes nothing that a colleague moves on while its user is asked',
  async (name, taps, path, find) => {
    // Looked up inside the test, as the table above is built before any test runs.
    const record = find()
    await openScreen(name, { as: 'chenli', query: { id: record.id } })
    for (const tap of taps) await button(tap).click()
    // The state moves on while the question is open: "1" becomes "2" for the defect, "0" becomes
    // "1" for the repair.
    Object.assign(record, { status: String(Number(record.status) + 1) })
    await button('确认').click()
    await told('记录的状态已经变化，无法再提交')
    // The last tap is the deletion itself, whose button must go once the new state is known.
    await expect.element(button(taps.at(-1)!)).not.toBeInTheDocument()
    expect(count(path)).toBe(0)
  },
)

test('a follow-up in the same words does not stand for the request to close, which never arrived', async () => {
  const [defect] = inState('2')
  nativeShell(camera)
  await closing(defect.id)
  await text.fill('已处理')
  answering('applicationClosed', networkError())
  await button('确认').click()
  await told('网络请求失败，可能已经送达')
  await pressBack()
  await button('处理').click()
  await button('处理跟踪').click()
  await text.fill('已处理')
  await button('确认').click()
  // The same words now head the history, but as a follow-up: the state is still "2".
  await expect.poll(() => defect.history[0].content).toBe('已处理')
  await shows('defectDetail')

  holding('applicationClosed').release()
  await button('处理').click()
  await button('申请关闭').click()
  await expect.element(text).toHaveValue('已处理')
  await button('确认').click()
  // Equal words alone must not count as the lost request. The form asks instead, and this answer
  // sends it again, which moves the defect to "3".
  await button('再次提交').click()
  await expect.poll(() => defect.status).toBe('3')
})
