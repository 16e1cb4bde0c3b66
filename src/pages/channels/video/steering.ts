/**
 * Steering a camera. It turns from a command until that command's stop, so no stop may be missed: it is sent when the
 * finger goes, however it goes, and when the screen gets out of sight; and it is sent again until the service has it.
 */
import { onScopeDispose, shallowReactive, watch } from 'vue'
import { refuses, type How } from '@/app/services/backends'
import { toast } from '@/app/services/feedback'
import { ptzcontrol } from './api'
import { useInSight } from './in-sight'

/** Seconds before each further try of a stop */
const pauses = [1, 2, 4, 8, 15, 30]
const wait = (seconds: number) => new Promise((done) => setTimeout(done, seconds * 1000))

/** The cameras' commands that a finger is on. They outlive the screen, as a stop that is tried again does. */
const pressed = new Set<string>()

/** Says whether the service has taken the command. What the camera has against it is told to the user. */
async function send(camera: string, command: string, stop: 0 | 1, how?: How) {
  const answer = await ptzcontrol(camera, command, stop, how).catch(() => null)
  if (Number(answer?.code) === 200 && Number(answer?.data?.error) !== 200)
    toast.fail(answer?.data?.errorstring)
  return !refuses(answer)
}

/** Starts a movement, and answers the function that ends it. */
function move(camera: string, command: string) {
  const key = `${camera} ${command}`
  let underWay = true
  const started = send(camera, command, 0).finally(() => (underWay = false))
  pressed.add(key)

  async function stop() {
    for (const pause of [0, ...pauses]) {
      if (pause) await wait(pause)
      // The same button is held again, and brings a stop of its own.
      if (pressed.has(key)) return
      if (await send(camera, command, 1, { keepalive: true, timeout: (3 + pause) * 1000 })) return
    }
    toast.fail('云台停止指令未送达，请检查网络')
  }

  return async () => {
    pressed.delete(key)
    await stop()
    // The stop has overtaken its start, which may reach the camera yet.
    if (underWay) await started.then(stop)
  }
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
