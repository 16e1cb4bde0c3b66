/*
 * Hands the crossing routes to the shared screen check, with the id of a crossing that has cameras
 * for two of them.
 */
import { camerasOf, crossingsOf } from '@sandbox/areas/crossings/state'
import { world } from '@/testing'
import { everyScreen } from '@/testing/every-screen'
import routes from './routes'

everyScreen(routes, () => {
  const { id } = crossingsOf(world).find((crossing) => camerasOf(crossing).length)!
  return { strideDevice: { query: { id } }, updateStride: { record: { id }, filling: { changes: true } } }
})
