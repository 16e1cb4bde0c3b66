/**
 * Steering a camera. It turns from a command until that command's stop, so no stop may be missed: it is sent when the
 * press ends, however it ends, and when the screen is hidden; and it is repeated until the camera has accepted it.
 */
import { onScopeDispose, shallowReactive, watch } from 'vue'
import { refuses } from '@/app/services/backends'
import { toast } from '@/app/services/feedback'
import { HttpFailure, isUnanswered, messageOf, Refusal } from '@/app/services/http'
import { ptzcontrol } from './api'
import { useInSight } from './in-sight'

/** The longest pause between two tries of a stop, in seconds; the first is one second. */
const longestPause = 30
const wait = (seconds: number) => new Promise((done) => setTimeout(done, seconds * 1000))

/** Rejects unless the camera has accepted the command. */
async function send(...command: Parameters<typeof ptzcontrol>) {
  const answer = await ptzcontrol(...command)
  // A response that is not JSON does not come from the service.
  if (!answer || typeof answer !== 'object') throw new HttpFailure('')
  if (refuses(answer)) throw new Refusal(answer.msg)
  if (Number(answer.data?.error ?? 200) !== 200) throw new Refusal(answer.data?.errorstring)
}

/** Says why a command was refused. One that was lost on the way says nothing. */
function tell(reason: unknown) {
  const isLost = reason instanceof HttpFailure && [0, 502, 503, 504].includes(reason.status)
  if (!isLost) toast.fail(messageOf(reason, '云台指令被拒绝'))
}

/** One command of one camera, over all the presses of its button. Only the latest stop is repeated. */
function createMovement(camera: string, command: string) {
  let held = false
  /** Sequence number of the latest start or stop, which supersedes the earlier ones */
  let latestSeq = 0
  /** The starts that the camera may still follow: not refused, and without an accepted stop */
  const starts = new Set<number>()

  async function start() {
    held = true
    const seq = ++latestSeq
    starts.add(seq)
    try {
      await send(camera, command, 0)
    } catch (reason) {
      tell(reason)
      if (!isUnanswered(reason)) return void starts.delete(seq)
    }
    if (starts.has(seq)) return
    // A stop has overtaken this start.
    starts.add(seq)
    if (!held) await stop()
  }

  async function stop() {
    held = false
    const seq = ++latestSeq
    for (let tries = 1, pause = 0; seq === latestSeq; tries++) {
      try {
        await send(camera, command, 1, { keepalive: true, timeout: (3 + pause) * 1000 })
        for (const start of starts) if (start < seq) starts.delete(start)
        return
      } catch (reason) {
        if (tries === 1) tell(reason)
        if (!starts.size) return
        if (tries === 2 && seq === latestSeq) toast.fail('停止指令尚未确认，摄像头可能仍在转动')
      }
      pause = Math.min(2 * pause || 1, longestPause)
      await wait(pause)
    }
  }

  return { start, stop }
}

/** By camera and command. They outlive the screen, as the retries of a stop do. */
const movements = new Map<string, ReturnType<typeof createMovement>>()

/** Starts a movement, and returns a function that stops it. */
function move(camera: string, command: string) {
  const key = `${camera} ${command}`
  const movement = movements.get(key) ?? createMovement(camera, command)
  movements.set(key, movement)
  void movement.start()
  return movement.stop
}

/** Without a `camera` the buttons follow the finger and send nothing. */
export function useSteering(camera: () => string | undefined) {
  const held = shallowReactive(new Map<string, (() => unknown) | undefined>())

  function press(command: string) {
    const id = camera()
    if (!held.has(command)) held.set(command, id ? move(id, command) : undefined)
  }
  function release(command: string) {
    held.get(command)?.()
    held.delete(command)
  }
  const releaseAll = () => [...held.keys()].forEach(release)

  watch([useInSight(), camera], releaseAll, { flush: 'sync' })
  onScopeDispose(releaseAll)

  return { press, release, isHeld: (command: string) => held.has(command) }
}
