import { screen, sheet } from '@/app/services/page-life'

/** Mountain fire and icing */
export default [
  sheet('/disasterWarning'),
  sheet('/mountainFire'),
  sheet('/addFire'),
  sheet('/checkback'),
  sheet('/hecha'),
  sheet('/fireDetail'),
  sheet('/icestation'),
  sheet('/icestationList'),
  sheet('/rongBingCal'),
  sheet('/reproterIce'),
  sheet('/iceNewAdd'),
  sheet('/iceLine'),
  sheet('/fireshangbao'),
  sheet('/cityWeather'),
  sheet('/fubingzhuanti'),
  sheet('/iceAlarm'),
  sheet('/reports'),
  screen('/icestationNew'),
  screen('/iceNewReport'),
  screen('/rongBingCalNew'),
  screen('/icestationListNew'),
]
