import { sheet } from '@/app/services/page-life'

/** Alarm centre and AI warnings */
export default [
  sheet('/alarm'),
  sheet('/uavDefect'),
  sheet('/alarmback'),
  sheet('/personai'),
  sheet('/todayWarnPicList'),
  sheet('/warndeatil'),
  sheet('/todaySendPic'),
  sheet('/senddetail'),
  sheet('/todaycalcpic'),
  sheet('/calcdetail'),
]
