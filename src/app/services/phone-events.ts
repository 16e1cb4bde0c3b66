/**
 * What the phone itself reports while the application runs: its back key, the connection lost and back.
 *
 * The two homes listen, each for as long as it exists, but only one acts: patrol staff have the patrol home's rule,
 * everybody else the map home's. Who is signed in counts at the press, not who was when the home was built.
 */
import { shell, tell } from '@/shell'
import { toast } from './feedback'
import { closeTop } from './layers'
import { router } from './router'
import { currentUser, homeOf } from './user'

type Home = '/index' | '/inspectionIndex'

const patrolHome: Home = '/inspectionIndex'

/** `closeCard` serves the cards over the map, which belong to the map home whoever looks at them. */
export function listenToPhone(home: Home, closeCard?: () => void) {
  const acts = () => (homeOf(currentUser()) === patrolHome) === (home === patrolHome)
  let warned = false

  function back() {
    const { fullPath } = router.currentRoute.value
    if (/lineDetail|ydxjPerson/.test(fullPath)) return closeCard?.()
    if (!acts() || closeTop()) return
    if (!fullPath.includes(home.slice(1))) return router.back()
    if (warned) return void leaveApp(home).catch(() => {})
    warned = true
    setTimeout(() => (warned = false), 2000)
    toast('再按一次退出')
  }

  const stops = [
    shell.on('ready', () => {
      stops.push(
        shell.on('back', back),
        shell.on('offline', () => acts() && toast('当前网络已断开')),
        shell.on('online', () => acts() && toast('当前网络已恢复')),
      )
    }),
  ]
  return () => stops.forEach((stop) => stop())
}

/** The map home leaves once the tunnel is closed, the patrol home at once. */
async function leaveApp(home: Home) {
  if (home === patrolHome) tell('VPNPlugins', 'closeVPN')
  else await shell.ask('VPNPlugins', 'closeVPN')
  await shell.exitApp()
}
