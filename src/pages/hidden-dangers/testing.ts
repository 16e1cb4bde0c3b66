/** What the tests of the hidden dangers share. The dangers "HD1" to "HD8" are those of the demonstration team. */
import { expect } from 'vitest'
import { dangerById } from '@sandbox/areas/hidden-dangers/state'
import { router } from '@/app/services/router'
import { openScreen, page, sent, world } from '@/testing'

export const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true })
export const field = (name: string) => page.getByRole('textbox', { name })
export const shown = (text: string | RegExp) => expect.element(page.getByText(text).first()).toBeVisible()
export const query = () => router.currentRoute.value.query
export const stored = (id: string) => dangerById(world, id)!

/** The fields of the last request to a path, in the order in which they travelled */
export const sentInOrder = async (path: string) => Object.entries<string>(await sent(path))

/** The titles of the tabs, each with its count */
export const tabs = () => [...document.querySelectorAll('[role=tab]')].map((tab) => tab.textContent!.trim())

/** Opens a danger and takes one of its actions. */
export async function act(dangerId: string, action: string, as = 'zhaolei') {
  await openScreen('HiddenDetail', { as, query: { dangerId } })
  await takeAction(action)
}

export async function takeAction(action: string) {
  await button('处理').click()
  await button(action).click()
}

/** Takes an option in the popup that is open. */
export const pick = (text: string) =>
  page.getByRole('dialog').getByRole('listitem').getByText(text, { exact: true }).click()
