/*
 * Mounts the same kind of counts as figures and as tile badges on a small phone, then compares
 * their rectangles with those of the elements around them.
 */
import { h } from 'vue'
import { expect, test } from 'vitest'
import { brokenFigure, holdPhone, page, show } from '@/testing'
import TileGrid from '../frame/TileGrid.vue'
import Figures from './Figures.vue'

test('a count stands in one line, within its column or its tile', async () => {
  await holdPhone('small')
  const counts = ['1628/1627', '131', '20480/20480']
  show(() =>
    h('section', { class: 'card' }, [
      h(Figures, { figures: counts.map((value) => ({ label: '在线', value })) }),
      h(TileGrid, { tiles: counts.slice(0, 2).map((badge) => ({ text: '微拍', badge })) }),
    ]),
  )
  // Waits for the card to be rendered, since the measurements below are taken once and not
  // retried.
  await expect.element(page.getByText('20480/20480')).toBeVisible()
  expect(brokenFigure()).toBeUndefined()
  for (const count of document.querySelectorAll<HTMLElement>('strong, .badge')) {
    const room = count.closest('p, button')!.getBoundingClientRect()
    const { left, right } = count.getBoundingClientRect()
    // One pixel of tolerance allows for fractional layout positions.
    expect([left >= room.left - 1, right <= room.right + 1]).toEqual([true, true])
  }
})
