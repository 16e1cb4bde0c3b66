/*
 * Checks which of several quick taps count. The first two tests mount a column of buttons with the
 * guard installed and compare the row numbers that their clicks recorded. The last calls the
 * shell's `launch` directly, without the guard.
 */
import { defineComponent, h, ref } from 'vue'
import { expect, onTestFinished, test } from 'vitest'
import { launch } from '@/shell'
import { nativeShell, page, show, tapAt } from '@/testing'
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
  // `tapped` is the live reactive array, so later clicks show up in it while a test polls.
  return { tapped: tapped.value, top: page.getByText('#000').element().getBoundingClientRect().top }
}

test('five brisk taps down a column are five', async () => {
  const { tapped, top } = showRows()
  // 38 and 60 are only 22 px apart, but row 0 is still in place, so both count.
  await tapAt(...[38, 60, 90, 135, 180].map((y) => ({ x: 100, y: top + y })))
  await expect.poll(() => tapped).toEqual([0, 1, 2, 3, 4])
})

test('a second tap does not reach the row that has moved under it', async () => {
  const { tapped, top } = showRows({ vanish: true })
  // With row 0 gone, 150 falls in the fourth remaining row (132 to 176), #004.
  await tapAt({ x: 100, y: top + 20 }, { x: 104, y: top + 24 }, { x: 300, y: top + 150 })
  await expect.poll(() => tapped).toEqual([0, 4])
})

test('two taps open one of the shell’s screens once', async () => {
  const { called } = nativeShell()
  for (const token of ['a', 'a', 'b']) launch('VPNPlugins', 'SZCL', token)
  await expect.poll(() => called('VPNPlugins.SZCL')).toEqual([['a'], ['b']])
})
