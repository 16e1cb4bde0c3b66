import { releases, system } from '../services/backends'
import { Refusal, type Fields } from '../services/http'

/** The system service's record of a user. It decides which fields there are. */
export type Account = Fields & { sysEmp?: Fields | null }

export async function readAccount(id: string) {
  const account = await system.read<Account>('sys/user/user', { app: false, form: { id } })
  if (!account) throw new Refusal('未找到该用户')
  return account
}

/** Saves the record as it came, with the new password. */
export const savePassword = ({ sysEmp, ...user }: Account, newPassword: string) =>
  system.send<string>('sys/user/save', {
    app: false,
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

export const getVpnVersion = () => releases.rows<Release>('vpn/getVpnVersion')
