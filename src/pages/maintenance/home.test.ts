/*
 * Checks the maintenance home and the salt-density form as a user meets them, through the helpers
 * of `@/testing`. Each test opens its screen by route name as a given user, acts on it and waits
 * for a screen, a message or a field's value.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { button, choose, field, nativeShell, openScreen, page, shows, told } from '@/testing'

test.each([
  ['wangqiang', 'Login'],
  ['chenli', 'Index'],
])('the arrow of the maintenance home leads %s to %s', async (as, route) => {
  await openScreen('MaintenanceIndex', { as })
  await button('返回').click()
  await shows(route)
})

test('a tunnel that cannot be reconnected shows an error', async () => {
  nativeShell({ 'VPNPlugins.getMessage': 'false,认证失败' })
  await openScreen('MaintenanceIndex', { as: 'wangqiang' })
  await button('刷新').click()
  await told('VPN重连失败')
})

test('a saved salt-density test is there again, for the one who saved it', async () => {
  await openScreen('SaltTightnessTest', { as: 'wangqiang' })
  await field('等值盐密：').fill('0.08')
  await choose('实测等级:', 'D1')
  await button('保存').click()
  await shows('MaintenanceIndex')

  await openScreen('SaltTightnessTest', { as: 'wangqiang' })
  await expect.element(field('等值盐密：')).toHaveValue('0.08')
  await expect.element(page.getByRole('button', { name: '实测等级:' })).toHaveTextContent('D1')
  // Another user on the same phone must find the form empty.
  await openScreen('SaltTightnessTest', { as: 'chenli' })
  await expect.element(field('等值盐密：')).toHaveValue('')
})

test('a salt-density test that finds no room on the phone stays as it was typed, and says so', async () => {
  await openScreen('SaltTightnessTest', { as: 'wangqiang' })
  await field('等值盐密：').fill('0.08')
  // Taken before the spy replaces it: the mock passes other keys on to it, and would call itself
  // without end if it looked `setItem` up later.
  const { setItem } = Storage.prototype
  const full = vi.spyOn(Storage.prototype, 'setItem').mockImplementation(function (this: Storage, key, text) {
    if (key === 'saltTests') throw new DOMException('full', 'QuotaExceededError')
    setItem.call(this, key, text)
  })
  // Runs after a failed assertion too, so later tests can save again.
  onTestFinished(() => full.mockRestore())
  await button('保存').click()
  await told('手机存储空间不足，保存失败')
  await expect.element(field('等值盐密：')).toHaveValue('0.08')
})
