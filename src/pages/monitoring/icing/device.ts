/** What the screen of a conductor icing monitor shows: its record, its weather and its curve. */
import { day, dayAfter, dayRange, type Days } from '@/app/services/dates'
import { plot } from '@/components/charts/plot'
import type { RowOf } from '@/components/records/rows'
import { betweenDays, history, type Curve } from '../curves'
import type { Entry } from '@/components/devices/ledger'

/**
 * The units begin with a space because they are joined to the figure as they stand: 15 becomes "15
 * mm".
 */
export const iceHeadRows: RowOf<Entry>[] = [
  ['最新时间', 'lastUploadTime'],
  ['生产厂家', 'manufactoryName'],
  ['设计冰厚', 'SJFBHD', ' mm'],
  ['设计风速', 'SJZDFS', ' m/s'],
]

export const iceWeatherRows: RowOf<Entry>[] = [
  ['最新时间', 'weatherTime'],
  ['温度', 'air_temperature', '℃'],
  ['气压', 'air_pressure', 'hPa'],
  ['风向', 'average_winddirection'],
  ['平均风速', 'max_windspeed', 'm/s'],
  ['极大风速', 'max_windspeed', 'm/s'],
  ['湿度', 'humidity', '%'],
  ['降雨强度', 'precipitation_intensity', 'mm/min'],
  ['降雨量', 'rainFall', 'mm'],
]

export const tensionCurve = (equip_id: string): Curve => ({
  title: '拉力监测',
  // A getter, so that the days are worked out when the range is read and not once when the curve
  // is created.
  get range() {
    const preset: Days = [dayAfter(-7), day()]
    return { label: '拉力', format: dayRange, preset }
  },
  // `onSecondAxis` goes by a series' position in `listed`. Filtering or sorting the series before
  // this step would put forces on the millimetre axis, or ice on the one for newtons.
  async draw({ days }) {
    const { times, listed, onSecondAxis } = await history('getIceHis', { ...betweenDays(days), equip_id })
    return plot(
      times,
      listed.map((series, position) => ({ ...series, second: onSecondAxis(position) })),
      { axis: { name: '拉力（N）' }, second: { name: '覆冰（mm）' } },
    )
  },
})
