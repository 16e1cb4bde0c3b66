/**
 * What the phone itself reports while the application runs: its back key, the connection lost and back.
 *
 * The two homes listen, each for as long as it exists, but only one acts: patrol staff have the patrol home's rule,
 * everybody else the map home's. Who is signed in counts at the press, not who was when the home was built.
 */
import { shell, tell } from '@/shell'
import { toast } from './feedback'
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
    if (!acts() || closeOverlay()) return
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

/** Closes the popup or dialog that lies on top, as a "no", and says whether there was one. */
function closeOverlay() {
  const [top] = [...document.querySelectorAll<HTMLElement>('.van-overlay:not(.van-fade-leave-active)')]
    .filter((overlay) => overlay.getClientRects().length)
    .sort((a, b) => Number(b.style.zIndex) - Number(a.style.zIndex))
  // A dialog takes no tap beside it.
  const no = top?.nextElementSibling?.querySelector<HTMLElement>('.van-dialog__cancel, .van-dialog__confirm')
  const way = no ?? top
  way?.click()
  return Boolean(top)
}

/** The map home leaves once the tunnel is closed, the patrol home at once. */
async function leaveApp(home: Home) {
  if (home === patrolHome) tell('VPNPlugins', 'closeVPN')
  else await shell.ask('VPNPlugins', 'closeVPN')
  await shell.exitApp()
}
