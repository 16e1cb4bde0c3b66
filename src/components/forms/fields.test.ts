/*
 * Mounts a text area or number row over one shared string, types into it, and compares the message
 * shown and what the string holds afterwards. The string outlives a test, so each test empties it
 * before it mounts a field.
 */
import { defineComponent, h, ref } from 'vue'
import { expect, test } from 'vitest'
import { userEvent } from 'vitest/browser'
import { page, show, told } from '@/testing'
import NumberRow from './NumberRow.vue'
import TextArea from './TextArea.vue'

const text = ref('')
/**
 * Spread inside a render function, the getter is read on each render, so the field follows `text`;
 * a plain value would stay as it was at the start.
 */
const model = {
  get modelValue() {
    return text.value
  },
  'onUpdate:modelValue': (now: string) => (text.value = now),
}

test.each([
  [
    'a text beyond its limit',
    () => h(TextArea, { ...model, maxlength: 5 }),
    '横担锈蚀严重',
    '横担锈蚀严',
    '最多5字，超出的部分没有填入',
  ],
  [
    'a number beyond its limit',
    () => h(NumberRow, { ...model, label: '面积', maxlength: 4 }),
    '12505',
    '1250',
    '最多4字，超出的部分没有填入',
  ],
  [
    '"12,5"',
    () => h(NumberRow, { ...model, label: '单价' }),
    '12,5',
    '125',
    '已去掉不属于数字的内容，请核对',
  ],
])('what a field leaves out of %s is said', async (_, render, entered, kept, message) => {
  text.value = ''
  show(defineComponent(() => render))
  await page.getByRole('textbox').click()
  await userEvent.keyboard(entered)
  await told(message)
  expect(text.value).toBe(kept)
})

test('the point of a Chinese input method is a decimal point', async () => {
  text.value = ''
  show(defineComponent(() => () => h(NumberRow, { ...model, label: '单价' })))
  await page.getByRole('textbox').click()
  await userEvent.keyboard('12。5')
  expect(text.value).toBe('12.5')
})
