/** The route table: every area's entries, gathered. Screens in the sheet over the map are children of the map home. */
import type { RouteRecordRaw } from 'vue-router'
import login from './login/routes'
import { screen } from './services/page-life'

const areas = Object.values(
  import.meta.glob<RouteRecordRaw[]>('../pages/*/routes.ts', { eager: true, import: 'default' }),
).flat()

export const routes: RouteRecordRaw[] = [
  ...login,
  screen('/appVersion', { life: 'arrow', page: () => import('./account/VersionNotes.vue') }),
  screen('/waiting', { life: 'visit', page: () => import('./account/WaitingList.vue') }),
  screen('/replacePass', { life: 'arrow', page: () => import('./account/PasswordChange.vue') }),
  {
    ...screen('/index', { name: 'Index', life: 'run', page: () => import('@/pages/map-home/MapHome.vue') }),
    children: areas.filter(({ meta }) => meta?.sheet),
  } as RouteRecordRaw,
  ...areas.filter(({ meta }) => !meta?.sheet),
]
