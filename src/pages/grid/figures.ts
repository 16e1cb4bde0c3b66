/** How the grid's figures are written. Where the service has sent none, there is none. */
import { figureOf } from '@/components/charts/drawing'

const written =
  <T>(write: (figure: number) => T) =>
  (value: unknown) => {
    const figure = figureOf(value)
    return figure === null ? undefined : write(figure)
  }

export const wholePart = written(Math.trunc)
export const rounded = written(Math.round)
export const decimals = (value: unknown, places: number) => written((figure) => figure.toFixed(places))(value)

/** In percent with its sign: whole from 1 on, and below that up to its first digit that counts */
export function growth(now: unknown, before: unknown) {
  const [to, from] = [figureOf(now), figureOf(before)]
  if (to === null || !from) return ''
  const percent = Math.abs((to - from) / from) * 100
  return `${to < from ? '-' : '+'}${percent < 1 ? Number(percent.toPrecision(1)) : Math.round(percent)}%`
}
