/*
 * Maps the paths of the hidden dangers' screens to their pages, each with the `life` that its
 * entry names. The pages are imported inside functions, so a page's code is fetched only when it
 * is needed. Several paths may lead to one page.
 */
import { screen, sheet } from '@/app/services/lives'

/**
 * Shared by four paths whose entries differ in nothing but the path. `as const` keeps the type at
 * the literal 'visit'; in an object of its own it would widen to `string`.
 */
const handling = { life: 'visit' as const, page: () => import('./forms/DangerHandling.vue') }
/**
 * Shared by the five “HiddenCheck” paths in the same way, so a change to its `life` or page
 * affects all five.
 */
const investigation = { life: 'visit' as const, page: () => import('./forms/Investigation.vue') }

/** Hidden dangers */
export default [
  screen('/HiddenManagement', { life: 'arrow', page: () => import('./DangerList.vue') }),
  screen('/HiddenDetail', { life: 'visit', page: () => import('./DangerDetail.vue') }),

  screen('/dangerPage', { life: 'visit', page: () => import('./forms/DangerReport.vue') }),
  screen('/faultPage', { life: 'visit', page: () => import('./forms/DefectConversion.vue') }),
  screen('/pigeonhole', { life: 'visit', page: () => import('./forms/DangerArchive.vue') }),
  screen('/HiddenConnect', { life: 'visit', page: () => import('./forms/SegmentMaintenance.vue') }),
  screen('/Weipai', { life: 'visit', page: () => import('./forms/CameraBinding.vue') }),
  screen('/TailAfterServer', handling),
  screen('/RankChange', handling),
  screen('/ApplyForClose', handling),
  screen('/CloseCheck', handling),
  screen('/HiddenCheck', investigation),
  screen('/HiddenCheckShortOut', investigation),
  screen('/HiddenCheckTree', investigation),
  screen('/HiddenCheckFish', investigation),
  screen('/HiddenCheckFire', investigation),

  screen('/addRemiburse', { life: 'visit', page: () => import('./vouchers/VoucherEntry.vue') }),
  screen('/Reimbursement', { life: 'visit', page: () => import('./vouchers/VoucherChange.vue') }),
  screen('/ReimburseDetail', { life: 'visit', page: () => import('./vouchers/VoucherDetail.vue') }),

  screen('/inspectorRectification', { life: 'arrow', page: () => import('./orders/OrderList.vue') }),
  screen('/inspectorRectificationAdd', { life: 'visit', page: () => import('./orders/OrderEntry.vue') }),
  screen('/inspectorRectificationDetail', { life: 'visit', page: () => import('./orders/OrderDetail.vue') }),
  screen('/inspectorRectificationCheck', { life: 'visit', page: () => import('./orders/OrderHandling.vue') }),

  sheet('/yhList', { life: 'detours', page: () => import('./statistics/StatisticsList.vue') }),
  sheet('/yhDetails', { life: 'visit', page: () => import('./statistics/StatisticsDetail.vue') }),
]
