/** Keeps the login alive on the services, and ends it on this phone when nobody has used it for an hour. */
import { toast } from '@/app/services/feedback'
import { readText } from '@/app/services/local-storage'
import { signOut } from '@/app/services/sign-out'
import { heartbeat } from './api'

const idleTimeoutMs = 3_600_000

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
