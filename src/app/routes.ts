/**
 * The route table: every area's entries, gathered. Screens in the sheet over the map are children of the map home.
 * A name that isn't in it fails the type check, wherever a screen is opened.
 */
import type { RouteRecordRaw } from 'vue-router'
import alarms from '@/pages/alarms/routes'
import channels from '@/pages/channels/routes'
import crossings from '@/pages/crossings/routes'
import defects from '@/pages/defects/routes'
import detection from '@/pages/detection/routes'
import faults from '@/pages/faults/routes'
import fireAndIce from '@/pages/fire-and-ice/routes'
import grid from '@/pages/grid/routes'
import hiddenDangers from '@/pages/hidden-dangers/routes'
import keepWatch from '@/pages/keep-watch/routes'
import maintenance from '@/pages/maintenance/routes'
import mapHome from '@/pages/map-home/routes'
import monitoring from '@/pages/monitoring/routes'
import oversight from '@/pages/oversight/routes'
import patrol from '@/pages/patrol/routes'
import patrolPlans from '@/pages/patrol-plans/routes'
import uav from '@/pages/uav/routes'
import work from '@/pages/work/routes'
import login from './login/routes'
import { screen } from './services/lives'

const map = screen('/index', {
  name: 'Index',
  life: 'run',
  page: () => import('@/pages/map-home/MapHome.vue'),
})

const screens = [
  ...login,
  screen('/appVersion', { life: 'arrow', page: () => import('./account/VersionNotes.vue') }),
  screen('/waiting', { life: 'visit', page: () => import('./account/WaitingList.vue') }),
  screen('/replacePass', { life: 'arrow', page: () => import('./account/PasswordChange.vue') }),
  ...alarms,
  ...channels,
  ...crossings,
  ...defects,
  ...detection,
  ...faults,
  ...fireAndIce,
  ...grid,
  ...hiddenDangers,
  ...keepWatch,
  ...maintenance,
  ...mapHome,
  ...monitoring,
  ...oversight,
  ...patrol,
  ...patrolPlans,
  ...uav,
  ...work,
]

declare global {
  /** The names of all routes */
  type RouteName = (typeof map)['name'] | (typeof screens)[number]['name']
}

export const routes: RouteRecordRaw[] = [
  { ...map, children: screens.filter(({ meta }) => meta.sheet) },
  ...screens.filter(({ meta }) => !meta.sheet),
]
