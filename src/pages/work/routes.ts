/*
 * Registers the screens for tickets, plans, sites and resources, and sets how long each one lives
 * and whether the map is told of it. The components are loaded through functions, so a screen's
 * code is fetched only when it is needed. Several paths share one component, which takes its
 * settings from the route.
 */
import type { Component } from 'vue'
import { sheet } from '@/app/services/lives'

type Page = () => Promise<{ default: Component }>

/** A screen of the map's menu is kept while the user is in the lists that its figures open. */
const menuEntry = <Path extends string>(path: Path, page: Page) =>
  sheet(path, { life: 'until-map', tellsMap: true, page })
/**
 * Unlike `menuEntry`, this does not set `tellsMap`.
 */
const perVisit = <Path extends string>(path: Path, page: Page) => sheet(path, { life: 'visit', page })

/**
 * One loader serves all the work lists; a path that uses it needs an entry of the same name in
 * `workLists`.
 */
const WorkList = () => import('./WorkList.vue')
const EquipmentList = () => import('./resources/EquipmentList.vue')

/** Work tickets, work plans and resources */
export default [
  menuEntry('/worktickt', () => import('./statistics/TicketStatistics.vue')),
  perVisit('/ticketdeatils', WorkList),
  perVisit('/jobticket', WorkList),

  menuEntry('/workplan', () => import('./statistics/PlanStatistics.vue')),
  perVisit('/plantoday', WorkList),
  perVisit('/plantoweek', WorkList),
  perVisit('/uppower', WorkList),
  perVisit('/downpower', WorkList),
  perVisit('/plandeatils', WorkList),
  perVisit('/jobDetails', () => import('./WorkDetail.vue')),

  menuEntry('/workplace', () => import('./statistics/SiteStatistics.vue')),
  perVisit('/placeAll', WorkList),
  perVisit('/placedeatils', WorkList),
  perVisit('/powerdown', WorkList),
  perVisit('/powerup', WorkList),
  menuEntry('/fourriskInfo', WorkList),
  menuEntry('/checkrepair', () => import('./statistics/MaintenanceStatistics.vue')),

  menuEntry('/indexWork', () => import('./resources/EmergencyTeam.vue')),
  menuEntry('/inspectionDevice', () => import('./resources/EquipmentOverview.vue')),
  perVisit('/laserGun', EquipmentList),
  perVisit('/meltingIce', EquipmentList),
  sheet('/powerWarehouse', {
    life: 'visit',
    tellsMap: true,
    // Not a `menuEntry`: the map is told, but the life is a visit, and the figures are read again
    // on coming back.
    page: () => import('./resources/StockOverview.vue'),
  }),
  perVisit('/powerHouseList', () => import('./resources/StockList.vue')),
  perVisit('/powerPagoda', () => import('./resources/TowerTable.vue')),
]
