/*
 * Ties the paths of this area to their pages, each with a `life` that is handed to `sheet` or
 * `screen`. The pages are given as import functions, so a component is loaded when its function is
 * called and not with this table. Three components serve two paths each, and their functions are
 * therefore named once at the top.
 */
import { screen, sheet } from '@/app/services/lives'

/**
 * Without `as const`, `life` would widen to `string` when the object is spread into the routes.
 */
const fromMenu = { life: 'from-first-return', tellsMap: true } as const
/**
 * Its two paths share the component but not the `life`, so a change to one route doesn't carry
 * over to the other.
 */
const cameraPictures = () => import('./cameras/CameraPictures.vue')
const channelCharts = () => import('./dense/ChannelCharts.vue')
const pictureHistory = () => import('./patrol/PictureHistory.vue')

/** What watches the lines' channels: picture cameras, live video, the dense channels, and the patrollers' pictures */
export default [
  sheet('/perception', { life: 'until-map', tellsMap: true, page: cameraPictures }),
  sheet('/defeatfire', { ...fromMenu, page: cameraPictures }),
  sheet('/percepDeatil', { life: 'visit', page: () => import('./cameras/CameraDetail.vue') }),
  sheet('/visualChannel', { ...fromMenu, page: () => import('./cameras/CameraStatistics.vue') }),

  sheet('/videoList', { life: 'visit', tellsMap: true, page: () => import('./video/VideoList.vue') }),
  sheet('/videoDetail', { life: 'visit', page: () => import('./video/LiveVideo.vue') }),

  sheet('/channelView', { ...fromMenu, page: channelCharts }),
  sheet('/channelDetail', { life: 'visit', page: channelCharts }),
  sheet('/channel', { ...fromMenu, page: () => import('./dense/ChannelList.vue') }),
  sheet('/channelAlarm', { life: 'visit', page: () => import('./dense/ChannelAlarms.vue') }),
  sheet('/channelVisual', { life: 'visit', page: () => import('./dense/ChannelDevices.vue') }),
  sheet('/channelDetails', { life: 'visit', page: () => import('./dense/ChannelDeviceRows.vue') }),

  screen('/microlist', { life: 'arrow', page: () => import('./patrol/LatestPictures.vue') }),
  screen('/channelcansee', { life: 'arrow', page: () => import('./patrol/LineList.vue') }),
  screen('/channelcanseeDetail', { life: 'visit', page: () => import('./patrol/LinePictures.vue') }),
  screen('/equipmentlist', { life: 'arrow', page: () => import('./patrol/DeviceList.vue') }),
  screen('/equipmentlistPic', { life: 'visit', page: pictureHistory }),
  screen('/historyList', { life: 'visit', page: pictureHistory }),
]
