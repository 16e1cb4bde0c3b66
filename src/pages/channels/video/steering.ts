/**
 * Steering a camera. It turns from a command until that command's stop, so no stop may be missed: it is sent when the
 * press ends, however it ends, and when the screen is hidden; and it is retried until the service has received it.
 */
import { onScopeDispose, shallowReactive, watch } from 'vue'
import { refuses, type RequestOptions } from '@/app/services/backends'
import { toast } from '@/app/services/feedback'
import { HttpFailure, isAccepted, messageOf } from '@/app/services/http'
import { ptzcontrol } from './api'
import { useInSight } from './in-sight'

/** Seconds before each retry of a stop */
const retryDelays = [1, 2, 4, 8, 15, 30]
const wait = (seconds: number) => new Promise((done) => setTimeout(done, seconds * 1000))

/** No response at all, or only a gateway's error */
const isLost = ({ status }: HttpFailure) => [0, 502, 503, 504].includes(status)
const refusedMessage = '云台指令被拒绝'

/** Returns whether the command has reached the service. An error of the service or the camera is shown at once. */
async function send(camera: string, command: string, stop: 0 | 1, requestOptions?: RequestOptions) {
  try {
    const answer = await ptzcontrol(camera, command, stop, requestOptions)
    // A response that is not JSON does not come from the service.
    if (!answer || typeof answer !== 'object') return false
    if (refuses(answer)) toast.fail(answer.msg || refusedMessage)
    else if (isAccepted(answer) && Number(answer.data?.error) !== 200) toast.fail(answer.data?.errorstring)
  } catch (reason) {
    if (!(reason instanceof HttpFailure) || isLost(reason)) return false
    toast.fail(messageOf(reason, refusedMessage))
  }
  return true
}

/** One command of one camera, over all the presses of its button. Only the latest stop is retried. */
function createMovement(camera: string, command: string) {
  let held = false
  /** Sequence number of the latest start or stop, which supersedes the earlier ones */
  let latestSeq = 0
  /** Sequence number of the latest stop that the service has received */
  let stoppedSeq = 0

  async function start() {
    held = true
    const seq = ++latestSeq
    await send(camera, command, 0)
    // A stop has overtaken this start.
    if (stoppedSeq > seq && !held) await stop()
  }

  async function stop() {
    held = false
    const seq = ++latestSeq
    for (const delay of [0, ...retryDelays]) {
      if (delay) await wait(delay)
      if (seq !== latestSeq) return
      if (await send(camera, command, 1, { keepalive: true, timeout: (3 + delay) * 1000 })) {
        stoppedSeq = Math.max(stoppedSeq, seq)
        return
      }
    }
    if (seq === latestSeq) toast.fail('云台停止指令未送达，请检查网络')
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
