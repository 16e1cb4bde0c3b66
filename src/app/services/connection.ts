/** Watches the phone's network, and reconnects the VPN tunnel through which the services are reached. */
import { GLOBAL } from '@/api/global_variable'
import { pollShell, shell, tell } from '@/shell'
import { toast } from './feedback'

/** Reports the kind of network and whether it is connected, every second. Returns a function that stops it. */
export const watchNetwork = (listener: (kind: 'wifi' | '移动网络', connected: boolean) => void) =>
  pollShell(
    1000,
    () => shell.ask('VPNPlugins', 'network'),
    (answer) => {
      if (!answer) return
      const [type, mobile, wifi] = answer.split(',')
      if (type === '1') listener('wifi', wifi === 'true')
      else listener('移动网络', mobile === 'true')
    },
  )

const readyText = 'VPN初始化成功，点击登录按钮登录'

/**
 * Connects the tunnel and reports its state every second, until it is ready or has failed. Returns a function that
 * stops the reports earlier.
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
      const [ok, message = ''] = String(answer ?? '').split(',')
      const progress = message === readyText ? 'ready' : 'waiting'
      const outcome = ok === 'true' ? progress : 'failed'
      if (outcome !== 'waiting') stop()
      report(outcome, message)
    },
  )
  return stop
}

/** Returns the handler of a home's "刷新": it reconnects the tunnel, then reloads. A second tap replaces the first. */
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
