import { screen, sheet } from '@/app/services/page-life'

/** Channels and video */
export default [
  sheet('/channelDetail'),
  sheet('/channel'),
  sheet('/channelView'),
  sheet('/channelAlarm'),
  sheet('/channelVisual'),
  sheet('/channelDetails'),
  sheet('/videoList'),
  sheet('/videoDetail'),
  sheet('/perception'),
  sheet('/percepDeatil'),
  sheet('/visualChannel'),
  sheet('/defeatfire'),
  screen('/microlist'),
  screen('/channelcansee'),
  screen('/channelcanseeDetail'),
  screen('/equipmentlist'),
  screen('/equipmentlistPic'),
  screen('/historyList'),
]
