/** What the signed-in user may do. Every screen that gates actions asks afresh; until it knows, nobody is privileged. */
import { shallowRef } from 'vue'
import { GLOBAL } from '@/api/global_variable'
import { patrols } from './backends'
import { toast } from './feedback'
import { isAccepted, Refusal, messageOf, type Fields } from './http'
import { onReturn, useVisit } from './visit'

export interface UserRoleInfo {
  enname?: string
  /** the user's company */
  group_id?: string
  group_name?: string
  group_id_pms?: string
  /** the user's team */
  dept_id?: string
  department_type?: string | number
  department_grade?: string | number
}

/** The user's role record, given up after ten seconds unless the screen is `longTimeout` */
export async function getUserInfo(query?: Fields, { longTimeout = false } = {}): Promise<UserRoleInfo> {
  const timeout = longTimeout ? undefined : 10_000
  const answer = await patrols.ask<UserRoleInfo>('appCommon/getUserInfo', { query, timeout })
  if (!isAccepted(answer) || !answer.data) throw new Refusal()
  return answer.data
}

/** For a screen that works without the role and only offers less: missing until it is known. */
export function useRole(query?: Fields, how?: { longTimeout: boolean }) {
  const visit = useVisit()
  const user = shallowRef<UserRoleInfo>()
  const ask = () =>
    getUserInfo(query, how).then(
      (found) => (user.value = found),
      (reason) => visit.shown && toast.fail(messageOf(reason)),
    )
  void ask()
  onReturn(() => user.value || ask())
  return user
}

/** A record whose actions depend on the role, for `useReading`: both or neither, so that nothing is offered by mistake. */
export async function withRole<T>(read: () => Promise<T | null | undefined>) {
  const user = await getUserInfo()
  const record = await read()
  return record ? { user, record } : undefined
}

type Role = UserRoleInfo | undefined
const among =
  (...codes: string[]) =>
  (user: Role) =>
    codes.includes(user?.enname ?? '-')

export const isLeader = among('SGSLD', 'DSGSLD', 'DSGSSDLD', 'DSGSSDZZ')
export const isAuditor = among('DSGSSDLD', 'DSGSSDZZ')
export const isRepairLeader = among('DSGSLD', 'DSGSSDLD', 'DSGSSDZZ')
export const isPatroller = among('ZYBZ', 'ZYBY', 'SDBZ', 'SDBY', 'QZBZ', 'QZBY')
/** Leader of a professional, territorial or volunteer patrol team */
export const isTeamLeader = among('ZYBZ', 'SDBZ', 'QZBZ')
export const isProfessionalLeader = among('ZYBZ')
export const mayPlan = among('DSGSSDLD', 'DSGSSDZZ', 'ZYBZ')

/** Whether a record belongs to the user's own team */
export const ownTeam = (user: Role, deptId: unknown) =>
  Boolean(user?.dept_id) && String(deptId) === String(user?.dept_id)

/** Who is offered the filter 数据范围 */
export const mayChooseDataRange = (user: Role) =>
  isLeader(user) &&
  !(String(user?.department_grade) === '3' && String(user?.department_type) === '0') &&
  !(GLOBAL.dataRangeExemptGroup && user?.group_id === GLOBAL.dataRangeExemptGroup)
