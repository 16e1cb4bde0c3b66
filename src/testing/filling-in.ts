/**
 * Fills in whatever form is shown, from top to bottom, as its user would: some text, a number where numbers go, the first
 * option of each choice, today, a ticked box, a radio, a photo. What is locked stays as it is.
 */
import { sleep } from './phone'
import { visible } from './screen'

export interface Filling {
  /** It is filled in elsewhere, such as in a filter: a test of its own sends it. */
  elsewhere?: boolean
  /** It changes a record: a colleague may have done so since that was read. */
  changes?: boolean
  /** The button that opens the form, where that is a sheet over a list */
  opener?: string
  /** What to type into a field or choose in a row instead, by its label */
  with?: Record<string, string>
  /** Buttons that bring further fields, by their text: tapped first */
  first?: string[]
}

/** The popups that are open, the topmost last */
export const popups = () => visible('.van-popup[role=dialog]:not(.van-toast)')

const labelOf = (field: HTMLElement) =>
  [
    field.ariaLabel,
    field.closest('.form-row')?.querySelector('.label')?.textContent,
    (field as HTMLInputElement).placeholder,
    field.innerText,
  ]
    .find(Boolean)!
    .trim()

const fields = [
  'input:not([type=file], [type=search], [enterkeyhint=search], [readonly], :disabled)',
  'textarea',
  'button:not(.locked):has(> .unset)',
  'button.unset',
  '[role=radiogroup]',
  '[role=checkbox]:not(header *, [aria-disabled=true])',
  '[role=switch]',
  '.photo-grid',
].join()

/** Taps the first button with this text. */
export const tap = (text: string, within?: ParentNode) =>
  visible('button', within)
    .find((one) => one.innerText.trim() === text)
    ?.click()

export function typeInto(field: HTMLInputElement | HTMLTextAreaElement, text: string) {
  field.value = text
  for (const type of ['input', 'change']) field.dispatchEvent(new Event(type, { bubbles: true }))
}

/** `rest` waits until nothing loads any more. */
export async function fillIn(form: HTMLElement, rest: () => Promise<unknown>, filling: Filling = {}) {
  const dialog = () =>
    popups()
      .filter((popup) => !popup.contains(form))
      .at(-1)
  const chosenAs = (label: string) =>
    Object.entries(filling.with ?? {}).find(([part]) => label.includes(part))?.[1]

  for (const text of filling.first ?? []) {
    tap(text, form)
    await rest()
  }

  function type(field: HTMLInputElement | HTMLTextAreaElement, number: number) {
    const isNumber = ['decimal', 'numeric', 'tel'].includes(field.inputMode)
    typeInto(field, chosenAs(labelOf(field)) ?? (isNumber ? String(number) : `内容${number}`))
  }

  /** Chooses in the popup that a tap has opened. */
  async function choose(label: string) {
    const popup = dialog()!
    // "Any" is chosen already where it is offered.
    const options = visible('li button:not([aria-pressed=true]), .action', popup)
    const wanted = options.find((one) => one.innerText.trim() === chosenAs(label))
    // An end lies beyond its beginning.
    const option = wanted ?? options[/终/.test(label) ? 1 : 0] ?? options[0]
    const day =
      visible('.van-calendar__selected-day', popup)[0] ??
      visible('.van-calendar__day:not(.van-calendar__day--disabled)', popup)[0]
    const confirm = visible('footer button, .van-picker__confirm', popup).at(-1)
    const target = option ?? day ?? confirm
    if (!target) throw new Error(`"${label}" has nothing to choose in "${popup.ariaLabel}"`)
    target.click()
    await rest()
    // A range of days is confirmed, and a time may follow a day.
    if (dialog() === popup) confirm?.click()
    if (dialog()) await rest()
    if (dialog()) await choose(label)
  }

  const photos = () => visible('figure :is([aria-label^=查看], .taken)', form).length
  /** A picture is read in real time, which takes a busy machine seconds. */
  async function photographed(before: number) {
    // An earlier one may just be changing its tile.
    for (let wait = 0; photos() <= before && wait < 400; wait++) await sleep(20)
    return photos() > before
  }

  const done = new Set<Element | null>()
  for (let number = 1; number < 300; number++) {
    const field = visible(fields, form).find((one) => !done.has(one) && !one.closest('[inert]'))
    if (!field) return
    done.add(field)
    // One box in each group is enough.
    if (field.matches('[role=checkbox]')) {
      const group = field.closest('.card, .page > main')
      if (done.has(group)) continue
      done.add(group)
    }
    if (field instanceof HTMLInputElement || field instanceof HTMLTextAreaElement) type(field, number)
    else if (field.matches('[role=radiogroup]'))
      visible('[role=radio]:not([aria-checked=true], :disabled)', field)[0]?.click()
    else if (field.matches('[role=checkbox], [role=switch]')) field.click()
    else if (field.matches('.photo-grid')) {
      const before = photos()
      visible('.add', field)[0]?.click()
      await rest()
      if (dialog()) await choose('拍照')
      await photographed(before)
    } else {
      const before = photos()
      field.click()
      await rest()
      if (dialog()) await choose(labelOf(field))
      else if (!(await photographed(before))) throw new Error(`"${labelOf(field)}" offers nothing`)
    }
    await rest()
  }
  throw new Error('it never ends')
}
