/** An endless live FLV stream: a short recording in a loop, with increasing timestamps. */
import recording from './recording'

/** In bytes; the file header includes the first "previous tag size" field. */
const [fileHeaderSize, tagHeaderSize] = [13, 11]
/** Milliseconds that a viewer gets at once, as from a relay's buffer */
const bufferedMs = 1500

function parseRecording() {
  const file = Uint8Array.from(atob(recording), (letter) => letter.charCodeAt(0))
  const view = new DataView(file.buffer)
  const tags: Uint8Array[] = []
  for (let at = fileHeaderSize; at < file.length; at += tags.at(-1)!.length)
    tags.push(file.subarray(at, at + tagHeaderSize + (view.getUint32(at) & 0xffffff) + 4))
  const ofPacket = (kind: number) => tags.filter((tag) => tag[0] === 9 && tag[tagHeaderSize + 1] === kind)
  return { head: [file.subarray(0, fileHeaderSize), ...ofPacket(0)], frames: ofPacket(1) }
}

/** A copy of a tag with another timestamp; FLV stores its highest byte last. */
function withTimestamp(tag: Uint8Array, time: number) {
  const copy = tag.slice()
  copy.set([time >> 16, time >> 8, time, time >> 24], 4)
  return copy
}

const framesPerSecond = 10

/** Each frame is sent when it is due, and only when the one before was taken: nothing runs on without a viewer. */
export function liveStream() {
  const { head, frames } = parseRecording()
  const start = Date.now() - bufferedMs
  let sent = 0
  return new ReadableStream<Uint8Array>({
    start: (stream) => head.forEach((part) => stream.enqueue(part.slice())),
    async pull(stream) {
      const time = (sent * 1000) / framesPerSecond
      const early = start + time - Date.now()
      if (early > 0) await new Promise((resolve) => setTimeout(resolve, early))
      stream.enqueue(withTimestamp(frames[sent++ % frames.length], time))
    },
  })
}
