/*
 * Compares the filters with their exact text, spaces and order of terms included, and builds fresh
 * switches for each test of `lineFilter`, so that none sees another's changes.
 */
import { expect, test } from 'vitest'
import { companyView, filterAt, lineFilter, voltageSwitches } from './line-filter'

const on = (...keys: string[]) => voltageSwitches().map((one) => ({ ...one, on: keys.includes(one.key) }))

test.each([
  ['nothing on', on(), { companyName: '云汉公司' }, ' VOLTAGE=-1 '],
  [
    'the province sees every unit',
    on('ac220', 'dc1100', 'ac500'),
    { companyName: '省公司' },
    "( VOLTAGE='直流1100kV' OR VOLTAGE='交流500kV' OR VOLTAGE='交流220kV')",
  ],
  [
    'a company sees its own lines',
    on('ac220'),
    { companyName: '云汉公司' },
    "( VOLTAGE='交流220kV') AND (UNIT='云汉公司')",
  ],
  [
    'so does the administrator of one, for all',
    on('ac35'),
    { companyName: '云汉公司', admin: true },
    "( VOLTAGE='交流35kV')",
  ],
  [
    'a name cannot end the text it stands in',
    on('ac35'),
    { companyName: "a' OR '1'='1" },
    "( VOLTAGE='交流35kV') AND (UNIT='a'' OR ''1''=''1')",
  ],
])('%s', (_, switches, user, filter) => expect(lineFilter(switches, user)).toBe(filter))

// dc800 drops out because it is one of the three that count only while shown; dc500 is hidden too
// but stays, so one term is left.
test('the three highest voltages count only while they are offered', () => {
  const switches = on('dc800', 'dc500')
  switches.find(({ key }) => key === 'dc800')!.shown = false
  switches.find(({ key }) => key === 'dc500')!.shown = false
  expect(lineFilter(switches, { companyName: '省公司' })).toBe("( VOLTAGE='直流500kV')")
})

// The view follows the company that is passed in: '省公司' gets no UNIT term, though the user belongs
// to 某厂.
test('a company without a place of its own starts as the province does', () => {
  expect(companyView('省公司', { companyName: '某厂' }).filter).toBe(
    "(VOLTAGE = '直流1100kV' OR VOLTAGE = '交流1000kV' OR VOLTAGE = '直流800kV')",
  )
  expect(companyView('云汉公司', { companyName: '云汉公司' }).filter).toBe(
    "(VOLTAGE = '交流330kV') AND (UNIT='云汉公司')",
  )
})

// The default reach of 0.01 degrees turns 111 into 110.99 and 111.01, and 31 into 30.99 and 31.01.
test('a tap asks for the lines around it, in the filter that is shown', () => {
  expect(filterAt(' VOLTAGE=-1 ', [111, 31])).toBe(
    ' VOLTAGE=-1 AND INTERSECTS(GEO, Polygon((110.99 31.01, 111.01 31.01, 111.01 30.99, 110.99 30.99, 110.99 31.01)))',
  )
})
