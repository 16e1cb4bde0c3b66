/*
 * Hands `everyScreen` the monitoring routes together with the arguments that some of their screens
 * have to be opened with, keyed by route name. Queries and records are built from sandbox devices
 * chosen by type code, so they name devices that the sandbox knows.
 */
import { bookOf, ledgerRow, listRow } from '@sandbox/areas/monitoring/state'
import { everyScreen } from '@/testing/every-screen'
import routes from './routes'
import { queryOf } from './testing'
import { deviceOf } from '@/testing'

// The insulator screen also gets `dydj` and `esdd`, because it takes its values from the query and
// does not request them.
everyScreen(routes, () => ({
  towerTileDea: { query: queryOf('005') },
  wireTempDetail: { query: queryOf('001') },
  spacerDeatil: { query: queryOf('015') },
  ballDeatile: { query: queryOf('013') },
  linedanceDetail: { query: queryOf('004') },
  insulatorDetail: {
    query: { ...queryOf('008'), dydj: bookOf(deviceOf('008')).tower[0].dydj, esdd: '0.05' },
  },
  weatherList: { record: listRow(deviceOf('009')) },
  terminalDeatil: { record: ledgerRow(deviceOf('014')) },
  ice: { record: { ...queryOf('002'), lineName: deviceOf('002').name } },
  iceAll: { record: listRow(deviceOf('002')) },
  monitorDetails: { query: { deviceName: '导线覆冰', equipType: '002' } },
}))
