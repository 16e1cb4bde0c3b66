/*
 * Hands this folder's routes to the shared screen test, with an admin and a fresh record for
 * ydxjPerson.
 */
import { dateTime } from '@/app/services/dates'
import { world } from '@/testing'
import { everyScreen } from '@/testing/every-screen'
import routes from './routes'

everyScreen(routes, () => ({
  ydxjPerson: {
    as: 'admin',
    record: { user_id: world.province.person('sunyan')!.id, locate_time: dateTime() },
  },
}))
