import { province } from '../../province'
import { voltageOf, type Crossing } from './state'

const colors = [
  '#5b74c9',
  '#3f8cf0',
  '#d9824a',
  '#8b7bdc',
  '#e5716b',
  '#f0a63c',
  '#c98ad0',
  '#2fb5b0',
  '#b7a24a',
  '#86b84f',
]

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
