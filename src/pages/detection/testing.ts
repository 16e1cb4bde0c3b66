/** What the tests of detection and grounding do alike. */
import { expect } from 'vitest'
import {
  button,
  camera,
  choose,
  fieldWith,
  nativeShell,
  photoCount,
  photograph,
  route,
  shows,
} from '@/testing'

export const fieldPhone = () =>
  nativeShell({
    ...camera,
    'ShowActivityPlugin.getAddress': { address: '城南路 86 号', lat: 31.1, lon: 111.2 },
  })

export async function fill(texts: Record<string, string>) {
  for (const [name, text] of Object.entries(texts)) await fieldWith(name).fill(text)
}

/** A photo in one of a form's several fields, counted from 0 */
export async function photographIn(group: number) {
  const before = photoCount()
  await button('点击拍照').nth(group).click()
  await button('拍照').last().click()
  await expect.poll(photoCount).toBe(before + 1)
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
  await fieldWith('缺陷说明').fill('伞裙破损 2 片')
  await photograph()
  await button('保存').click()
  await shows(form)
}
