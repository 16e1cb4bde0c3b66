/**
 * Handles the phone's own events: the back key, and going offline and online.
 *
 * The back key closes the top popup (`popups.ts`), or else goes one screen back. On the map home, the
 * patrollers' home and the login, a second press exits the application.
 */
import { shell, tell } from '@/shell'
import { toast } from './feedback'
import { closeTop } from './popups'
import { back } from './navigation'
import { router } from './router'
import { currentUser, homeOf } from './user'

const currentRoute = () => router.currentRoute.value.name

/** Returns a function that removes the listeners. */
export function listenToPhone() {
  let warned = false

  function onBackKey() {
    if (closeTop()) return
    const home = homeOf(currentUser()) === '/inspectionIndex' ? 'inspectionIndex' : 'Index'
    if (currentRoute() !== home && currentRoute() !== 'Login') return back()
    if (warned) return void exitApp().catch(() => toast.fail('退出失败'))
    warned = true
    setTimeout(() => (warned = false), 2000)
    toast('再按一次退出')
  }

  // The login shows the network state itself.
  const toastOutsideLogin = (message: string) => () => currentRoute() !== 'Login' && toast(message)
  const stops = [
    shell.on('ready', () => {
      stops.push(
        shell.on('back', onBackKey),
        shell.on('offline', toastOutsideLogin('当前网络已断开')),
        shell.on('online', toastOutsideLogin('当前网络已恢复')),
      )
    }),
  ]
  return () => stops.forEach((stop) => stop())
}

/** From the map home it waits for the tunnel to close; from the other screens it exits at once. */
async function exitApp() {
  if (currentRoute() === 'Index') await shell.ask('VPNPlugins', 'closeVPN')
  else tell('VPNPlugins', 'closeVPN')
  await shell.exitApp()
}
