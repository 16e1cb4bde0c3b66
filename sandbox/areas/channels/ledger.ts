/** The dense channels: where three or more trunk lines of one company run side by side. */
import { province } from '../../province'
import { kilovolts, running } from '../grid/ledger'

export const channels = province.cities
  .map((city) => ({
    id: `MJ${city.id}`,
    name: `${city.name.replace('公司', '')}通道`,
    city,
    lines: running.filter((line) => line.city === city && kilovolts(line) >= 330).slice(0, 5),
  }))
  .filter(({ lines }) => lines.length >= 3)
