/** Measures and wraps a chart's texts, so that their size is known before anything is drawn. */

export const fontFamily = 'sans-serif'

let ruler: CanvasRenderingContext2D | undefined

/** The width of the widest line, in pixels */
export function widthOf(text: string, size: number, weight = 400) {
  const context = (ruler ??= document.createElement('canvas').getContext('2d')!)
  context.font = `${weight} ${size}px ${fontFamily}`
  return Math.ceil(largest(text.split('\n').map((line) => context.measureText(line).width)))
}

export const lineCount = (text: string) => text.split('\n').length

/** The largest of any number of sizes; 0 of none */
export const largest = (sizes: readonly number[]) => sizes.reduce((most, size) => Math.max(most, size), 0)

/**
 * Splits a text where a line may break: after a Chinese character, or a word such as "±800kV" or "15:00". Brackets and
 * colons stay with their word.
 */
const splitWords = (text: string): string[] =>
  text.match(/[(（]?(?:[\u2e80-\u9fff]|(?:\d:|[^\s\u2e80-\u9fff(（:：])+)[:：)）]*\s*|./gu) ?? []

/** The least width into which a text wraps without breaking a word */
export const widestWord = (text: string, size: number) =>
  largest(splitWords(text).map((word) => widthOf(word.trim(), size)))

/** One word, or one Chinese character, under the other */
export const downwards = (text: string) =>
  splitWords(text)
    .map((word) => word.trim())
    .join('\n')

/** Breaks a text into lines of about the same length. Only a word that is wider than a whole line is broken itself. */
export function wrap(text: string, width: number, size: number): string {
  if (widthOf(text, size) <= width) return text
  if (text.includes('\n')) return text.replace(/.+/g, (line) => wrap(line, width, size))
  const words = splitWords(text).flatMap((word) => (widthOf(word.trim(), size) > width ? [...word] : word))
  const filled = (limit: number) => {
    const lines = ['']
    for (const word of words) {
      const line = lines[lines.length - 1]
      if (line && widthOf((line + word).trim(), size) > limit) lines.push(word)
      else lines[lines.length - 1] += word
    }
    return lines.map((line) => line.trim())
  }
  const fewest = filled(width)
  const even = filled(Math.min(width, widthOf(text, size) / fewest.length + size * 0.6))
  return (even.length === fewest.length ? even : fewest).join('\n')
}
