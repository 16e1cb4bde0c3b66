import type Mpegts from 'mpegts.js'

/**
 * Fetches a stream for the player, and closes the connection as soon as `signal` is aborted. The player's own loader
 * closes it only when the next bytes come, so a silent stream would keep one of the six that a host is allowed.
 */
export const abortableLoader = ({ BaseLoader, LoaderErrors }: typeof Mpegts, signal: AbortSignal) =>
  class extends BaseLoader {
    constructor() {
      super('abortable-fetch')
    }

    async open({ url }: { url: string }) {
      try {
        const response = await fetch(url, { signal })
        if (!response.ok) throw new Error(`status ${response.status}`)
        const reader = response.body!.getReader()
        let received = 0
        for (let part = await reader.read(); !part.done; part = await reader.read()) {
          // Bytes that were read just before the end would reach a player that is gone.
          if (signal.aborted) return
          const start = received
          received += part.value.length
          this.onDataArrival(part.value.slice().buffer, start, received)
        }
        this.onComplete(0, received - 1)
      } catch (reason) {
        // The library's types expect the whole enum of errors where it takes one member.
        if (!signal.aborted) this.onError(LoaderErrors.EXCEPTION as never, { code: -1, msg: String(reason) })
      }
    }

    /** Nothing to do: `signal` aborts the fetch. */
    abort() {}
  }
