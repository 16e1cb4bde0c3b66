/** Keeps the login alive on the services, and ends it on this phone when nobody has used it for an hour. */
import { toast } from '@/app/services/feedback'
import { router } from '@/app/services/router'
import { $_setToken, $store } from '@/app/services/store'
import { forget, readText } from '@/app/services/local-storage'
import { heartbeat } from './api'

const idleTimeoutMs = 3_600_000

/** Blocks every navigation away from the login, through the history too, until somebody has signed in again. */
function signOut() {
  $_setToken('')
  forget('token')
  const unlock = router.beforeEach(({ name }) => ($store.token ? unlock() : name === 'Login'))
  void router.replace({ path: '/login', query: { redirect: router.currentRoute.value.fullPath } })
}

export function initReceiveheart() {
  let leaving = false
  const heartbeatTimer = setInterval(() => void heartbeat(), 10_000)
  const idleTimer = setInterval(() => {
    const lastActivity = Number(readText('chaoshi'))
    if (leaving || (lastActivity && Date.now() - lastActivity < idleTimeoutMs)) return
    leaving = true
    toast('检测到你长时间未操作，1秒后退出')
    setTimeout(() => {
      stop()
      signOut()
    }, 1000)
  }, 1000)
  const stop = () => [heartbeatTimer, idleTimer].forEach(clearInterval)
  return stop
}
