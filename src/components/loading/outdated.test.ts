/*
 * Follows one reload of a card from waiting through refusal to success, once within a paged list
 * and once as a single record. The plan's answer is replaced or held back at each stage, while the
 * surrounding page has to show the state and the card has to stay readable.
 */
import { defineComponent, h } from 'vue'
import { expect, test } from 'vitest'
import { patrols } from '@/app/services/backends'
import { newVisit, noteFiled } from '@/app/services/visit'
import { answering, holding, page, show } from '@/testing'
import ChangeButton from './ChangeButton.vue'
import Page from '../frame/Page.vue'
import { usePagedList, wholeList } from './paged-list'
import PagedList from './PagedList.vue'
import { useReading } from './reading'
import Reading from './Reading.vue'

const read = () => patrols.read<string>('plan')
/**
 * Two ids in one card: only 1 is noted as changed later, so the button for 2 proves that the
 * others stay usable.
 */
const renderCard = (state: unknown) => [
  h('p', `计划${state}`),
  h(ChangeButton, { of: 1 }, () => '删除'),
  h(ChangeButton, { of: 2 }, () => '审核'),
]

/**
 * Gives both kinds the same two functions, one to reload and one to draw, so a single test body
 * can drive them.
 */
const blocks = {
  list() {
    const list = usePagedList(async () => wholeList([await read()]))
    const slots = { default: ({ row }: { row: unknown }) => renderCard(row) }
    return { again: list.refresh, render: () => h(PagedList, { list: list as never }, slots) }
  },
  record() {
    const record = useReading(read)
    const slots = { default: ({ value }: { value: unknown }) => renderCard(value) }
    return { again: record.again, render: () => h(Reading, { of: record }, slots) }
  },
}

test.each(['list', 'record'] as const)(
  'a %s that is read again says so, stays readable, and what has changed in it can’t be changed until it is fresh',
  async (kind) => {
    answering('/plan', { code: 200, data: '未审核' })
    const { again, render } = blocks[kind]()
    show(defineComponent(() => () => h(Page, render)))
    const remove = page.getByRole('button', { name: '删除' })
    await expect.element(remove).toBeEnabled()

    const answer = holding('/plan')
    // Must come before the reload: a button is disabled only if its record was changed and what
    // surrounds it is outdated.
    noteFiled(newVisit(), 1)
    void again()
    await expect.element(page.getByText('加载中...')).toBeVisible()
    await expect.element(remove).toBeDisabled()
    await expect.element(page.getByRole('button', { name: '审核' })).toBeEnabled()

    // Measured while the loading notice is shown and compared once the failure has replaced it, as
    // the card must not jump under the user's finger.
    const top = remove.element().getBoundingClientRect().top
    answer.release({ code: 500, msg: '服务维护中' })
    await expect.element(page.getByRole('alert')).toHaveTextContent('服务维护中')
    expect(remove.element().getBoundingClientRect().top).toBe(top)
    await expect.element(page.getByText('计划未审核')).toBeVisible()
    await expect.element(remove).toBeDisabled()

    answering('/plan', { code: 200, data: '已发布' })
    // The new answer has to be in place before this tap, which sends the request again.
    await page.getByText('内容未更新，点击重试').click()
    await expect.element(page.getByText('计划已发布')).toBeVisible()
    await expect.element(remove).toBeEnabled()
    expect(page.getByRole('alert').query()).toBeNull()
  },
)
