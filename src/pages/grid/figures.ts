/** Number formats of the grid's screens. A missing value stays undefined. */
import { figureOf } from '@/components/charts/drawing'

const formatter =
  <T>(format: (figure: number) => T) =>
  (value: unknown) => {
    const figure = figureOf(value)
    return figure === null ? undefined : format(figure)
  }

export const wholePart = formatter(Math.trunc)
export const rounded = formatter(Math.round)
export const decimals = (value: unknown, places: number) =>
  formatter((figure) => figure.toFixed(places))(value)

/** Signed percentage: rounded to an integer from 1 on, to one significant digit below that */
export function growth(now: unknown, before: unknown) {
  const [to, from] = [figureOf(now), figureOf(before)]
  if (to === null || !from) return ''
  const percent = Math.abs((to - from) / from) * 100
  return `${to < from ? '-' : '+'}${percent < 1 ? Number(percent.toPrecision(1)) : Math.round(percent)}%`
}
