/*
 * Compares the totals in the portraits of twelve lines with the counts of the patrol and detection
 * lists for the same periods. The portraits are all requested before any list, so neither side can
 * depend on the other having been read first.
 */
import { expect, test } from 'vitest'
import { period } from '@/app/services/dates'
import { signIn, world } from '@/testing'
import { detectionPage, recordPage } from '../../oversight/api'
import { lineFigures } from './api'

test('a portrait counts the patrols and detections that their lists hold, whichever is asked first', async () => {
  signIn('admin')
  const lines = world.province.lines.slice(0, 12)
  const portraits = await Promise.all(lines.map(({ id }) => lineFigures(id)))
  const [startTime, endTime] = period('month')
  const [beginDate, endDate] = period('year')
  for (const [at, { id, fullName }] of lines.entries()) {
    const [patrols, , detections] = portraits[at]!
    const patrolled = await recordPage(1, 11, { lineId: id, startTime, endTime })
    // Detections are looked up by the line's full name and over the year, patrols by its id and
    // over the month.
    const detected = await detectionPage(1, { lineName: fullName, beginDate, endDate })
    expect([patrols?.inspectionMon, detections?.recordYear]).toEqual([patrolled.count, detected.count])
  }
})
