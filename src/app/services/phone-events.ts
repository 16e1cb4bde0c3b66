/**
 * What the phone itself reports while the application runs: its back key, the connection lost and back.
 *
 * The back key closes what lies on top (`layers.ts`), else goes one screen back. Where the user's way begins, on their
 * home and at the login, it leaves the application at the second press.
 */
import { shell, tell } from '@/shell'
import { toast } from './feedback'
import { closeTop } from './layers'
import { back } from './navigation'
import { router } from './router'
import { currentUser, homeOf } from './user'

const shown = () => router.currentRoute.value.name

/** Answers the function that ends the listening. */
export function listenToPhone() {
  let warned = false

  function onBackKey() {
    if (closeTop()) return
    const home = homeOf(currentUser()) === '/inspectionIndex' ? 'inspectionIndex' : 'Index'
    if (shown() !== home && shown() !== 'Login') return back()
    if (warned) return void leaveApp().catch(() => toast.fail('退出失败'))
    warned = true
    setTimeout(() => (warned = false), 2000)
    toast('再按一次退出')
  }

  // The login has a line of its own for the network.
  const say = (words: string) => () => shown() !== 'Login' && toast(words)
  const stops = [
    shell.on('ready', () => {
      stops.push(
        shell.on('back', onBackKey),
        shell.on('offline', say('当前网络已断开')),
        shell.on('online', say('当前网络已恢复')),
      )
    }),
  ]
  return () => stops.forEach((stop) => stop())
}

/** The map home is left once the tunnel is closed, the others at once. */
async function leaveApp() {
  if (shown() === 'Index') await shell.ask('VPNPlugins', 'closeVPN')
  else tell('VPNPlugins', 'closeVPN')
  await shell.exitApp()
}
