/*
 * Runs three fixes, each about 89 m north of the last, through `remember` and compares their
 * addresses.
 */
import { expect, test } from 'vitest'
import { remember } from './positioning'

test('a fix without an address has that of a place beside it, which doesn’t travel along', () => {
  const addresses = [0, 0.0008, 0.0016].map(
    (north) => remember({ address: north ? '' : '柳泉路 86 号', lat: 36 + north, lng: 117 }).address,
  )
  expect(addresses).toEqual(['柳泉路 86 号', '柳泉路 86 号', ''])
})
