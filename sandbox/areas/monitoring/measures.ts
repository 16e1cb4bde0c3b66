/**
 * What the sensors measure at any moment. All of it follows the weather that the map shows and the load of the day, so
 * that a list, a device's page and its curve agree, and wind moves what it should.
 */
import { random } from '../../kit'
import type { Device } from '../../province'
import { toPlane } from '../../province/plane'
import { noise } from '../../province/random'
import { rain, season, storm, temperature, wind } from '../map-home/weather'
import { factsOf, hour, lastReport } from './state'

const rounded = (value: number, digits: number) => Number(value.toFixed(digits))

/** Icing is watched on the passes, where it is winter all year, so that there is always ice to look at. */
const chill = ({ type }: Device, at: number) => (type === '002' || type === '017' ? season(at) + 3 : 0)

export function airAt(device: Device, at: number) {
  const [x, y] = toPlane([device.tower.lng, device.tower.lat])
  const gust = 0.8 + wind(x, y, at)
  const night = Math.cos(((new Date(at).getHours() - 4) * Math.PI) / 12)
  const unrest = storm(x, y, at)
  return {
    temperature: rounded(temperature(x, y, at) - chill(device, at), 1),
    gust: rounded(gust, 1),
    wind: rounded(gust * 0.6, 1),
    direction: Math.round(200 + 170 * noise(x - at / hour, y, 30, 1, 241) + 360) % 360,
    humidity: Math.round(Math.min(99, Math.max(28, 76 + 34 * unrest + 10 * night))),
    pressure: rounded(1015 - factsOf(device).altitude / 8.6 - 6 * unrest, 1),
    /** Millimetres an hour */
    rain: rounded(rain(x, y, at), 1),
  }
}

/** Millimetres: it grows in the wet frost of the last day, and falls off in a thaw. */
export function iceAt(device: Device, at: number) {
  let ice = 0
  for (let hoursAgo = 24; hoursAgo >= 0; hoursAgo -= 3) {
    const { temperature, humidity } = airAt(device, at - hoursAgo * hour)
    ice = Math.max(0, ice + (temperature < 0 ? Math.max(0, humidity - 62) / 22 : -temperature / 3))
  }
  return rounded(ice, 1)
}

interface Conditions {
  air: ReturnType<typeof airAt>
  ice(): number
  /** Share of the line's rated load: low at night, high in the evening */
  load: number
  /** What sets this sensor apart from its neighbours, 0 to 1 */
  own: number
  days: number
}

const conductorHeat = ({ air, load, own }: Conditions) =>
  air.temperature + (52 * load ** 2) / (1 + air.wind / 9) + 3 * own
const tilt = ({ air, own }: Conditions) => 0.6 + 2.2 * own + air.wind ** 2 / 400 + air.temperature / 150
/** A conductor gallops in strong wind, and far more under ice. */
const gallop = ({ air, ice, own }: Conditions) =>
  0.02 + (air.wind / 14) ** 2 * (0.3 + 0.2 * own) * (1 + ice() / 3)
/** It vibrates in a light and steady one. */
const vibration = ({ air, own }: Conditions) => (0.6 + 0.4 * own) * Math.exp(-(((air.wind - 3.5) / 3) ** 2))
/** Dirt settles for some weeks, until a rain washes it off. */
const pollution = ({ days, own }: Conditions) => 0.35 + ((days / 45 + own) % 1)

