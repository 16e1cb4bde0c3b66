/**
 * Formats a date by a pattern of `Y`, `m` (the month), `d`, `H`, `M` (the minutes) and `S`: "YYYY年mm月dd日". Only the
 * first run of each letter is replaced; its value is zero-padded to the run's length, and never cut.
 */
export function dateFormat(pattern: string, date: Date) {
  const values = {
    Y: date.getFullYear(),
    m: date.getMonth() + 1,
    d: date.getDate(),
    H: date.getHours(),
    M: date.getMinutes(),
    S: date.getSeconds(),
  }
  let text = pattern
  for (const [letter, value] of Object.entries(values))
    text = text.replace(new RegExp(`${letter}+`), ({ length }) => String(value).padStart(length, '0'))
  return text
}
