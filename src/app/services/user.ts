/** The signed-in user, as the login stored it for every other screen. */
import { readJson } from './local-storage'

/** Anything in it may be missing: the authentication service decides what it sends. */
export interface UserInfo {
  userName?: string
  userId?: string
  loginName?: string
  companyName?: string
  deptName?: string
  roleName?: string
  /** "0" sends the user to the patrol or maintenance home instead of the map home */
  indexVisible?: string
  mobileNumber?: string
  companyPmsId?: string
  idNo?: string
  area?: string
  name?: string
  /** sees the lines of every unit on the maps */
  admin?: boolean
  sysEmp?: {
    id?: string
    mobileNumber?: string
    companyPmsId?: string
    identification?: string
    indexVisible?: string
  }
}

export const currentUser = () => readJson<UserInfo>('userInfo')

/** Why something waits that its user was signed out from: it must not go in the name of the next one. */
export const wasSignedOut = '登录已退出，尚未提交'

/** Where the login sends this user. */
export function homeOf(user: UserInfo | null) {
  if (!user) return '/login'
  if (String(user.indexVisible) !== '0') return '/index'
  return user.roleName === '施工作业人员' ? '/MaintenanceIndex' : '/inspectionIndex'
}
