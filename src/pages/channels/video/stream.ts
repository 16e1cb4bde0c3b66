/** A live FLV stream in a video element. It runs only while somebody can see it, and a failure keeps its words. */
import { ref, watch, type Ref } from 'vue'
import { useInSight } from './in-sight'
import { abortableLoader } from './stream-loader'

/** Milliseconds for which the picture may keep somebody waiting, at first or in between */
const patience = 15_000

/** Who steers must see what is happening now: a picture that has fallen behind catches up. */
const live = {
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

  /** Plays until `ended` is aborted. */
  async function play(element: HTMLVideoElement, ended: AbortSignal) {
    const fail = (words: string) => () => ended.aborted || (failure.value ||= words)
    const atEnd = (run: () => void) => ended.addEventListener('abort', run)

    let timer: ReturnType<typeof setTimeout> | undefined
    function setWaiting(now: boolean) {
      waiting.value = now
      clearTimeout(timer)
      if (now) timer = setTimeout(fail('视频连接超时'), patience)
    }
    setWaiting(true)
    atEnd(() => clearTimeout(timer))
    element.addEventListener('waiting', () => setWaiting(true), { signal: ended })
    element.addEventListener('playing', () => setWaiting(false), { signal: ended })
    element.addEventListener('error', fail('视频无法播放'), { signal: ended })
    // The phone pauses it for a call, or when earphones are pulled out. Whether the sound goes on is up to the user.
    element.addEventListener('pause', fail('视频已暂停'), { signal: ended })

    try {
      const { default: mpegts } = await import('mpegts.js')
      if (ended.aborted) return
      mpegts.LoggingControl.enableAll = false
      const customLoader = /^wss?:/.test(url) ? undefined : abortableLoader(mpegts, ended)
      const player = mpegts.createPlayer({ type: 'flv', isLive: true, url }, { ...live, customLoader })
      // What the player has queued for itself must run first: it would fail on a player that is gone.
      atEnd(() => queueMicrotask(() => player.destroy()))
      player.on(mpegts.Events.ERROR, (kind) =>
        fail(kind === mpegts.ErrorTypes.NETWORK_ERROR ? '视频连接失败' : '视频无法播放')(),
      )
      player.on(mpegts.Events.LOADING_COMPLETE, fail('视频已中断'))
      player.attachMediaElement(element)
      player.load()
      await element.play().catch((reason: DOMException) => {
        if (reason.name !== 'NotAllowedError') throw reason
        // A web view that starts no sound by itself still shows the picture.
        element.muted = true
        return element.play()
      })
    } catch {
      fail('视频无法播放')()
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

  return { waiting, failure, again: () => void (failure.value = '') }
}
