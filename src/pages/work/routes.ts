import type { Component } from 'vue'
import { sheet } from '@/app/services/page-life'

type Page = () => Promise<{ default: Component }>

/** What the map's menu opens stays as it is while the user looks at what lies behind its figures. */
const entry = (path: string, page: Page) => sheet(path, { life: 'until-map', tellsMap: true, page })
const afresh = (path: string, page: Page) => sheet(path, { life: 'visit', page })

const WorkList = () => import('./WorkList.vue')
const EquipmentList = () => import('./resources/EquipmentList.vue')

/** Work tickets, work plans and resources */
export default [
  entry('/worktickt', () => import('./statistics/TicketStatistics.vue')),
  afresh('/ticketdeatils', WorkList),
  afresh('/jobticket', WorkList),

  entry('/workplan', () => import('./statistics/PlanStatistics.vue')),
  afresh('/plantoday', WorkList),
  afresh('/plantoweek', WorkList),
  afresh('/uppower', WorkList),
  afresh('/downpower', WorkList),
  afresh('/plandeatils', WorkList),
  afresh('/jobDetails', () => import('./WorkDetail.vue')),

  entry('/workplace', () => import('./statistics/SiteStatistics.vue')),
  afresh('/placeAll', WorkList),
  afresh('/placedeatils', WorkList),
  afresh('/powerdown', WorkList),
  afresh('/powerup', WorkList),
  entry('/fourriskInfo', WorkList),
  entry('/checkrepair', () => import('./statistics/MaintenanceStatistics.vue')),

  entry('/indexWork', () => import('./resources/EmergencyTeam.vue')),
  entry('/inspectionDevice', () => import('./resources/EquipmentOverview.vue')),
  afresh('/laserGun', EquipmentList),
  afresh('/meltingIce', EquipmentList),
  sheet('/powerWarehouse', {
    life: 'visit',
    tellsMap: true,
    page: () => import('./resources/StockOverview.vue'),
  }),
  afresh('/powerHouseList', () => import('./resources/StockList.vue')),
  afresh('/powerPagoda', () => import('./resources/TowerTable.vue')),
]
