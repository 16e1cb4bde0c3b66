/** What all maps of the grid draw alike: the map server's lines, the towers, the patrollers. */
import { GLOBAL } from '@/api/global_variable'
import { pin, type Icon, type WebMap } from '@/map'
import IconTower from 'virtual:icons/mdi/transmission-tower?raw'
import IconPerson from 'virtual:icons/ph/user-fill?raw'

/** Adds the map server's tiles of the lines that match a CQL filter. */
export const addLineTiles = (map: WebMap, filter: string, style = 'gorv:lineLayer_style') =>
  map.addWms(`${GLOBAL.geoServerURL}/gorv/wms?`, {
    VERSION: '1.1.1',
    LAYERS: 'gorv:view_pms_dxd',
    STYLES: style,
    exceptions: 'application/vnd.ogc.se_inimage',
    CQL_FILTER: filter,
  })

const hiddenLevels = ['25', '32']
const switchedVoltages = ['直流1100kV', '交流1000kV', '直流800kV', '直流500kV', '交流500kV', '交流220kV']

/** Whether a tower is drawn: never at the two low levels, at the six high voltages only where that voltage is `on` */
export const showsTower = (tower: { DYDJ: string | number; VOLTAGE: string }, on: readonly string[]) =>
  !hiddenLevels.includes(String(tower.DYDJ)) &&
  (on.includes(tower.VOLTAGE) || !switchedVoltages.includes(tower.VOLTAGE))

export const towerPin = (size: Icon['size']): Icon => ({
  ...pin('#55657a', IconTower, size),
  offset: [-13, -30],
})

/** By `ydxj_type`: 3 professional, 4 territorial, 5 volunteer */
export const patrollerPins = (size: Icon['size']): Record<string, Icon> => ({
  3: pin('#1560cf', IconPerson, size),
  4: pin('#0b7173', IconPerson, size),
  5: pin('#a14c00', IconPerson, size),
})
