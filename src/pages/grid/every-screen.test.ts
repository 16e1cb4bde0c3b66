/*
 * Runs the shared screen check over the grid's routes, and supplies the record or query with which
 * two of them are opened.
 */
import { world } from '@/testing'
import { everyScreen } from '@/testing/every-screen'
import routes from './routes'

everyScreen(routes, () => {
  const { id, fullName, operator, length, towers } = world.province.lines[0]
  return {
    LineDetail: {
      as: 'admin',
      record: { OBJ_ID: id, XLMC: fullName, UNIT: operator, XLZCD: length, GTSL: towers.length },
    },
    riskdeatils: { query: { beginTime: '2018-01-01', endTime: '2060-01-01' } },
  }
})
