/*
 * Lists the alarm screens with how long each lives and which component it loads on demand. Several
 * paths share a component.
 */
import { sheet } from '@/app/services/lives'

/**
 * One object serves the three lists of pictures; what each shows is set by its route in
 * `pictures/kinds.ts`.
 */
const pictures = { life: 'visit', page: () => import('./pictures/PictureList.vue') } as const
const deviceDay = { life: 'visit', page: () => import('./pictures/DeviceDay.vue') } as const

/** Alarm centre and AI warnings */
export default [
  sheet('/alarm', { life: 'until-map', tellsMap: true, page: () => import('./centre/AlarmCentre.vue') }),
  sheet('/uavDefect', { life: 'visit', page: () => import('./centre/SamplePage.vue') }),
  sheet('/alarmback', { life: 'visit', page: () => import('./AlarmFeedback.vue') }),
  sheet('/personai', { life: 'until-map', tellsMap: true, page: () => import('./Recognition.vue') }),
  sheet('/todayWarnPicList', pictures),
  sheet('/warndeatil', deviceDay),
  sheet('/todaySendPic', pictures),
  sheet('/senddetail', deviceDay),
  sheet('/todaycalcpic', pictures),
  sheet('/calcdetail', deviceDay),
]
