/** A live FLV stream in a video element. It runs only while it is visible, and a failure keeps its error message. */
import { ref, watch, type Ref } from 'vue'
import { useInSight } from './in-sight'
import { abortableLoader } from './stream-loader'

/** How long the stream may buffer, at the start or later */
const timeoutMs = 15_000

/** Steering needs low latency: playback that has fallen behind catches up. */
const lowLatency = {
  enableStashBuffer: false,
  liveSync: true,
  liveBufferLatencyChasing: true,
  liveBufferLatencyMaxLatency: 4,
  liveBufferLatencyMinRemain: 1,
  autoCleanupSourceBuffer: true,
}

export function useStream(url: string, video: Readonly<Ref<HTMLVideoElement | null>>) {
  const inSight = useInSight()
  const waiting = ref(true)
  const failure = ref('')

  /** Plays until `signal` is aborted. */
  async function play(element: HTMLVideoElement, signal: AbortSignal) {
    const failWith = (message: string) => () => {
      if (!signal.aborted) failure.value ||= message
    }
    const onAbort = (run: () => void) => signal.addEventListener('abort', run)

    let timer: ReturnType<typeof setTimeout> | undefined
    function setWaiting(isWaiting: boolean) {
      waiting.value = isWaiting
      clearTimeout(timer)
      if (isWaiting) timer = setTimeout(failWith('视频连接超时'), timeoutMs)
    }
    setWaiting(true)
    onAbort(() => clearTimeout(timer))
    element.addEventListener('waiting', () => setWaiting(true), { signal })
    element.addEventListener('playing', () => setWaiting(false), { signal })
    element.addEventListener('error', failWith('视频无法播放'), { signal })
    // The phone pauses it for a call, or when earphones are pulled out. Whether the sound goes on is up to the user.
    element.addEventListener('pause', failWith('视频已暂停'), { signal })

    try {
      const { default: mpegts } = await import('mpegts.js')
      if (signal.aborted) return
      mpegts.LoggingControl.enableAll = false
      const customLoader = /^wss?:/.test(url) ? undefined : abortableLoader(mpegts, signal)
      const player = mpegts.createPlayer({ type: 'flv', isLive: true, url }, { ...lowLatency, customLoader })
      // What the player has queued for itself must run first: it would fail on a player that is gone.
      onAbort(() => queueMicrotask(() => player.destroy()))
      player.on(mpegts.Events.ERROR, (kind) =>
        failWith(kind === mpegts.ErrorTypes.NETWORK_ERROR ? '视频连接失败' : '视频无法播放')(),
      )
      player.on(mpegts.Events.LOADING_COMPLETE, failWith('视频已中断'))
      player.attachMediaElement(element)
      player.load()
      await element.play().catch((reason: DOMException) => {
        if (reason.name !== 'NotAllowedError') throw reason
        // A web view that blocks autoplay with sound still shows the picture.
        element.muted = true
        return element.play()
      })
    } catch {
      failWith('视频无法播放')()
    }
  }

  watch(
    () => inSight.value && !failure.value && video.value,
    (element, _before, onCleanup) => {
      if (!element) return
      const playing = new AbortController()
      onCleanup(() => playing.abort())
      void play(element, playing.signal)
    },
  )

  function again() {
    failure.value = ''
  }

  return { waiting, failure, again }
}
