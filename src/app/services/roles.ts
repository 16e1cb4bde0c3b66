/** What the signed-in user may do. Every screen that gates actions asks afresh; until it knows, nobody is privileged. */
import { GLOBAL } from '@/api/global_variable'
import { $ajax, type Answer, type Fields } from './http'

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

/** The user's role record; fails with the words to show. */
export async function getUserInfo(failure = '网络请求失败!!!', query?: Fields): Promise<UserRoleInfo> {
  const answer = await $ajax
    .get<Answer<UserRoleInfo> | null>(`${GLOBAL.ydxjApp}/appCommon/getUserInfo`, { query, timeout: 10_000 })
    .catch(() => null)
  if (answer?.code !== 200 || !answer.data) throw new Error(failure)
  return answer.data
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
