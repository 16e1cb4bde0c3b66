import { GLOBAL } from '@/api/global_variable'
import { $ajax, type Answer, type Fields } from '../services/http'

/** The system service's record of a user. It decides which fields there are. */
export type Account = Fields & { sysEmp?: Fields | null }

export const readAccount = (id: string) =>
  $ajax.post<Answer<Account | null> | null>(`${GLOBAL.paramURL}/sys/user/user`, { form: { id } })

/** Saves the record as it came, with the new password. */
export const savePassword = ({ sysEmp, ...user }: Account, newPassword: string) =>
  $ajax.post<Answer<string> | null>(`${GLOBAL.paramURL}/sys/user/save`, {
    form: {
      id: user.id,
      deptId: user.deptId,
      companyId: user.companyId,
      empName: user.name,
      loginFlag: user.loginFlag,
      loginName: user.loginName,
      oldLoginName: user.loginName,
      newPassword,
      roles: user.roleId,
      userType: user.userType,
      remarks: user.remarks,
      isCountOnline: user.isCountOnline,
      password: user.oldpassword,
      photo: user.photo,
      empCode: sysEmp?.empCode,
      identification: sysEmp?.identification,
      mobileNumber: sysEmp?.mobileNumber,
      userPosition: sysEmp?.userPosition,
      qq: sysEmp?.qq,
      email: sysEmp?.email,
      sex: sysEmp?.sex,
      status: sysEmp?.status,
      factoryId: sysEmp?.factoryId,
    },
  })

export interface Release {
  versionName?: string | null
  recDate?: string | null
  /** Release notes with plain formatting as markup */
  versionContent?: string | null
}

/** A bare list, without the usual envelope */
export const getVpnVersion = () => $ajax.get<Release[] | null>(`${GLOBAL.VPNUrl}vpn/getVpnVersion`)