const quantities = {
  温度: ['℃', 1, conductorHeat],
  湿度: ['%', 0, ({ air, own }) => air.humidity - 3 * own],
  电流: ['A', 0, ({ load, own }) => 900 * load + 12 * own],
  对地距离: ['m', 2, (now) => 19 + 4 * now.own - conductorHeat(now) * 0.035],
  振动加速度: ['g', 2, (now) => 0.03 + 0.5 * vibration(now)],
  舞动: ['m', 2, gallop],
  舞动幅值: ['m', 2, gallop],
  舞动频率: ['Hz', 2, ({ air, own }) => 0.18 + air.wind / 45 + own / 10],
  振幅: ['mm', 3, (now) => 0.01 + 0.24 * vibration(now)],
  振动频率: ['Hz', 1, ({ air, own }) => 4 + air.wind * (6 + own)],
  动弯应变: ['με', 0, (now) => 5 + 120 * vibration(now)],
  横线倾斜度: ['‰', 2, tilt],
  横线倾斜角: ['°', 3, (now) => tilt(now) * 0.0573],
  顺线倾斜度: ['‰', 2, (now) => tilt(now) * 0.45],
  顺线倾斜角: ['°', 3, (now) => tilt(now) * 0.45 * 0.0573],
  拉力: ['N', 0, ({ air, ice, own }) => 16_000 + 5000 * own + 900 * ice() + 6 * air.wind ** 2],
  覆冰厚度: ['mm', 1, ({ ice }) => ice()],
  盐密: ['mg/cm²', 4, (now) => 0.05 * pollution(now)],
  灰密: ['mg/cm²', 3, (now) => 0.32 * pollution(now)],
} satisfies Record<string, [unit: string, digits: number, measure: (now: Conditions) => number]>

export type Quantity = keyof typeof quantities
export const isQuantity = (name: string): name is Quantity => name in quantities
export const unitOf = (quantity: Quantity) => quantities[quantity][0]

export interface Sensor {
  name: string
  at(moment: number): number
}

/** The sensor for a quantity at a spot of a device, such as "大号侧A相" */
export function sensor(device: Device, quantity: Quantity, spot = ''): Sensor {
  const [, digits, measure] = quantities[quantity]
  const own = random(`${device.id} ${spot}`)()
  const usualLoad = 0.3 + 0.4 * random(`load ${device.line.id}`)()
  return {
    name: spot + quantity,
    at(moment) {
      const hours = new Date(moment).getHours() + new Date(moment).getMinutes() / 60
      const now = {
        air: airAt(device, moment),
        ice: () => iceAt(device, moment),
        load: usualLoad * (1 + 0.25 * Math.cos(((hours - 17) * Math.PI) / 12)),
        own,
        days: moment / (24 * hour),
      }
      return rounded(measure(now), digits)
    },
  }
}

export const latest = (device: Device, one: Sensor) => one.at(lastReport(device))

export const sides = ['大号侧', '小号侧']
export const phasesOf = ({ line }: Device) =>
  line.voltage.text.startsWith('直流') ? ['极Ⅰ', '极Ⅱ'] : ['A相', 'B相', 'C相']

/** One sensor on each phase of a side */
export const onPhases = (device: Device, quantity: Quantity, side: string) =>
  phasesOf(device).map((phase) => sensor(device, quantity, side + phase))

/** A phase's temperature is taken on the conductor and at its clamp. */
export const thermometers = (device: Device, side: string, phases = phasesOf(device)) =>
  phases.flatMap((phase) => ['导线', '线夹'].map((spot) => sensor(device, '温度', side + phase + spot)))

export const tiltSensors = (device: Device, quantity: Quantity) =>
  ['塔顶', '塔身2/3处'].map((spot) => sensor(device, quantity, spot))

/** What a convergence terminal gathers, each signal under its `unit_no` and `prop_code` */
export const terminalSignals = (device: Device) =>
  [
    ...phasesOf(device).map((phase) => ['导线测温', `大号侧${phase}`, '温度', 'line_temperature'] as const),
    ['杆塔倾斜', '塔顶', '横线倾斜度', 'inclination_y'] as const,
    ['微气象', '横担', '湿度', 'humidity'] as const,
  ].map(([kind, spot, quantity, code], index) => ({
    kind,
    spot,
    quantity,
    code,
    unit: String(index + 1),
    sensor: sensor(device, quantity, spot),
  }))
