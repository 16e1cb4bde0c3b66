/*
 * Registers every monitoring screen under its path, with the component to load and a `life` that
 * governs how long the screen is kept. The lists that the platform pages all live for a visit,
 * while those put together tower by tower, which cost several requests per device, have
 * longer-named lives of their own. The list paths match the keys of `pagedKinds` and
 * `walkedKinds`, and the cards open the device pages by these names, odd spellings included, so a
 * path can't be renamed here alone.
 */
import { sheet } from '@/app/services/lives'

/**
 * One component serves all the lists. The import sits in a function, so its code is loaded on
 * demand.
 */
const list = { page: () => import('./lists/DeviceList.vue'), tellsMap: true }
/**
 * `as const` keeps `life` as the literal "visit"; without it the type would widen to string, as
 * this object is passed on whole.
 */
const device = { page: () => import('./device/DevicePage.vue'), life: 'visit' } as const

/** Online monitoring: the devices on the towers, kind by kind and all together */
export default [
  sheet('/towerTiltList', { ...list, life: 'visit' }),
  sheet('/wireTempNew', { ...list, life: 'visit' }),
  sheet('/weatherMicroNew', { ...list, life: 'visit' }),
  sheet('/terminalCollect', { ...list, life: 'visit' }),
  sheet('/smartSpacer', { ...list, life: 'visit' }),
  sheet('/stateBall', { ...list, life: 'visit' }),
  sheet('/linedanceNew', { ...list, life: 'visit' }),
  sheet('/wireTemp', { ...list, life: 'until-map' }),
  sheet('/weatherMicro', { ...list, life: 'until-map' }),
  sheet('/linedance', { ...list, life: 'from-first-return' }),
  sheet('/insulator', { ...list, life: 'from-first-return' }),

  sheet('/towerTileDea', device),
  sheet('/wireTempDetail', device),
  sheet('/spacerDeatil', device),
  sheet('/ballDeatile', device),
  sheet('/linedanceDetail', device),
  sheet('/weatherList', { life: 'visit', page: () => import('./device/WeatherStation.vue') }),
  sheet('/terminalDeatil', { life: 'visit', page: () => import('./device/Terminal.vue') }),
  sheet('/insulatorDetail', { life: 'visit', page: () => import('./device/Insulator.vue') }),
  sheet('/microwind', { life: 'visit', page: () => import('./device/Vibration.vue') }),

  sheet('/iceMore', { life: 'until-map', tellsMap: true, page: () => import('./icing/IceOverview.vue') }),
  sheet('/ice', { life: 'visit', page: () => import('./icing/IceDevice.vue') }),
  sheet('/iceAll', { life: 'visit', page: () => import('./icing/IceDevice.vue') }),

  sheet('/monitorDevice', {
    life: 'until-map',
    tellsMap: true,
    page: () => import('./overview/ParkOverview.vue'),
  }),
  sheet('/conditionMonitor', { life: 'visit', page: () => import('./overview/BodyCondition.vue') }),
  sheet('/monitorDetails', { life: 'visit', page: () => import('./overview/AllDevices.vue') }),
  sheet('/sumall', { life: 'run', page: () => import('./overview/Summary.vue') }),
]
