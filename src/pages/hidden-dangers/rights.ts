/** What a hidden danger's state and the user's role allow. */
import { GLOBAL } from '@/api/global_variable'
import { isAuditor, ownTeam, type UserRoleInfo } from '@/app/services/roles'
import { currentUser } from '@/app/services/user'
import type { Danger } from './api'

/** In the order in which they are offered */
const actions = [
  '误报',
  '转缺陷',
  '归档',
  '督查整改',
  '级别变更',
  '处理跟踪',
  '信息修改',
  '申请关闭',
  '闭环审核',
  '微拍绑定',
  '现场值守',
  '新增报销凭证',
] as const
export type ActionName = (typeof actions)[number]

/**
 * Compares the danger's state and the user's role, team and company with a table of rules, and
 * joins what the matching rules allow. A “ZYBZ” whose team has a danger in state “2” with big type
 * “3” gets seven actions: six from the team's rule and “新增报销凭证” from the one for trees. Whoever
 * matches no rule gets an empty list.
 */
export function rightsOf(user: UserRoleInfo, danger: Danger) {
  const is = (...roles: string[]) => roles.includes(user.enname ?? '')
  const status = String(danger.danger_status)
  const mayAudit = isAuditor(user) && String(danger.isShow) === '1'
  const inTeam = ownTeam(user, danger.duty_dept_id)
  // The check for an empty `group_id` is needed: with both ids missing, the comparison would be
  // “undefined” with “undefined”, and would hold.
  const inCompany = Boolean(user.group_id) && String(user.group_id) === String(danger.company_id)
  const trees = String(danger.big_type_id) === '3'

  // Whoever meets several rules has the actions of all.
  // prettier-ignore
  const rules: [status: string, applies: boolean, allows: ActionName[]][] = [
    ['1', mayAudit,                                   ['误报', '转缺陷', '归档']],
    ['1', is('ZYBZ') && inTeam,                       ['误报', '转缺陷', '归档']],
    ['2', trees,                                      ['新增报销凭证']],
    ['2', is('ZYBY', 'SDBZ', 'SDBY', 'QZBZ', 'QZBY'), ['处理跟踪', '信息修改', '申请关闭']],
    ['2', mayAudit && inCompany,                      ['督查整改', '级别变更', '处理跟踪', '信息修改', '申请关闭', '微拍绑定', '现场值守']],
    ['2', is('ZYBZ', 'ZYBY') && inTeam,               ['级别变更', '处理跟踪', '信息修改', '申请关闭', '微拍绑定', '现场值守']],
    ['3', trees,                                      ['新增报销凭证']],
    ['3', mayAudit,                                   ['闭环审核']],
    ['3', is('ZYBZ') && inTeam,                       ['闭环审核']],
  ]
  const allowed = rules.flatMap(([state, applies, allows]) => (state === status && applies ? allows : []))

  // Filtering `actions`, not `allowed`, gives the fixed order and drops duplicates when two rules
  // allow the same action.
  return {
    actions: actions.filter((name) => allowed.includes(name)),
    addsPhotos: status === '2',
    deletesPhotos: status === '2' && !is('SGSLD', 'DSGSLD'),
    seesVouchers: trees && GLOBAL.voucherCompanies.includes(currentUser()?.companyName ?? ''),
  }
}

export type Rights = ReturnType<typeof rightsOf>
