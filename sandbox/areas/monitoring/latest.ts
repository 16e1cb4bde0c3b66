/** Each kind's own service: the records of a device and its tower, and what it reported last. */
import { endpoints, ok, paged, refused, type Fields, type Paged, type Services } from '../../kit'
import type { Device } from '../../province'
import { bookOf, deviceById, hour, lastReport, lastReportText } from './state'
import {
  airAt,
  latest,
  onPhases,
  phasesOf,
  sensor,
  sides,
  terminalSignals,
  thermometers,
  tiltSensors,
  unitOf,
  type Quantity,
  type Sensor,
} from './measures'

/** Wraps a handler: looks up the device that the request names, under either spelling, or refuses. */
export const withDevice = (handler: (device: Device, fields: Fields) => unknown) => (fields: Fields) => {
  // `??` passes over only null and undefined, so an empty `equip_id` is not replaced by `equipId`.
  // Handlers return bare data, as the wrapping in `ok` happens here.
  const device = deviceById(fields.equip_id ?? fields.equipId)
  return device ? ok(handler(device, fields)) : refused('装置不存在')
}

/**
 * Values become text with the unit attached. Callers that calculate with them, as `gallopSide`
 * does, must leave the unit out, or Number would give NaN.
 */
const measurements = (device: Device, sensors: Sensor[], unit = '') =>
  sensors.map((one) => ({ name: one.name, value: `${latest(device, one)}${unit}` }))

const bothSides = (of: (side: string) => unknown) => ({ big: of(sides[0]), little: of(sides[1]) })

/**
 * Taken at the last report, so an offline device yields weather from days ago; callers that must
 * not show it check `online` themselves.
 */
export function weatherOf(device: Device) {
  const air = airAt(device, lastReport(device))
  return {
    max_windspeed: air.gust,
    standard_windspeed: air.wind,
    air_temperature: air.temperature,
    average_winddirection: air.direction,
    humidity: air.humidity,
    air_pressure: air.pressure,
    precipitation_intensity: air.rain,
  }
}

/** Phases under A, B and C; the poles of a DC line count for the side as a whole, D. */
function gallopSide(device: Device, side: string) {
  const group = (phases: string[]) => {
    // The order of the two quantities decides which list is the amplitude and which the frequency.
    const [amplitude, frequency] = (['舞动幅值', '舞动频率'] as const).map((quantity) =>
      measurements(
        device,
        phases.map((phase) => sensor(device, quantity, side + phase)),
      ),
    )
    // Math.max of an empty list is -Infinity, hence the text for a group without phases.
    const largest = (list: { value: string }[]) => ({
      value: list.length ? String(Math.max(...list.map(({ value }) => Number(value)))) : '无',
    })
    return { amplitude, frequency, maxAmplitude: largest(amplitude), maxFrequency: largest(frequency) }
  }
  // An offline device has no reporting phases, so its four groups are all empty and show "无". On a
  // DC line both poles begin with "极" and land in D, leaving A to C empty; on a three-phase line D
  // is the empty one.
  const reporting = device.online ? phasesOf(device) : []
  const marked = (mark: string) => group(reporting.filter((phase) => phase.startsWith(mark)))
  return { lineName: device.line.fullName, A: marked('A'), B: marked('B'), C: marked('C'), D: marked('极') }
}

function pollutionOf(device: Device) {
  // Midnight of the day of the last report, so for an offline device "yesterday" is the day before
  // it fell silent.
  const midnight = new Date(lastReport(device)).setHours(0, 0, 0, 0)
  // Index 0 is 23:00 of the day before and index 23 its 00:00, which covers that day once without
  // touching the next.
  const yesterday = Array.from({ length: 24 }, (_, index) => airAt(device, midnight - (index + 1) * hour))
  const temperatures = yesterday.map(({ temperature }) => temperature)
  const humidities = yesterday.map(({ humidity }) => humidity)
  // The two deposits are given even for an offline device, as of its last report; the daily
  // extremes are then left blank.
  return {
    esdd: latest(device, sensor(device, '盐密')),
    nsdd: latest(device, sensor(device, '灰密')),
    dailyMaxTemp: device.online ? Math.max(...temperatures) : '',
    dailyMinTemp: device.online ? Math.min(...temperatures) : '',
    dailyMaxHum: device.online ? Math.max(...humidities) : '',
    dailyMinHum: device.online ? Math.min(...humidities) : '',
    lastTime: lastReportText(device),
  }
}

