import { defineComponent, h, ref } from 'vue'
import { expect, onTestFinished, test } from 'vitest'
import { launch } from '@/shell'
import { nativeShell, page, show, sleep, tapAt } from '@/testing'
import { confirm } from './feedback'
import { router } from './router'
import { guardTaps } from './tap-guard'

/** Rows 44 px high. Where they `vanish` when they are tapped, the next one moves up under the finger. */
function showRows({ vanish = false } = {}) {
  const tapped = ref<number[]>([])
  const row = (n: number) =>
    h(
      'button',
      { key: n, style: 'display: block; width: 100%; height: 44px', onClick: () => tapped.value.push(n) },
      `#00${n}`,
    )
  const rows = () => [0, 1, 2, 3, 4].filter((n) => !vanish || !tapped.value.includes(n))
  show(defineComponent(() => () => rows().map(row)))
  onTestFinished(guardTaps())
  return { tapped: tapped.value, top: page.getByText('#000').element().getBoundingClientRect().top }
}

test('five brisk taps down a column are five', async () => {
  const { tapped, top } = showRows()
  await tapAt(...[38, 60, 90, 135, 180].map((y) => ({ x: 100, y: top + y })))
  await expect.poll(() => tapped).toEqual([0, 1, 2, 3, 4])
})

test('a second tap does not reach the row that has moved under it', async () => {
  const { tapped, top } = showRows({ vanish: true })
  await tapAt({ x: 100, y: top + 20 }, { x: 104, y: top + 24 }, { x: 300, y: top + 150 })
  await expect.poll(() => tapped).toEqual([0, 4])
})

test('two taps open one of the shell’s screens once', async () => {
  const { called } = nativeShell()
  for (const token of ['a', 'a', 'b']) launch('VPNPlugins', 'SZCL', token)
  await expect.poll(() => called('VPNPlugins.SZCL')).toEqual([['a'], ['b']])
})

/** A button whose next text is that of what the next screen has there */
async function showButton() {
  const tapped = ref<string[]>([])
  const text = ref('保存')
  const busy = ref(false)
  const tap = () => {
    tapped.value.push(text.value)
    busy.value = true
  }
  show(
    defineComponent(() => () => [
      h('p', { inert: busy.value || undefined }, h('button', { key: text.value, onClick: tap }, text.value)),
    ]),
  )
  onTestFinished(guardTaps())
  const { left, top } = page.getByText('保存').element().getBoundingClientRect()
  const later = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms))
  // The test's own first navigation
  await later(500)
  return {
    tapped: () => tapped.value,
    later,
    /** Within the page: from outside, a busy machine taps later than meant. */
    async tap() {
      const [clientX, clientY] = [left + 10, top + 10]
      const tap = new MouseEvent('click', { clientX, clientY, detail: 1, bubbles: true, cancelable: true })
      document.elementFromPoint(clientX, clientY)!.dispatchEvent(tap)
      await sleep(180)
    },
    async navigate() {
      ;[text.value, busy.value] = ['上报', false]
      await router.replace({ query: { at: String(Date.now()) } })
    },
  }
}

test('whoever taps a busy button again and again does not hit what the next screen has there', async () => {
  const { tapped, later, tap, navigate } = await showButton()
  await tap()
  await later(400)
  await tap()
  await navigate()
  await later(700)
  await tap()
  await later(700)
  await tap()
  expect(tapped()).toEqual(['保存'])
  await later(1300)
  await tap()
  await expect.poll(tapped).toEqual(['保存', '上报'])
})

test('whoever has gone on to a further screen by other means is not hindered there', async () => {
  const { tapped, later, tap, navigate } = await showButton()
  await tap()
  await later(400)
  await tap()
  await navigate()
  await later(400)
  await navigate()
  await tap()
  expect(tapped()).toEqual(['保存', '上报'])
})

test('a second tap does not hit what a late screen has there', async () => {
  const { tapped, later, tap, navigate } = await showButton()
  await tap()
  await later(900)
  await navigate()
  await later(500)
  await tap()
  expect(tapped()).toEqual(['保存'])
  await later(1500)
  await tap()
  await expect.poll(tapped).toEqual(['保存', '上报'])
})

test.each([0.35, 0.5, 0.6])(
  'a question keeps its buttons from under the finger, tapped at %f of the height',
  async (at) => {
    const asking = () => void confirm({ message: '是否删除' })
    const top = Math.round(innerHeight * at)
    show(
      defineComponent(
        () => () => h('button', { style: `position: fixed; top: ${top}px`, onClick: asking }, '删除'),
      ),
    )
    await page.getByText('删除', { exact: true }).click()
    const yes = page.getByRole('button', { name: '确认' })
    await expect.element(yes).toBeVisible()
    await sleep(600)
    const { top: above, bottom } = yes.element().getBoundingClientRect()
    expect(top + 10 < above || top + 10 > bottom).toBe(true)
    expect([above > 0, bottom < innerHeight]).toEqual([true, true])
    await yes.click()
  },
)
