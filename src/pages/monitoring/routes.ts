import { sheet } from '@/app/services/page-life'

/** Online monitoring: tilt, temperature, weather, vibration, icing */
export default [
  sheet('/wireTemp'),
  sheet('/towerTiltList'),
  sheet('/towerTileDea'),
  sheet('/wireTempNew'),
  sheet('/wireTempDetail'),
  sheet('/weatherList'),
  sheet('/weatherMicro'),
  sheet('/weatherMicroNew'),
  sheet('/ice'),
  sheet('/iceMore'),
  sheet('/iceAll'),
  sheet('/microwind'),
  sheet('/terminalCollect'),
  sheet('/terminalDeatil'),
]
