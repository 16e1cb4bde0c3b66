/**
 * Fills in whatever form is shown, from top to bottom, as its user would: some text, a number where numbers go, the first
 * option of each choice, today, a ticked box, a radio, a photo. What is locked stays as it is.
 */

export interface Filling {
  /** What to type into a field or choose in a row instead, by its label */
  with?: Record<string, string>
  /** Buttons that bring further fields, by their text: tapped first */
  first?: string[]
}

const visible = (selector: string, within: ParentNode = document) =>
  [...within.querySelectorAll<HTMLElement>(selector)].filter((one) => one.checkVisibility())

/** The popup on top, unless it is on its way out */
const dialog = () => visible('.van-popup[role=dialog]:not(.van-toast, [class*=-leave-])').at(-1)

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

export function typeInto(field: HTMLInputElement | HTMLTextAreaElement, text: string) {
  field.value = text
  for (const type of ['input', 'change']) field.dispatchEvent(new Event(type, { bubbles: true }))
}

/** `rest` waits until nothing loads any more. */
export async function fillIn(form: HTMLElement, rest: () => Promise<unknown>, filling: Filling = {}) {
  const chosenAs = (label: string) =>
    Object.entries(filling.with ?? {}).find(([part]) => label.includes(part))?.[1]

  for (const text of filling.first ?? []) {
    visible('button', form)
      .find((one) => one.innerText.trim() === text)!
      .click()
    await rest()
  }

  function type(field: HTMLInputElement | HTMLTextAreaElement, number: number) {
    const isNumber = ['decimal', 'numeric', 'tel'].includes(field.inputMode)
    typeInto(field, chosenAs(labelOf(field)) ?? (isNumber ? String(number) : `内容${number}`))
  }

  /** Chooses in the popup that a tap has opened. */
  async function choose(label: string) {
    const popup = dialog()
    if (!popup) throw new Error(`"${label}" offers nothing`)
    const today = visible('.van-calendar__selected-day, .van-calendar__day--selected', popup)[0]
    const day = today ?? visible('.van-calendar__day:not(.van-calendar__day--disabled)', popup)[0]
    if (day) day.click()
    else {
      // "Any" is chosen already where it is offered.
      const options = visible('li button:not([aria-pressed=true]), .action', popup)
      const option = options.find((one) => one.innerText.trim() === chosenAs(label)) ?? options[0]
      const confirm = visible('footer button', popup).at(-1)
      if (!option && !confirm) throw new Error(`"${label}" has nothing to choose in "${popup.ariaLabel}"`)
      ;(option ?? confirm)!.click()
    }
    await rest()
    if (dialog() === popup) {
      visible('button', popup).at(-1)?.click()
      await rest()
    }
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
      visible('.add', field)[0]?.click()
      await rest()
      if (dialog()) await choose('拍照')
    } else {
      field.click()
      await rest()
      await choose(labelOf(field))
    }
    await rest()
  }
  throw new Error('it never ends')
}
