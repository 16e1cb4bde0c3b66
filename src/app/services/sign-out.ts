/** The end of a login: what its user has opened belongs to them. */
import { forget, readText } from './local-storage'
import { router } from './router'
import { $_setToken } from './store'
import { currentUser } from './user'

/** Ends the login. What was filled in stays on the phone, under "未提交". */
export function signOut() {
  $_setToken('')
  forget('token')
  void router.replace({ path: '/login', query: { redirect: router.currentRoute.value.fullPath } })
}

/** Whether the last login was ended, also before a restart: nobody is then signed in without a tap. */
export const isSignedOut = () => Boolean(currentUser()) && !readText('token')

// Until somebody has signed in again, nothing leads away from the login screen, the history neither.
router.beforeEach(({ name }) => name === 'Login' || !isSignedOut() || '/login')
