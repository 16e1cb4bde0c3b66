/*
 * Registers the fire and ice pages by address, each with a `life` and a function that imports its
 * component. An import inside a function loads the page when that function is called, not when the
 * routes are read. Four ice pages are registered twice, through `sheet` and through `screen`, and
 * share one loader for both.
 */
import { screen, sheet } from '@/app/services/lives'

/**
 * These four loaders are passed on uncalled. A change to one of them reaches both of its
 * addresses.
 */
const stations = () => import('./ice/StationList.vue')
const stationHistory = () => import('./ice/StationHistory.vue')
const stationReport = () => import('./ice/StationReport.vue')
/**
 * The two entries differ in more than the address: the calculator and the station list have the
 * life 'visit' as a sheet but 'run' as a screen.
 */
const calculator = () => import('./ice/Calculator.vue')

/** Mountain fire and icing */
export default [
  sheet('/fireshangbao', { life: 'visit', tellsMap: true, page: () => import('./hub/Hub.vue') }),
  sheet('/cityWeather', { life: 'visit', page: () => import('./hub/CityWeather.vue') }),

  sheet('/mountainFire', { life: 'visit', page: () => import('./fire/FirePage.vue') }),
  sheet('/fireDetail', { life: 'visit', page: () => import('./fire/FireDetail.vue') }),
  sheet('/addFire', { life: 'visit', page: () => import('./fire/FireReport.vue') }),
  sheet('/hecha', {
    life: 'visit',
    page: () => import('./fire/Disposal.vue'),
  }),
  sheet('/checkback', { life: 'visit', page: () => import('./fire/Verification.vue') }),

  sheet('/iceNewAdd', { life: 'visit', page: () => import('./ice/TowerReport.vue') }),
  sheet('/iceLine', { life: 'visit', page: () => import('./ice/TowerHistory.vue') }),
  sheet('/icestation', { life: 'visit', page: stations }),
  sheet('/icestationList', { life: 'visit', page: stationHistory }),
  sheet('/reproterIce', { life: 'visit', page: stationReport }),
  sheet('/rongBingCal', { life: 'visit', page: calculator }),
  // The same four on the ice observation service
  screen('/icestationNew', { life: 'run', page: stations }),
  screen('/icestationListNew', { life: 'visit', page: stationHistory }),
  screen('/iceNewReport', { life: 'visit', page: stationReport }),
  screen('/rongBingCalNew', { life: 'run', page: calculator }),

  sheet('/fubingzhuanti', { life: 'until-map', tellsMap: true, page: () => import('./topic/IceTopic.vue') }),
  sheet('/iceAlarm', { life: 'visit', page: () => import('./topic/UnitReports.vue') }),
  sheet('/reports', { life: 'visit', tellsMap: true, page: () => import('./topic/WarningReports.vue') }),
  sheet('/disasterWarning', {
    life: 'until-map',
    tellsMap: true,
    page: () => import('./topic/Disasters.vue'),
  }),
]
