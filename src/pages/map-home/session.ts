/** Keeps the login alive on the services, and ends it on this phone when nobody has used it for an hour. */
import { toast } from '@/app/services/feedback'
import { router } from '@/app/services/router'
import { $_setToken, $store } from '@/app/services/store'
import { forget, readText } from '@/app/services/local-storage'
import { heartbeat } from './api'

const idleLimit = 3_600_000

/** Until somebody has signed in again, no way leads from the login, not through the history either. */
function signOut() {
  $_setToken('')
  forget('token')
  const unlock = router.beforeEach(({ name }) => ($store.token ? unlock() : name === 'Login'))
  void router.replace({ path: '/login', query: { redirect: router.currentRoute.value.fullPath } })
}

export function initReceiveheart() {
  let leaving = false
  const heart = setInterval(() => void heartbeat(), 10_000)
  const idle = setInterval(() => {
    const stamp = Number(readText('chaoshi'))
    if (leaving || (stamp && Date.now() - stamp < idleLimit)) return
    leaving = true
    toast('检测到你长时间未操作，1秒后退出')
    setTimeout(() => {
      stop()
      signOut()
    }, 1000)
  }, 1000)
  const stop = () => [heart, idle].forEach(clearInterval)
  return stop
}
