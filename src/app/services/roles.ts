/**
 * What the signed-in user may do. Every screen that gates actions requests the role afresh; until it has arrived, the
 * user has no privileges.
 */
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

/** Requests the user's role record. The timeout is ten seconds, or the client's default with `longTimeout`. */
export async function getUserInfo(query?: Fields, { longTimeout = false } = {}): Promise<UserRoleInfo> {
  const timeout = longTimeout ? undefined : 10_000
  const answer = await patrols.ask<UserRoleInfo>('appCommon/getUserInfo', { query, timeout })
  if (!isAccepted(answer) || !answer.data) throw new Refusal()
  return answer.data
}

/** Returns the role as a ref, undefined until it arrives. For a screen that just offers less without it. */
export function useRole(options?: { longTimeout: boolean }) {
  const visit = useVisit()
  const user = shallowRef<UserRoleInfo>()
  const ask = () =>
    getUserInfo(undefined, options).then(
      (found) => (user.value = found),
      (reason) => visit.shown && toast.fail(messageOf(reason)),
    )
  void ask()
  onReturn(() => user.value || ask())
  return user
}

/** Loads the role and a record, for `useReading`: both or neither, so that no action is offered by mistake. */
export async function withRole<T>(read: () => Promise<T | null | undefined>) {
  const user = await getUserInfo()
  const record = await read()
  return record ? { user, record } : undefined
}

type Role = UserRoleInfo | undefined
const hasRole =
  (...codes: string[]) =>
  (user: Role) =>
    codes.includes(user?.enname ?? '-')

export const isLeader = hasRole('SGSLD', 'DSGSLD', 'DSGSSDLD', 'DSGSSDZZ')
export const isAuditor = hasRole('DSGSSDLD', 'DSGSSDZZ')
export const isRepairLeader = hasRole('DSGSLD', 'DSGSSDLD', 'DSGSSDZZ')
export const isPatroller = hasRole('ZYBZ', 'ZYBY', 'SDBZ', 'SDBY', 'QZBZ', 'QZBY')
/** Leader of a professional, territorial or volunteer patrol team */
export const isTeamLeader = hasRole('ZYBZ', 'SDBZ', 'QZBZ')
export const isProfessionalLeader = hasRole('ZYBZ')
export const mayPlan = hasRole('DSGSSDLD', 'DSGSSDZZ', 'ZYBZ')

/** Whether a record belongs to the user's own team */
export const ownTeam = (user: Role, deptId: unknown) =>
  Boolean(user?.dept_id) && String(deptId) === String(user?.dept_id)

/** Who is offered the filter 数据范围 */
export const mayChooseDataRange = (user: Role) =>
  isLeader(user) &&
  !(String(user?.department_grade) === '3' && String(user?.department_type) === '0') &&
  !(GLOBAL.dataRangeExemptGroup && user?.group_id === GLOBAL.dataRangeExemptGroup)
