/** The dense channels: where three or more trunk lines of one company run side by side. */
import { province } from '../../province'
import { kilovolts, running } from '../grid/state'

export const channels = province.cities
  .map((city) => {
    const lines = running.filter((line) => line.city === city && kilovolts(line) >= 330).slice(0, 5)
    const kind = lines.some((line) => kilovolts(line) >= 1000) ? '特高压密集通道' : '通道'
    return { id: `MJ${city.id}`, name: city.place + kind, city, lines }
  })
  .filter(({ lines }) => lines.length >= 3)
