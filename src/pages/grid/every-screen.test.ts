import { world } from '@/testing'
import { everyScreen } from '@/testing/every-screen'
import routes from './routes'

everyScreen(routes, () => {
  const { id, fullName, operator, length, towers } = world.province.lines[0]
  const record = { OBJ_ID: id, XLMC: fullName, UNIT: operator, XLZCD: length, GTSL: towers.length }
  return { LineDetail: { as: 'admin', record } }
})
