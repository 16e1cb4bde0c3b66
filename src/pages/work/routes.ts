import { sheet } from '@/app/services/page-life'

/** Work tickets, work plans and resources */
export default [
  sheet('/inspectionDevice'),
  sheet('/laserGun'),
  sheet('/meltingIce'),
  sheet('/indexWork'),
  sheet('/powerWarehouse'),
  sheet('/powerHouseList'),
  sheet('/powerPagoda'),
  sheet('/worktickt'),
  sheet('/ticketdeatils'),
  sheet('/jobticket'),
  sheet('/plandeatils'),
  sheet('/jobDetails'),
  sheet('/placedeatils'),
  sheet('/workplan'),
  sheet('/plantoday'),
  sheet('/placeAll'),
  sheet('/plantoweek'),
  sheet('/checkrepair'),
  sheet('/downpower'),
  sheet('/uppower'),
  sheet('/powerdown'),
  sheet('/powerup'),
  sheet('/workplace'),
  sheet('/fourriskInfo'),
]
