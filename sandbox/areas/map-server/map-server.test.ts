/*
 * Exercises the map server through its routes, from query string to JSON or SVG, without opening a
 * port. Expected results are computed from the same province data that the server reads, so the
 * tests follow that data rather than fixed counts. The filter cases check features and picture
 * together, because both must select the same lines. The remaining tests cover the sets by
 * voltage, the two kinds of coordinates, the zoning editions and the tiles of the base map.
 */
import { Hono } from 'hono'
import { describe, expect, test } from 'vitest'
import mapServer from '.'
import { province } from '../../province'

const services = new Hono()
mapServer(services)

const wms = (query: Record<string, string>) =>
  services.request(`/geoserver/gorv/wms?${new URLSearchParams(query)}`)

/**
 * The mixed case of typeName here, beside the capitals that the picture requests use, also checks
 * that parameter names are read without regard to case.
 */
async function features(typeName: string, filter = '') {
  const response = await wms({
    service: 'WFS',
    request: 'GetFeature',
    typeName: `gorv:${typeName}`,
    cql_filter: filter,
  })
  const { features } = (await response.json()) as { features: { properties: Record<string, string> }[] }
  return features.map(({ properties }) => properties)
}

const whole = { SRS: 'EPSG:4490', BBOX: '108,29,113.5,33.5', WIDTH: '256', HEIGHT: '256' }
/**
 * The given query is spread last, so a test can replace the box or its SRS and keep the rest of
 * the defaults.
 */
const drawn = async (query: Record<string, string>) => {
  const response = await wms({ REQUEST: 'GetMap', ...whole, ...query })
  expect(response.headers.get('Content-Type')).toContain('image/svg+xml')
  return response.text()
}

/** The square around a tap, as the map asks for it. */
const around = (x: number, y: number, r = 0.01) =>
  `AND INTERSECTS(GEO, Polygon((${x - r} ${y + r}, ${x + r} ${y + r}, ${x + r} ${y - r}, ${x - r} ${y - r}, ${x - r} ${y + r})))`

describe('filters', () => {
  // Filtering keeps the storage order, whatever the order of the wanted names; the comparison of
  // ids below depends on that.
  const texts = (...wanted: string[]) => province.lines.filter((line) => wanted.includes(line.voltage.text))
  const run = (by: string, ...wanted: string[]) => texts(...wanted).filter((line) => line.operator === by)

  // AND binds tighter than OR: in the fourth case "nobody" rules out only 直流35kV, and 交流35kV
  // stays. The last two cases are malformed and must select nothing rather than everything.
  test.each([
    ["(VOLTAGE = '直流1100kV' OR VOLTAGE = '交流1000kV')", texts('直流1100kV', '交流1000kV')],
    ["(VOLTAGE = '交流500kV'OR VOLTAGE = '交流330kV') AND (UNIT='省检')", run('省检', '交流500kV')],
    [
      "( VOLTAGE='交流220kV' OR VOLTAGE='交流35kV') AND (UNIT='云汉公司')",
      run('云汉公司', '交流220kV', '交流35kV'),
    ],
    ["VOLTAGE='交流35kV' OR VOLTAGE='直流35kV' AND UNIT='nobody'", texts('交流35kV')],
    [' VOLTAGE=-1 ', []],
    ["VOLTAGE='交流220kV' ORDER", []],
    ["VOLTAGE=('交流220kV'", []],
  ])('%s keeps what it says', async (filter, lines) => {
    const kept = await features('view_pms_dxd_wx', filter)
    expect(kept.map((line) => line.OBJ_ID)).toEqual(lines.map((line) => line.id))
    const picture = await drawn({ LAYERS: 'gorv:view_pms_dxd', CQL_FILTER: filter })
    // All lines of a voltage share one path element, so the number of paths equals the number of
    // different voltages. With no match there is no path at all, hence the 0.
    expect(picture.match(/<path/g)?.length ?? 0).toBe(new Set(lines.map((line) => line.voltage)).size)
  })

  test('a tap finds the lines under it among those that the map shows', async () => {
    const line = texts('交流220kV')[5]
    const [before, after] = line.towers.slice(4)
    // The middle of the stretch between the fifth and sixth towers, moved by 0.0005 degrees. The
    // square reaches 0.01 degrees each way, so the line still crosses it.
    const tap = around((before.lng + after.lng) / 2 + 0.0005, (before.lat + after.lat) / 2)
    const found = await features('view_pms_dxd_wx', `( VOLTAGE='交流220kV')${tap}`)
    expect(found.map(({ XLMC }) => XLMC)).toContain(line.name)
    expect(await features('view_pms_dxd_wx', `( VOLTAGE='直流35kV')${tap}`)).toEqual([])
    // Without a condition before it, the text starts with AND and must find nothing, although the
    // square itself lies on a line.
    expect(await features('view_pms_dxd_wx', tap)).toEqual([])
  })
})

