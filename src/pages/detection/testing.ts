/** What the tests of detection and grounding do alike. */
import { expect } from 'vitest'
import { router } from '@/app/services/router'
import { camera, choose, nativeShell, page, photograph, shows, told } from '@/testing'

export const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true })
export const tab = (name: string) => page.getByRole('tab', { name })
export const field = (name: string) => page.getByRole('textbox', { name })
export const cards = () => page.getByRole('article')
export const route = () => router.currentRoute.value

export const fieldPhone = () =>
  nativeShell({
    ...camera,
    'ShowActivityPlugin.getAddress': { address: '城南路 86 号', lat: 31.1, lon: 111.2 },
  })

export async function fill(texts: Record<string, string>) {
  for (const [name, text] of Object.entries(texts)) await field(name).fill(text)
}

/** Taps a form's button, which answers with a gap. */
export async function refused(name: string, words: string) {
  await button(name).click()
  await told(words)
}

/** A photo in one of a form's several fields, counted from 0 */
export async function photographIn(group: number) {
  const photos = () => page.getByLabelText('删除照片').elements().length
  const before = photos()
  await button('点击拍照').nth(group).click()
  await button('拍照').last().click()
  await expect.poll(photos).toBe(before + 1)
}

/** Reports a defect from the form that is shown, and is back on it. */
export async function reportDefect() {
  const form = String(route().name)
  await button('新增缺陷').click()
  await shows('addDefect')
  await choose('缺陷部件', '绝缘子')
  await choose('缺陷部位', '伞裙')
  await choose('缺陷描述', '破损')
  await choose('缺陷等级', '严重')
  await field('缺陷说明').fill('伞裙破损 2 片')
  await photograph()
  await button('保存').click()
  await shows(form)
}
