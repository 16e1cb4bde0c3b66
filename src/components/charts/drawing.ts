/** A `Drawing` is what `ring` and `plot` return and `Chart` shows. Also the colours and tooltips that they share. */
import type { EChartsCoreOption } from 'echarts/core'
import { fontFamily } from './text'

/** A chart's width and minimum height, in pixels */
export interface Room {
  width: number
  height: number
}

export interface Drawing {
  /** Lays it out so that every text can be read. */
  fit(room: Room): Fitted
}

export interface Fitted {
  option: EChartsCoreOption
  /** More than the room's, where the texts need it */
  height: number
  /** Names the colours above the chart */
  legend?: { name: string; color: string }[]
}

/** An ECharts text style */
export const textStyle = (fontSize: number, color = 'var(--text-2)') => ({
  color: colorOf(color),
  fontFamily,
  fontSize,
  lineHeight: fontSize + 2,
})

/** A figure as services send it: a number, its text, or nothing */
export type Figure = number | string | null | undefined

export const figureOf = (value: unknown) => {
  const figure = value === null || value === '' ? NaN : Number(value)
  return Number.isFinite(figure) ? figure : null
}

/** Colours by position, for whatever has none of its own */
const palette = [
  '#3f8cf0',
  '#2fb5b0',
  '#f0a63c',
  '#8b7bdc',
  '#e5716b',
  '#58b97a',
  '#5fb8e8',
  '#c98ad0',
  '#b7a24a',
  '#5b74c9',
  '#e58fb0',
  '#86b84f',
  '#d9824a',
  '#7d8ea3',
]

/** Resolves a colour for ECharts: `var(--…)` from the theme, a missing one from the palette. */
export function colorOf(color: string | undefined, position = 0) {
  const token = color?.match(/^var\((--[\w-]+)\)$/)?.[1]
  if (token) return getComputedStyle(document.documentElement).getPropertyValue(token).trim()
  return color || palette[position % palette.length]
}

export interface TipLine {
  name: string
  value?: Figure
  unit?: string
  color?: string
}

/** A tooltip as an element, so that names from a service stay text */
export function tipOf(heading: string, lines: TipLine[]) {
  const tip = Object.assign(document.createElement('div'), { className: 'chart-tip' })
  tip.append(Object.assign(document.createElement('b'), { textContent: heading }))
  for (const { name, value, unit = '', color } of lines) {
    const line = document.createElement('p')
    if (color) line.appendChild(document.createElement('i')).style.setProperty('--color', color)
    line.append(value === undefined ? name : `${name}：${value ?? '-'}${value === null ? '' : unit}`)
    tip.append(line)
  }
  return tip
}

/** ECharts' own tooltip box is unstyled: the element inside has the styles. */
export const tooltip = {
  confine: true,
  transitionDuration: 0,
  padding: 0,
  borderWidth: 0,
  backgroundColor: 'transparent',
  shadowColor: 'transparent',
}
