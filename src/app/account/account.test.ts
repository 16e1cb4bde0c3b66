import { expect, test, vi } from 'vitest'
import {
  answering,
  count,
  holding,
  labelled,
  nativeShell,
  openScreen,
  page,
  sent,
  shows,
  told,
  world,
} from '@/testing'
import { router } from '../services/router'

const save = page.getByRole('button', { name: '确认修改' })

async function change(password: string, repeated = password) {
  await expect.element(save).toBeEnabled()
  await labelled('密码').fill(password)
  await labelled('确认密码').fill(repeated)
  await save.click()
}

test('the record goes back as it came: absent fields left out, empty ones empty, in the service’s order', async () => {
  answering('/sys/user/user', {
    code: 200,
    data: {
      id: 'P1',
      deptId: null,
      name: '赵磊',
      loginName: 'zhaolei',
      roleId: 'r',
      oldpassword: 'x',
      sysEmp: { qq: '1' },
    },
  })
  await openScreen('replacePass', { query: { id: 'P1' } })
  await change('new1', 'new2')
  await expect.element(page.getByText('两次密码输入不一致，请检查后重新输入')).toBeVisible()
  expect(count('/sys/user/save')).toBe(0)

  answering('/sys/user/save', { code: 500, data: '密码过于简单' })
  await change('new1')
  await expect.element(page.getByText('密码过于简单')).toBeVisible()
  await expect.element(labelled('密码')).toHaveValue('new1')
  expect(Object.entries(await sent('/sys/user/save')).join('&')).toBe(
    'id,P1&deptId,&empName,赵磊&loginName,zhaolei&oldLoginName,zhaolei&newPassword,new1&roles,r&password,x&qq,1',
  )
})

test('the phone keeps the new password in place of the old one, and it works at the next login', async () => {
  const { called } = nativeShell({ 'Secrets.get': '123456' })
  localStorage.setItem('savePwd', '1')
  localStorage.setItem('username', 'zhaolei')
  await openScreen('Login')
  await expect.element(labelled('密码')).toHaveValue('123456')
  await router.push({ name: 'replacePass', query: { id: world.province.person('zhaolei')!.id } })
  await change('new1')
  await shows('Login')
  expect(called('Secrets.set')).toEqual([[expect.any(String), 'new1']])
  await expect.element(labelled('密码')).toHaveValue('new1')
  await page.getByRole('button', { name: '普通登录' }).click()
  await expect.element(page.getByText('人机协同巡检')).toBeVisible()
})

test('without an answer the user learns that the new password may hold', async () => {
  await openScreen('replacePass', { as: 'admin', query: { id: 'P0001' } })
  holding('/sys/user/save').lose()
  await change('new1')
  await told('网络请求失败，新密码可能已经生效')
})

test('a change that is accepted after the user has left leaves them where they are', async () => {
  await openScreen('Index', { as: 'admin' })
  await page.getByLabelText('个人中心').click()
  await page.getByRole('button', { name: '修改密码' }).click()
  const saving = holding('/sys/user/save')
  await change('new1')
  await page.getByLabelText('返回').click()
  await expect.element(page.getByText('欢迎您')).toBeVisible()
  const going = vi.spyOn(history, 'go')
  saving.release({ code: 200, data: '已修改' })
  await told('修改密码：已完成')
  expect(going).not.toHaveBeenCalled()
  going.mockRestore()
})

test('a screen left with the back key changes the account of whoever opens it next', async () => {
  await openScreen('replacePass', { as: 'admin', query: { id: 'P0001' } })
  await expect.element(save).toBeEnabled()
  await labelled('密码').fill('half typed')
  await router.push('/appVersion')
  await router.push('/replacePass?id=P0001')
  await expect.element(labelled('密码')).toHaveValue('half typed')

  await router.push('/appVersion')
  await router.push('/replacePass?id=P0002')
  await expect.element(labelled('密码')).toHaveValue('')
  await change('new1')
  await expect.poll(() => count('/sys/user/save')).toBe(1)
  expect((await sent('/sys/user/save')).id).toBe('P0002')
})

test('release notes keep their line breaks and lose everything that could act', async () => {
  answering('getVpnVersion', [
    {
      versionName: '2.6.0',
      recDate: '2024-05-01',
      versionContent: '一<br/>二<img src=x onerror="hacked=1"><a href="//x">三</a>',
    },
  ])
  await openScreen('appVersion')
  await page.getByText('Corvane2.6.0主要更新').click()
  await expect.element(page.getByText('一二三')).toBeVisible()
  expect(document.querySelector('.release-notes')!.innerHTML).toBe('一<br>二三')
})
