/** The signal history service: a device's sensors over some days, up to its last report. */
import { endpoints, timeText, type Fields, type Services } from '../../kit'
import type { Device } from '../../province'
import { withDevice } from './latest'
import { hour, lastReport } from './state'
import {
  airAt,
  isQuantity,
  onPhases,
  phasesOf,
  sensor,
  sides,
  terminalSignals,
  thermometers,
  tiltSensors,
  type Sensor,
} from './measures'

/** Days come with and without leading zeros. */
function midnightOf(day = '') {
  // Number strips leading zeros, so "2024-03-05" and "2024-3-5" give the same local midnight. A
  // missing day, or one with a clock time after it, turns into NaN.
  const [year, month, date] = day.split('-').map(Number)
  return new Date(year, month - 1, date).getTime()
}

/** Every half hour of one day, fewer of many */
function seriesOf(device: Device, fields: Fields, sensors: Sensor[]) {
  const start = midnightOf(fields.startDay ?? fields.startTime)
  // The end is exclusive: the midnight after the last day, so a request for a single day spans 24
  // hours. A NaN at either end fails both comparisons below and leaves the curve without moments.
  const end = midnightOf(fields.endDay ?? fields.endTime) + 24 * hour
  // Widens the step so that long ranges stay drawable. Up to 5 days the second term is 0 and the
  // half hour wins, at most 240 points; 7 days give ceil(0.7 - 0.5) = 1 hour, and 30 days give
  // ceil(3 - 0.5) = 3 hours, again 240 points.
  const step = Math.max(hour / 2, Math.ceil((end - start) / (240 * hour) - 0.5) * hour)
  const last = lastReport(device)
  const moments: number[] = []
  // Stops short of the last report, which is added separately, so that a report falling exactly on
  // a step does not appear twice. That added point makes the curve end on the value the device's
  // page shows. A range entirely after the last report stays empty.
  for (let at = start; at < Math.min(end, last); at += step) moments.push(at)
  if (last >= start && last < end) moments.push(last)
  return {
    names: sensors.map(({ name }) => name),
    times: moments.map((at) => timeText(0, at).slice(5, 16)),
    values: sensors.map((one) => moments.map(one.at)),
  }
}

export function history(services: Services) {
  const { get } = endpoints(services, '/kavoHistory/tbBasSignalHis')

  // The sensors are chosen anew for each request, since they depend on the device's line and on
  // the fields.
  const seriesEndpoint = (path: string, sensorsOf: (device: Device, fields: Fields) => Sensor[]) =>
    get(
      path,
      withDevice((device, fields) => {
        const { names, times, values } = seriesOf(device, fields, sensorsOf(device, fields))
        // Tension starts at 16,000 N while ice is a few millimetres, so ice gets the second axis;
        // on a shared one its curve would lie flat.
        const series = names.map((name, at) => ({
          name,
          data: values[at],
          yAxisIndex: name === '覆冰厚度' ? 1 : 0,
        }))
        return [{ legend_data: names, xAxis_data: times, yAxis_data: series }]
      }),
    )
  // `surveyLocation` counts from 1, so "1" is sides[0]. A `type` that is no known quantity gives
  // no curves, though the times are still sent.
  const ofSide = (device: Device, { type, surveyLocation }: Fields) =>
    isQuantity(type) ? onPhases(device, type, sides[Number(surveyLocation) - 1]) : []

  seriesEndpoint('getInclinationY', (device) => tiltSensors(device, '横线倾斜度'))
  seriesEndpoint('getInclinationX', (device) => tiltSensors(device, '顺线倾斜度'))
  seriesEndpoint('getAmplitudeHis', (device) => onPhases(device, '振幅', sides[0]))
  seriesEndpoint('getFrequencyHis', (device) => onPhases(device, '振动频率', sides[0]))
  seriesEndpoint('getIntervalRodsHis', ofSide)
  seriesEndpoint('getMonitoringBallHis', ofSide)
  seriesEndpoint('getIceHis', (device) => [...onPhases(device, '拉力', ''), sensor(device, '覆冰厚度')])
  // `direction` carries the name of a quantity here. Both sides are drawn, which makes six curves
  // on a three-phase line and four on a DC one.
  seriesEndpoint('getUGallopAmplitudeAndFrequencyHis', (device, { direction }) =>
    isQuantity(direction) ? sides.flatMap((side) => onPhases(device, direction, side)) : [],
  )
  // These read the air directly instead of going through `sensor`, which would subtract a share of
  // the sensor's own offset from the humidity and so part from the weather page.
  seriesEndpoint('getWeatherHis', (device) => [
    { name: '温度', at: (moment) => airAt(device, moment).temperature },
    { name: '湿度', at: (moment) => airAt(device, moment).humidity },
    { name: '最大风速', at: (moment) => airAt(device, moment).gust },
    { name: '降雨量', at: (moment) => airAt(device, moment).rain },
    // A channel without a sensor has no name.
    { name: '', at: () => 0 },
  ])

  get(
    'getwiretemphiscurve',
    withDevice((device, fields) => {
      // A slice instead of an index, so that a phase the line lacks, or no phase at all, gives an
      // empty list: "2" takes slice(1, 2), the B phase, while "3" on a DC line takes nothing.
      const phase = phasesOf(device).slice(Number(fields.phase) - 1, Number(fields.phase))
      const sensors = thermometers(device, sides[Number(fields.survey_location) - 1], phase)
      const { names, times, values } = seriesOf(device, fields, sensors)
      return { legend_data: names, xAxis: sensors.length ? times : [], yAxis: values }
    }),
  )
  get(
    'getSignalHisData',
    withDevice((device, fields) => {
      // The pair must match what `signalPage` in latest.ts sends out. The code alone is not
      // enough, as the phases share `line_temperature` and differ only in their unit number.
      const sensors = terminalSignals(device)
        .filter(({ unit, code }) => unit === fields.unit_no && code === fields.prop_code)
        .map((signal) => signal.sensor)
      const { times, values } = seriesOf(device, fields, sensors)
      return { xAxis_data: times, yAxis_data: { data: values[0] ?? [] } }
    }),
  )
  get(
    'getPollutedHis',
    withDevice((device, fields) => {
      // Any code other than "esdd" counts as the other deposit, so there is exactly one sensor and
      // values[0] exists.
      const { times, values } = seriesOf(device, fields, [
        sensor(device, fields.prop_code === 'esdd' ? '盐密' : '灰密'),
      ])
      return { xAxis_data: times, yAxis_data: values[0] }
    }),
  )
}
