/*
 * Runs the shared check of every screen over this area's routes, giving some of them the query
 * they are opened with.
 */
import { isSite, worksOf } from '@sandbox/areas/work/state'
import { world } from '@/testing'
import { everyScreen } from '@/testing/every-screen'
import routes from './routes'

// Built inside a function, so `world` is searched for a site when the queries are wanted and not
// on import.
everyScreen(routes, () => ({
  ticketdeatils: { query: { dataLimit: 'week', typeLimit: '1' } },
  uppower: { query: { daytype: '1' } },
  downpower: { query: { daytype: '0' } },
  jobDetails: { query: { id: worksOf(world).find(isSite)!.id } },
  placeAll: { query: { freedom: '开工' } },
  placedeatils: { query: { dataLimit: 'day' } },
  powerHouseList: { query: { wlxl: '金具' } },
}))
