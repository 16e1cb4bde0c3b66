/** The fields of the two ice reports, and the thicknesses that follow from what is measured. */
import { asOptions } from '@/app/services/levels'
import type { Answer } from '@/app/services/http'
import type { Field, Fields } from '@/components/forms/fields'

const pick = (name: string, ...texts: string[]): Field => ({
  label: `${name}:`,
  kind: 'pick',
  required: true,
  placeholder: `请选择${name}`,
  options: asOptions(...texts),
})
const number = (label: string, placeholder: string): Field => ({ label, kind: 'number', placeholder })

export const weatherFields = {
  weather: pick('天气情况', '雨', '雾', '雪', '雨雾混合', '晴', '阴'),
  temp: { label: '气温:', kind: 'text', required: true, placeholder: '请填写气温(℃)' },
  humidity: { ...number('湿度:', '请填写湿度(%)'), required: true },
  windspeed: { ...number('风速:', '请填写风速(m/s)'), required: true },
  winddire: pick('风向', '东', '南', '西', '北', '东南', '东北', '西南', '西北'),
} satisfies Fields
export type Weather = Record<keyof typeof weatherFields, string>

export const missingInWeather = (weather: Weather) =>
  Object.values(weather).includes('') && '请填写天气、气温、湿度、风速、风向'

export const conductorField = pick('有无模拟导线', '有', '无')

/** What is measured on a station's simulated conductor, and the two thicknesses */
export const iceFields = {
  ice_length: number('冰层长径:', '请填写冰层长径(mm)'),
  ice_diameter: number('冰层短经:', '请填写冰层短经(mm)'),
  ice_mass: number('每米冰层重量:', '请填写每米冰层重量(g/m)'),
  line_radius: number('模拟导线半径:', '请填写模拟导线半径(mm)'),
  ice_weight_calculation: number('冰重计算冰厚:', '冰重计算冰厚(mm)'),
  length_diameter: number('长短经算冰厚:', '长短经算冰厚(mm)'),
}
type Ice = Record<keyof typeof iceFields, string>

/** For each measurement, the fields that must be filled in before its change recomputes the thicknesses */
const needed: Partial<Record<keyof Ice, (keyof Ice)[]>> = {
  ice_length: ['ice_length', 'ice_diameter', 'line_radius'],
  ice_diameter: ['ice_length', 'ice_diameter', 'line_radius'],
  ice_mass: ['ice_mass', 'line_radius'],
  line_radius: ['line_radius'],
}

/** Returns both thicknesses, or `undefined` where this change doesn't recompute them. */
export function thicknessesAfter(changed: keyof Ice, ice: Ice) {
  if (!needed[changed]?.every((key) => ice[key])) return
  const [a, b, m, r] = [ice.ice_length, ice.ice_diameter, ice.ice_mass, ice.line_radius].map(Number)
  return {
    ice_weight_calculation: (Math.sqrt(m / 2.826 + r * r) - r).toFixed(2),
    length_diameter: (Math.sqrt((a * b - 4 * r * r) / 4 + r * r) - r).toFixed(2),
  }
}

export function missingInIce({ ice_weight_calculation: byWeight, length_diameter: byDiameters }: Ice) {
  if (!byWeight || !byDiameters) return '请选择一种冰厚计算方式，并填写参数'
  return (Number(byWeight) < 0 || Number(byDiameters) < 0) && '冰厚计算结果有误,请输入正确参数'
}

export const stateField = pick('覆冰状态', '无覆冰', '导地线轻微覆冰', '导地线明显或严重覆冰')
export const remarkField: Field = {
  label: '备注:',
  kind: 'lines',
  placeholder: '填写线路运行是否受影响、覆冰趋势、降雪情况',
}

export const refused = (answer: Answer) => `上报失败:${answer.msg ?? ''}`
