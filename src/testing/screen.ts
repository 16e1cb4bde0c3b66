/** Finds and reads what is on the screen. */
import { expect, onTestFinished } from 'vitest'
import { page } from 'vitest/browser'

// --- Locators. A string is the whole name, unless it is called `text`: then it is any part of it.

export const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true })
export const buttonWith = (text: string | RegExp) => page.getByRole('button', { name: text })
export const field = (name: string) => page.getByRole('textbox', { name, exact: true })
export const fieldWith = (text: string) => page.getByRole('textbox', { name: text })
export const labelled = (name: string) => page.getByLabelText(name, { exact: true })
export const radio = (name: string) => page.getByRole('radio', { name, exact: true })
export const checkbox = (text: string) => page.getByRole('checkbox', { name: text })
export const tab = (text: string) => page.getByRole('tab', { name: text })

export const cards = () => page.getByRole('article')
export const cardsWith = (text: string) => cards().filter({ hasText: text })
/** The first card with this text */
export const card = (text: string) => cardsWith(text).first()

// --- What is there now

export const visible = (selector: string, within: ParentNode = document) =>
  [...within.querySelectorAll<HTMLElement>(selector)].filter((one) => one.checkVisibility())

const textsOf = (selector: string) =>
  [...document.querySelectorAll(selector)].map(({ textContent }) => textContent.trim())

/** The titles of the tabs, each with its count */
export const tabTitles = () => textsOf('[role=tab]')

/** The labels of the buttons at the foot of the page */
export const footerLabels = () => textsOf('.page > footer button')

/** The text of the screen over the map, on one line */
export const screenText = () =>
  document.querySelector<HTMLElement>('.child-sheet')!.innerText.replace(/\s+/g, ' ')

/** The cards of the screen over the map, each as one line of text */
export const cardTexts = () =>
  cards()
    .elements()
    .filter((one) => one.closest('.child-sheet'))
    .map((one) => (one as HTMLElement).innerText.replace(/\s+/g, ' ').trim())

/** The texts in the chart under this title */
export const chartTexts = (title: string) =>
  [...document.querySelectorAll('.card')]
    .filter((one) => one.querySelector('h2')?.textContent === title)
    .flatMap((one) => [...one.querySelectorAll('svg text')].map(({ textContent }) => textContent))

/** The values in a form's rows of choices, from top to bottom */
export const rowValues = () =>
  [...document.querySelectorAll('.form-row .value')].map(({ textContent }) => textContent)

/** How many photos a form holds */
export const photoCount = () => page.getByLabelText('删除照片').elements().length

/**
 * Records the URL of every picture that is rendered from now on; returns a function that lists them. The stand-in
 * serves no `<img>` in a test, so each is soon replaced by its error message.
 */
export function picturesShown(within = (): Element | null | undefined => document.body) {
  const urls = new Set<string>()
  const observer = new MutationObserver(() =>
    within()
      ?.querySelectorAll('img')
      .forEach(({ src }) => urls.add(src)),
  )
  observer.observe(document.body, { childList: true, subtree: true })
  onTestFinished(() => observer.disconnect())
  return () => [...urls]
}

// --- Waiting

// Earlier toasts may still be in the page, hidden.
const anyVisible = (text: string | RegExp, exact: boolean) =>
  expect
    .poll(() =>
      page
        .getByText(text, { exact })
        .elements()
        .some((one) => one.checkVisibility()),
    )
    .toBe(true)

/** Waits until something that contains this text is visible. */
export const seen = (text: string | RegExp) => anyVisible(text, false)

/** Waits until this message, or all of a string, is visible anywhere. */
export const told = (message: string | RegExp) => anyVisible(message, true)

/** The same of a form that its user has left: it is named, with what it is about. */
export const toldOf = (form: string, message: string) => told(new RegExp(`^${form} .+：${message}$`))

/** A number, of a usual length, that goes on in the next line */
export function brokenFigure(within: Node = document.body) {
  const texts = document.createTreeWalker(within, NodeFilter.SHOW_TEXT)
  const range = document.createRange()
  while (texts.nextNode()) {
    const text = texts.currentNode as Text
    for (const { 0: figure, index } of text.data.matchAll(/\d{2,10}(\.\d+)?/g)) {
      range.setStart(text, index)
      range.setEnd(text, index + figure.length)
      const [first, ...others] = range.getClientRects()
      if (others.some(({ top }) => top >= first.bottom - 1))
        return `breaks ${figure} in "${text.data.trim()}"`
    }
  }
}