test('each voltage has its own set of features, except 330 kV, which is only drawn and picked', async () => {
  const sets = ['220ac', '500ac', '500dc', '800dc', '1100dc', '1000ac', '110ac', '35ac', '35dc']
  const read = await Promise.all(sets.map((set) => features(`view_pms_dxd_${set}`)))
  // A size of exactly 1 fails for a set that mixes voltages and also for an empty one.
  expect(read.every((lines) => new Set(lines.map((line) => line.VOLTAGE)).size === 1)).toBe(true)
  expect(read.flat().length).toBe(province.lines.filter(({ voltage }) => voltage.name !== '330kV').length)
})

test('a box in metres shows the same ground as one in degrees', async () => {
  const box = (query: object) => drawn({ LAYERS: 'gorv:view_pms_dxd', ...query })
  const degrees = await box({ BBOX: '110.5,31.2,110.6,31.3' })
  const metres = await box({ SRS: 'EPSG:3857', BBOX: '12300803.7,3658765.2,12311935.7,3671793.1' })
  // Steps in path data may follow each other without a space, so "4-3" has to be read as 4 and -3.
  const numbers = (picture: string) => picture.match(/-?\d+/g)!.map(Number)
  const [a, b] = [numbers(degrees), numbers(metres)]
  // The numbers are compared by position, which only makes sense when both pictures have equally
  // many.
  expect(a.length).toBe(b.length)
  // Four units are one pixel, the room left for rounding.
  expect(Math.max(...a.map((value, index) => Math.abs(value - b[index])))).toBeLessThanOrEqual(4)
})

test('the zoning maps tell their editions apart by the bytes that the screens send', async () => {
  const edition = async (years: string) => {
    // The escapes are written straight into the query; passing them through wms would escape their
    // percent signs again.
    const response = await services.request(
      '/geoserver/gorv/wms?service=WMS&request=GetMap&layers=gorv:wind' +
        `&CQL_FILTER=YEARINFO%3D%272019%C3%84%C3%AA${years}%C3%84%C3%AA%C3%92%C2%BB%C3%93%C3%B6%27` +
        '&bbox=108,29,113.5,33.5&width=696&height=768&srs=EPSG:4490&format=application/openlayers',
    )
    return response.text()
  }
  const [thirty, fifty, none] = await Promise.all(['30', '50', '31'].map(edition))
  expect(thirty).toContain('#ccffcc')
  expect(fifty).toContain('#ccffcc')
  // Both editions use the same field and colours, and only their rise differs (0.64 and 0.7), so
  // the class limits are what sets the pictures apart.
  expect(fifty).not.toBe(thirty)
  expect(none).not.toContain('<path')
})

describe('the base map', () => {
  const tile = (path: string) => services.request(`/geoserver/base/${path}`)

  test('is small enough for a phone at every zoom, in town and in the hills', async () => {
    for (let zoom = 6; zoom <= 18; zoom++)
      for (const [lng, lat] of [
        [110.55, 31.25],
        [109.4, 31.6],
        [112.2, 30.3],
      ]) {
        // The usual numbering of web map tiles: at zoom 9, longitude 110.55 gives 290.55 / 360 *
        // 512 = 413.2, so column 413; latitude 31.25 gives row 209.
        const column = Math.floor(((lng + 180) / 360) * 2 ** zoom)
        const row = Math.floor((0.5 - Math.asinh(Math.tan((lat * Math.PI) / 180)) / 2 / Math.PI) * 2 ** zoom)
        const response = await tile(`macaron/${zoom}/${column}/${row}.svg`)
        const picture = await response.text()
        // The parser does not throw on malformed XML but returns a document with a parsererror
        // element.
        expect(
          new DOMParser().parseFromString(picture, 'image/svg+xml').querySelector('parsererror'),
        ).toBeNull()
        expect(picture.length, `zoom ${zoom} at ${lng}, ${lat}`).toBeLessThan(16_000)
      }
  })

  // "toString" is inherited by every plain object, so a simple lookup would take it for a theme.
  // At zoom 9 the columns end at 511, which makes 512 the first one outside, and "x" parses to
  // NaN, which fails every comparison.
  test.each(['unknown/9/413/209.svg', 'toString/9/413/209.svg', 'light/9/512/209.svg', 'light/x/1/1.svg'])(
    'has no tile %s',
    async (path) => expect((await tile(path)).status).toBe(404),
  )
})
