/** Keeps a login alive on the services, and ends it on this phone when nobody has used it for an hour. */
import { toast } from '@/app/services/feedback'
import { readText } from '@/app/services/local-storage'
import { signOut } from '@/app/services/sign-out'
import { $store } from '@/app/services/store'
import { heartbeat } from './api'

const idleTimeoutMs = 3_600_000

/** Does so for every login until it is stopped. */
export function initReceiveheart() {
  let leaving = false
  const timers = [
    setInterval(() => void ($store.token && heartbeat()), 10_000),
    setInterval(() => {
      const lastActivity = Number(readText('chaoshi'))
      if (!$store.token || leaving || (lastActivity && Date.now() - lastActivity < idleTimeoutMs)) return
      leaving = true
      toast('检测到你长时间未操作，1秒后退出')
      setTimeout(() => {
        leaving = false
        signOut()
      }, 1000)
    }, 1000),
  ]
  return () => timers.forEach(clearInterval)
}
