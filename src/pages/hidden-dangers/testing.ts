/** What the tests of the hidden dangers share. The dangers "HD1" to "HD8" are those of the demonstration team. */
import { dangerById } from '@sandbox/areas/hidden-dangers/state'
import { button, openScreen, page, route, sent, world } from '@/testing'

export const query = () => route().query
export const stored = (id: string) => dangerById(world, id)!

/** The fields of the last request to a path, in the order in which they travelled */
export const sentInOrder = async (path: string) => Object.entries<string>(await sent(path))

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
