/** Keeps the login alive on the services, and ends it on this phone when nobody has used it for an hour. */
import { toast } from '@/app/services/feedback'
import { router } from '@/app/services/router'
import { forget, readText } from '@/app/services/stored'
import { heartbeat } from './api'

const idleLimit = 3_600_000

export function initReceiveheart() {
  let leaving = false
  const heart = setInterval(() => void heartbeat(), 10_000)
  const idle = setInterval(() => {
    const stamp = Number(readText('chaoshi'))
    if (leaving || (stamp && Date.now() - stamp < idleLimit)) return
    leaving = true
    toast('检测到你长时间未操作，1秒后退出')
    setTimeout(() => {
      forget('token')
      stop()
      void router.replace({ path: '/login', query: { redirect: router.currentRoute.value.fullPath } })
    }, 1000)
  }, 1000)
  const stop = () => [heart, idle].forEach(clearInterval)
  return stop
}
