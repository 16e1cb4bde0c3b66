/** The login request, and what a successful login stores for the other screens. */
import { shallowRef } from 'vue'
import { GLOBAL } from '@/api/global_variable'
import { shell, tell } from '@/shell'
import { backend } from '../services/backends'
import { isAccepted, type Answer } from '../services/http'
import { application } from '../services/new-version'
import { $_setToken } from '../services/store'
import { forget, readText, store } from '../services/local-storage'
import { currentUser, type UserInfo } from '../services/user'

export interface Login {
  token: string
  user: UserInfo
}

export interface Account {
  username: string
  password: string
}

export interface LoginFailure {
  message: string
  detail: string
  /** The service has refused: a retry would change nothing. */
  final: boolean
}

const authentication = backend(GLOBAL.kavoAuthURL, { app: false })

/** The password's key in the platform's protected storage */
const passwordKey = 'loginPassword'

export async function askToSignIn(username: string, password: string): Promise<Login | LoginFailure> {
  try {
    const answer: (Answer<string> & { data2?: UserInfo }) | null = await authentication.ask('user/login', {
      query: { time: Date.now(), 'connection-from': 'app', username, password },
      timeout: 5000,
      secret: true,
    })
    const { code, data: token, data2: user } = answer ?? {}
    if (!isAccepted(answer)) {
      const final = Number(code) === 500
      return {
        message: `用户认证失败，原因（${token ?? ''}）`,
        detail: final ? '' : JSON.stringify(answer),
        final,
      }
    }
    if (!token || !user) throw new Error('登录信息不完整')
    return { token, user }
  } catch (reason) {
    const { message } = reason as Error
    return {
      message: `捕获异常（${message}）,请重新请求登录`,
      detail: JSON.stringify({ ...(reason as Error), message }),
      final: false,
    }
  }
}

/** Stores an ordinary login for the other screens. */
export function keepLogin(login: Login, account: Account) {
  const { user } = login
  keep(login, account)
  store('recodeName', user.userName ?? '')
  store('userInfo', {
    ...user,
    name: user.userName,
    admin: user.loginName === 'admin',
    sysEmp: {
      id: user.userId,
      mobileNumber: user.mobileNumber,
      companyPmsId: user.companyPmsId,
      identification: user.idNo,
      indexVisible: user.indexVisible,
    },
  } satisfies UserInfo)
}

/** Stores the login of the UAV application, which has a record of its own. */
export const keepUavLogin = (login: Login, account: Account) => keep(login, account)

function keep({ token, user }: Login, { username, password }: Account) {
  // A token must not stand beside another user's record.
  if (isAnother(user)) forget('userInfo', 'recodeName')
  store('savePwd', '1')
  store('username', username)
  $_setToken(token)
  signedIn.value = { username, password }
  rememberPassword(password)
}

/** Whether somebody else was signed in before on this phone */
export const isAnother = ({ userId }: UserInfo) => Boolean(currentUser()) && currentUser()!.userId !== userId

/** For another user the page is loaded anew, so that nothing of the one before is left in memory. */
export function restartForAnother() {
  sessionStorage.setItem('arrives', '1')
  application.restart()
}
/** Returns whether somebody has just signed in that way: they are led on from here. */
export function arrives() {
  const isArriving = sessionStorage.getItem('arrives') !== null
  sessionStorage.removeItem('arrives')
  return isArriving
}

export function handToShell({ token, user }: Login) {
  const { userName = '', userId = '', companyName = '', loginName = '' } = user
  tell(
    'VPNPlugins',
    'setToken',
    token,
    userName,
    userId,
    companyName,
    loginName,
    readText('ip_value') || null,
  )
}

const rememberPassword = (password: string) => void shell.secret.set(passwordKey, password).catch(() => {})

/** The account of the last login, with its present password: the one to renew when the network returns */
export const signedIn = shallowRef<Account>()

export function notePasswordChange(username: string, password: string) {
  if (readText('username') !== username) return
  signedIn.value = { username, password }
  rememberPassword(password)
}

export const rememberedPassword = () => shell.secret.get(passwordKey).catch(() => '')

export const forgetPassword = () => shell.secret.remove(passwordKey).catch(() => {})
