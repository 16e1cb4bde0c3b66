/*
 * Checks the tile addresses of `wmsTiles` in two ways: as raw text, where a filter must stay
 * unchanged, and parsed by `URL`, where parameters and box are read as a server would.
 */
import { expect, test } from 'vitest'
import { wmsTiles } from './wms'

test('an address keeps its filter byte for byte and gets the box and size of each tile', () => {
  const filter = 'CQL_FILTER=YEARINFO%3D%272019%C3%84%C3%AA30%C3%84%C3%AA%C3%92%C2%BB%C3%93%C3%B6%27'
  const tile = wmsTiles(
    `http://maps/geoserver/gorv/wms?version=1.1.0&layers=gorv:wind&${filter}&styles=&SRS=EPSG:3857`,
  )
  const address = tile(3, 1, 2)
  expect(address).toContain(`&${filter}&`)

  const asked = new URL(address).searchParams
  expect(Object.fromEntries(asked)).toMatchObject({
    request: 'GetMap',
    SRS: 'EPSG:3857',
    WIDTH: '256',
    HEIGHT: '256',
    transparent: 'TRUE',
  })
  // The last column and the second row of four by four tiles.
  const [west, south, east, north] = asked.get('BBOX')!.split(',').map(Number)
  // At zoom 2 a tile spans 40075017 / 4 = 10018754 metres, so column 3 starts at 3 * 10018754 -
  // 20037508 = 10018754.
  expect([west, south, east, north].map((metres) => Math.round(metres))).toEqual([
    10018754, 0, 20037508, 10018754,
  ])
})

test('parameters travel encoded, so that a filter cannot add others', () => {
  const filter = "(VOLTAGE='交流500kV' OR VOLTAGE='a&LAYERS=b') AND (UNIT='省公司')"
  const asked = new URL(wmsTiles('http://maps/wms?', { LAYERS: 'gorv:lines', CQL_FILTER: filter })(0, 0, 0))
    .searchParams
  expect(asked.get('CQL_FILTER')).toBe(filter)
  expect(asked.getAll('LAYERS')).toEqual(['gorv:lines'])
})
