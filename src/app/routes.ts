/** The route table: every area's entries, gathered. Screens in the sheet over the map are children of the map home. */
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
import monitoringDevices from '@/pages/monitoring-devices/routes'
import oversight from '@/pages/oversight/routes'
import patrol from '@/pages/patrol/routes'
import patrolPlans from '@/pages/patrol-plans/routes'
import uav from '@/pages/uav/routes'
import work from '@/pages/work/routes'
import Login from './login/Login.vue'
import { screen } from './services/page-life'

const areas: RouteRecordRaw[] = [
  ...mapHome,
  ...patrol,
  ...patrolPlans,
  ...defects,
  ...hiddenDangers,
  ...keepWatch,
  ...crossings,
  ...monitoring,
  ...monitoringDevices,
  ...channels,
  ...alarms,
  ...fireAndIce,
  ...faults,
  ...grid,
  ...oversight,
  ...work,
  ...maintenance,
  ...detection,
  ...uav,
]

export const routes: RouteRecordRaw[] = [
  { path: '/', redirect: '/login' },
  screen('/login', { name: 'Login', life: 'run', page: async () => ({ default: Login }) }),
  screen('/appVersion', { life: 'arrow', page: () => import('./account/VersionNotes.vue') }),
  screen('/replacePass', { life: 'arrow', page: () => import('./account/PasswordChange.vue') }),
  {
    ...screen('/index', { name: 'Index', life: 'run', page: () => import('@/pages/map-home/MapHome.vue') }),
    children: areas.filter(({ meta }) => meta?.sheet),
  } as RouteRecordRaw,
  ...areas.filter(({ meta }) => !meta?.sheet),
]
