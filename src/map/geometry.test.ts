/*
 * Checks parsing, measuring and the search for polygons against values worked out beforehand; no
 * map is involved.
 */
import { expect, test } from 'vitest'
import { distance, lngLat, polygons, ringArea } from './geometry'

test('a record without a usable position has none, and never lies at 0, 0', () => {
  expect(lngLat('112.5', 31)).toEqual([112.5, 31])
  for (const [lng, lat] of [
    ['', ''],
    [null, 31],
    [112, undefined],
    ['unknown', 31],
  ])
    expect(lngLat(lng, lat)).toBeNull()
})

test('distances and areas are those of the earth', () => {
  expect(distance([117, 36], [117, 36])).toBe(0)
  // One degree along a meridian is 6378137 × π / 180, about 111,319.5 m.
  expect(distance([117, 36], [117, 37])).toBeCloseTo(111_319.5, 0)
  // At 36° north a degree of longitude shrinks by cos 36°, about 0.809. A precision of -1
  // tolerates 5 m.
  expect(distance([117, 36], [118, 36])).toBeCloseTo(90_058, -1)
  expect(distance([117, 36], [] as never)).toBeNaN()
  // One degree by one degree at the equator
  const square = [0, 0, 1, 0, 1, 1, 0, 1, 0, 0].flatMap((x, i, all) => (i % 2 ? [] : [[x, all[i + 1]]]))
  expect(ringArea(square as [number, number][]) / 1e6).toBeCloseTo(12_391, -1)
})

test('polygons are found in every kind of GeoJSON, and what is no polygon is passed over', () => {
  const rings = [[[0, 0], [1, 0], [1, 1], [0, 0]]] // prettier-ignore
  const collection = {
    type: 'FeatureCollection',
    features: [
      { type: 'Feature', geometry: { type: 'Polygon', coordinates: rings } },
      { type: 'Feature', geometry: { type: 'MultiPolygon', coordinates: [rings, rings] } },
      { type: 'Feature', geometry: { type: 'Point', coordinates: [0, 0] } },
      { type: 'Feature', geometry: null },
    ],
  }
  // One comes from the polygon and two from the multi-polygon; the point has nothing to descend
  // into, and the null geometry is filtered out.
  expect(polygons(collection)).toEqual([rings, rings, rings])
})
