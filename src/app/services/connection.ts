/** The phone's way to the services: its network, watched, and the VPN tunnel, connected again when it is needed. */
import { GLOBAL } from '@/api/global_variable'
import { pollShell, shell, tell } from '@/shell'
import { toast } from './feedback'

/** Tells every second which network the phone has and whether it is connected. Answers a function that ends it. */
export const watchNetwork = (decide: (kind: 'wifi' | '移动网络', connected: boolean) => void) =>
  pollShell(
    1000,
    () => shell.ask('VPNPlugins', 'network'),
    (answer) => {
      if (!answer) return
      const [type, mobile, wifi] = answer.split(',')
      if (type === '1') decide('wifi', wifi === 'true')
      else decide('移动网络', mobile === 'true')
    },
  )

const readyText = 'VPN初始化成功，点击登录按钮登录'

/**
 * Asks for the tunnel once and reports every second how it stands, until it is ready or has failed. Answers a function
 * that ends the reports earlier.
 */
export function connectVpn(
  [user, password]: readonly [user: string, password: string],
  report: (outcome: 'ready' | 'waiting' | 'failed', message: string) => void,
) {
  tell('VPNPlugins', 'connectVPNUsernameAndPassword', user, password)
  const stop = pollShell(
    1000,
    () => shell.ask('VPNPlugins', 'getMessage'),
    (answer) => {
      const [well, message = ''] = String(answer ?? '').split(',')
      const outcome = well !== 'true' ? 'failed' : message === readyText ? 'ready' : 'waiting'
      if (outcome !== 'waiting') stop()
      report(outcome, message)
    },
  )
  return stop
}

/** "刷新" on a home: connects the tunnel again, then reloads. A second tap replaces the first. */
export function vpnRefresh(reload?: () => void) {
  let stop = () => {}
  return () => {
    stop()
    stop = connectVpn(GLOBAL.vpnAccount, (outcome) => {
      if (outcome === 'ready') reload?.()
      if (outcome === 'failed') toast.fail('VPN重连失败')
    })
  }
}
