import { forget, readText } from './local-storage'
import { router } from './router'
import { $_setToken, $store } from './store'
import { currentUser } from './user'

/**
 * Ends the login, and blocks every navigation away from the login screen, through the history too, until somebody has
 * signed in again. What was filled in stays on the phone, under "未提交".
 */
export function signOut() {
  $_setToken('')
  forget('token')
  const unlock = router.beforeEach(({ name }) => ($store.token ? unlock() : name === 'Login'))
  void router.replace({ path: '/login', query: { redirect: router.currentRoute.value.fullPath } })
}

/** Whether the last login was ended, also before a restart: nobody is then signed in without a tap. */
export const isSignedOut = () => Boolean(currentUser()) && !readText('token')
