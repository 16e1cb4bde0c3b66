/**
 * Steering a camera. It turns from a command until that command's stop, so no stop may be missed: it is sent when the
 * finger goes, however it goes, and when the screen gets out of sight; and it is sent again until the service has it.
 */
import { onScopeDispose, shallowReactive, watch } from 'vue'
import { refuses, type RequestOptions } from '@/app/services/backends'
import { toast } from '@/app/services/feedback'
import { HttpFailure, messageOf } from '@/app/services/http'
import { ptzcontrol } from './api'
import { useInSight } from './in-sight'

/** Seconds before each further try of a stop */
const pauses = [1, 2, 4, 8, 15, 30]
const wait = (seconds: number) => new Promise((done) => setTimeout(done, seconds * 1000))

/** No answer at all, or only a gateway's */
const isLost = ({ status }: HttpFailure) => [0, 502, 503, 504].includes(status)
const refused = '云台指令被拒绝'

/** Returns whether the command has reached the service. What the service or the camera has against it is said at once. */
async function send(camera: string, command: string, stop: 0 | 1, how?: RequestOptions) {
  try {
    const answer = await ptzcontrol(camera, command, stop, how)
    // Whoever answers with a page of text is not the service.
    if (!answer || typeof answer !== 'object') return false
    if (refuses(answer)) toast.fail(answer.msg || refused)
    else if (Number(answer.code) === 200 && Number(answer.data?.error) !== 200)
      toast.fail(answer.data?.errorstring)
  } catch (reason) {
    if (!(reason instanceof HttpFailure) || isLost(reason)) return false
    toast.fail(messageOf(reason, refused))
  }
  return true
}

/** One command of one camera, over all the presses of its button. Only the newest stop is repeated. */
function createMovement(camera: string, command: string) {
  let held = false
  /** Counts starts and stops: each takes over from the one before. */
  let turn = 0
  /** The turn of the newest stop that the service has */
  let stopped = 0

  async function start() {
    held = true
    const mine = ++turn
    await send(camera, command, 0)
    // A stop has overtaken this start.
    if (stopped > mine && !held) await stop()
  }

  async function stop() {
    held = false
    const mine = ++turn
    for (const pause of [0, ...pauses]) {
      if (pause) await wait(pause)
      if (mine !== turn) return
      if (await send(camera, command, 1, { keepalive: true, timeout: (3 + pause) * 1000 })) {
        stopped = Math.max(stopped, mine)
        return
      }
    }
    if (mine === turn) toast.fail('云台停止指令未送达，请检查网络')
  }

  return { start, stop }
}

/** By camera and command. They outlive the screen, as a stop that is tried again does. */
const movements = new Map<string, ReturnType<typeof createMovement>>()

/** Starts a movement, and returns the function that ends it. */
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
