import { province } from '../../province'
import { colors } from '../grid/state'
import { voltageOf, type Crossing } from './state'

/** The voltages that occur, highest first, each with its colour and its crossings */
export const byVoltage = (crossings: Crossing[]) =>
  province.voltages
    .map((voltage, index) => ({
      ...voltage,
      color: colors[index],
      own: crossings.filter((one) => voltageOf(one) === voltage),
    }))
    .filter(({ own }) => own.length)

export const byCity = (crossings: Crossing[]) =>
  province.cities.map((city) => ({
    ...city,
    own: crossings.filter(({ saved }) => saved.ywdw_id === city.pmsId),
  }))

/** A series for each voltage, with its count in each of the groups */
export const voltageSeries = (
  crossings: Crossing[],
  groups: (crossings: Crossing[]) => { own: Crossing[] }[],
) =>
  byVoltage(crossings).map(({ name, color, own }) => ({
    name,
    color,
    list: groups(own).map((group) => group.own.length),
  }))
