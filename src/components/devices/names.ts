/** A device's name says where it hangs and what it is: "500kV云汉一线#017-杆塔倾斜-2". Screens show pieces of it. */
export type Value = string | number | null | undefined

export const textOf = (value: unknown) => String(value ?? '')

/** Concatenates values, such as a line's name and a tower's number. */
export const joined = (...values: Value[]) => values.map(textOf).join('')

/** Returns the text before the first `mark`, or an empty string if there is none. */
export const before = (name: Value, mark: string) =>
  textOf(name).slice(0, Math.max(0, textOf(name).indexOf(mark)))

/** Splits a name at "-": its first part is the place, its second the label. */
export function placeAndLabel(name: Value) {
  const [place, label = ''] = textOf(name).split('-')
  return { place, label }
}

/** `use_flag` is 0 for a device that is on line. */
export const onlineState = (flag: Value) => (String(flag) === '0' ? '在线' : '离线')
