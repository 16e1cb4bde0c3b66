/**
 * Which lines the map shows: the voltage switches, those that a company is offered, and the map server's CQL filter.
 */
import type { UserInfo } from '@/app/services/user'

export interface VoltageSwitch {
  key: string
  label: string
  /** AC/DC text, as the map server knows it */
  voltage: string
  on: boolean
  /** Offered in the layer chooser; the first three count only while they are */
  shown: boolean
}

export const voltageSwitches = (): VoltageSwitch[] =>
  (
    [
      ['dc1100', '±1100kV', '直流1100kV', true],
      ['ac1000', '1000kV', '交流1000kV', true],
      ['dc800', '±800kV', '直流800kV', true],
      ['dc500', '±500kV', '直流500kV', true],
      ['dc660', '±660kV', '直流660kV', false],
      ['ac220', '220kV', '交流220kV', false],
      ['ac110', '110kV', '交流110kV', false],
      ['ac35', '35kV', '交流35kV', false],
      ['ac750', '750kV', '交流750kV', false],
      ['ac330', '330kV', '交流330kV', false],
      ['ac500', '', '交流500kV', false],
    ] as const
  ).map(([key, label, voltage, on]) => ({ key, label, voltage, on, shown: Boolean(label) }))

/** Turned on with the line data, whatever the filter says */
export const withLineData = ['dc1100', 'ac1000', 'dc800', 'ac500', 'dc500', 'ac220', 'ac110', 'ac35']

const termOrder = [
  'dc1100',
  'ac1000',
  'dc800',
  'dc660',
  'dc500',
  'ac750',
  'ac500',
  'ac330',
  'ac220',
  'ac110',
  'ac35',
]
const onlyWhileShown = new Set(['dc1100', 'ac1000', 'dc800'])

const seesAllUnits = (user: UserInfo | null) =>
  user?.companyName === '省公司' || user?.companyName === '电科院' || Boolean(user?.admin)

/** The filter for the current state of the switches */
export function lineFilter(switches: VoltageSwitch[], user: UserInfo | null) {
  const terms = termOrder
    .map((key) => switches.find((one) => one.key === key)!)
    .filter(({ key, on, shown }) => on && (shown || !onlyWhileShown.has(key)))
    .map(({ voltage }) => ` VOLTAGE='${voltage}'`)
  if (!terms.length) return ' VOLTAGE=-1 '
  const voltages = `(${terms.join(' OR')})`
  return seesAllUnits(user) ? voltages : `${voltages} AND (UNIT='${escapeQuotes(user?.companyName)}')`
}

/** A company's initial view: which switches it is offered, and its initial filter */
export function companyView(company: string, user: UserInfo | null) {
  const unit = `(UNIT='${escapeQuotes(company)}')`
  const highest = "VOLTAGE = '直流1100kV' OR VOLTAGE = '交流1000kV' OR VOLTAGE = '直流800kV'"
  if (company === '省公司' || company === '电科院' || user?.admin) {
    return {
      show: ['dc1100', 'ac1000', 'dc800', 'dc660', 'dc500', 'ac750', 'ac330', 'ac110'],
      hide: [],
      filter: `(${highest})`,
    }
  }
  if (company === '送变电') {
    return {
      show: ['dc1100', 'ac1000', 'dc800', 'dc500', 'dc660', 'ac750'],
      hide: ['ac220', 'ac110', 'ac330', 'ac35'],
      filter: `(${highest}) AND ${unit}`,
    }
  }
  if (company === '省检') {
    return {
      show: [],
      hide: ['dc1100', 'ac1000', 'dc800', 'dc500', 'ac220', 'ac110', 'ac35'],
      filter: `(VOLTAGE = '交流500kV'OR VOLTAGE = '交流330kV') AND ${unit}`,
    }
  }
  return {
    show: ['ac220', 'ac110', 'ac35'],
    hide: ['dc1100', 'ac1000', 'dc800', 'dc500'],
    filter: `(VOLTAGE = '交流330kV') AND ${unit}`,
  }
}

/** The filter for the lines around a place, as far as `d` degrees */
export function filterAt(filter: string, [x, y]: [number, number], d = 0.01) {
  const corners = [
    [x - d, y + d],
    [x + d, y + d],
    [x + d, y - d],
    [x - d, y - d],
    [x - d, y + d],
  ]
  return `${filter}AND INTERSECTS(GEO, Polygon((${corners.map((corner) => corner.join(' ')).join(', ')})))`
}

const escapeQuotes = (text = '') => text.replaceAll("'", "''")