/**
 * Keyed by device type. The order of the quantities is the order in which the page receives them,
 * each one for all phases before the next begins.
 */
const onConductor: Record<string, Quantity[]> = {
  '015': ['温度', '湿度', '舞动', '对地距离'],
  '013': ['温度', '电流', '振动加速度'],
}

export function latestValues(services: Services) {
  const { get, post, both } = endpoints(services, '/kavoSdgz')

  const states = ['towerSlope', 'breezeVibrate', 'wireTemperature', 'wireWave', 'icingMonitor']
  // The services differ only in their path; one handler answers them all, so a change to `bookOf`
  // reaches every kind.
  for (const service of [...states.map((kind) => `state/${kind}`), 'weather', 'intervalRods'])
    get(`holographic/${service}/getEquipTowerBook`, withDevice(bookOf))
  post('holographic/convergence/getEquipTowerBook', withDevice(bookOf))

  get(
    'holographic/state/towerSlope/realTime',
    withDevice((device) => {
      const list = (quantity: Quantity) =>
        measurements(device, tiltSensors(device, quantity), unitOf(quantity))
      return [
        {
          inclination_y: list('横线倾斜度'),
          angle_y: list('横线倾斜角'),
          angle_x: list('顺线倾斜度'),
          inclination_x: list('顺线倾斜角'),
        },
      ]
    }),
  )

  get(
    'holographic/state/breezeVibrate/realTime',
    withDevice((device) => {
      // Vibration is read on the first side only, the same one that the amplitude and frequency
      // histories draw.
      const list = (quantity: Quantity) => measurements(device, onPhases(device, quantity, sides[0]))
      return [
        {
          viberation_amplitude: list('振幅'),
          viberation_frequency: list('振动频率'),
          strain_amplitude: list('动弯应变'),
        },
      ]
    }),
  )

  both(
    'holographic/state/wireTemperature/realTime',
    withDevice((device) =>
      bothSides((side) => (device.online ? measurements(device, thermometers(device, side)) : [])),
    ),
  )
  // The sensors serve only to count the rows, 12 on a three-phase line (two sides, three phases,
  // two spots) and 8 on a DC one; each row holds just the device's state. An unknown device gives
  // an empty page instead of a refusal.
  post<Paged>('equip/signal/findSignalList', (body) => {
    const device = deviceById(body.params?.equip_id)
    const sensors = device ? sides.flatMap((side) => thermometers(device, side)) : []
    return paged(sensors, body, () => ({ signal_status: device?.online ? '1' : '0' }))
  })

  // A type missing from `onConductor` gets two empty lists. For "015" on a three-phase line each
  // side has 4 × 3 = 12 values.
  get(
    'holographic/intervalRods/realTime',
    withDevice((device) =>
      bothSides((side) =>
        (onConductor[device.type] ?? []).flatMap((quantity) =>
          measurements(device, onPhases(device, quantity, side), unitOf(quantity)),
        ),
      ),
    ),
  )

  get(
    'holographic/state/wireWave/realTime',
    withDevice((device) => sides.map((side) => gallopSide(device, side))),
  )
  get(
    'holographic/weather/getWeatherRealtime',
    withDevice((device) => (device.online ? [weatherOf(device)] : [])),
  )
  get('pollutedInsulator/getRealTimeInformation', withDevice(pollutionOf))

  // `unit_no` and `prop_code` are the key by which `getSignalHisData` finds the signal again. Both
  // use the same sensor and last report, so the value here equals the last point of a curve that
  // reaches that report.
  get(
    'holographic/convergence/signalPage',
    withDevice((device) =>
      terminalSignals(device).map((signal) => ({
        equip_id: device.id,
        leafEquipType: signal.kind,
        unit_no: signal.unit,
        prop_code: signal.code,
        part_name: signal.spot,
        encode_name: signal.quantity,
        signal_value: `${latest(device, signal.sensor)}${unitOf(signal.quantity)}`,
        create_time: lastReportText(device),
      })),
    ),
  )
}
