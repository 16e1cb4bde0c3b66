/** A device's name says where it hangs and what it is: "500kV云汉一线#017-杆塔倾斜-2". Screens show pieces of it. */
export type Value = string | number | null | undefined

export const textOf = (value: unknown) => String(value ?? '')

/** Several values run together, as a line's name and a tower's number are */
export const joined = (...values: Value[]) => values.map(textOf).join('')

/** What stands before the first mark, and nothing where there is no such mark */
export const before = (name: Value, mark: string) =>
  textOf(name).slice(0, Math.max(0, textOf(name).indexOf(mark)))

/** The name up to its first "-", and what stands between that and the next */
export function placeAndLabel(name: Value) {
  const [place, label = ''] = textOf(name).split('-')
  return { place, label }
}

/** `use_flag` is 0 for a device that is on line. */
export const onlineState = (flag: Value) => (String(flag) === '0' ? '在线' : '离线')
