/** The end of a login: what its user has opened belongs to them. */
import { forget, readText } from './local-storage'
import { router } from './router'
import { $_setToken, $store } from './store'
import { currentUser, homeOf } from './user'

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

/**
 * A history entry belongs to the login under which it was made, and opening the login screen ends that login: a
 * browser's back button must not show the next user a record from the previous user's history.
 */
const currentLogin = () => sessionStorage.getItem('login')
// A web view that Android has ended comes back with its history, but without its session storage.
if (currentLogin() === null) sessionStorage.setItem('login', history.state?.login ?? '')
const amendEntry = (state: object) => history.replaceState({ ...history.state, ...state }, '')
const unowned = { login: undefined, record: undefined }
router.afterEach((to, _from, failure) => {
  if (failure) return
  if (to.name === 'Login') sessionStorage.setItem('login', String(Math.random()))
  amendEntry(to.name === 'Login' ? unowned : { login: currentLogin() })
})
router.beforeEach((to, from) => {
  if (to.name === 'Login' || (history.state?.login ?? currentLogin()) === currentLogin()) return
  amendEntry(unowned)
  const signedIn = from.name && from.name !== 'Login'
  return { path: signedIn ? homeOf(currentUser()) : '/login', replace: true, force: true }
})
