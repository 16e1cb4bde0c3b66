/** A live FLV stream without an end: a short recording, over and over, its times running on. */
import recording from './recording'

/** The file's head with the size of the tag before the first, and the head of a tag */
const [fileHead, tagHead] = [13, 11]
/** Milliseconds that a viewer gets at once, as from a relay's store */
const stored = 1500

function parts() {
  const file = Uint8Array.from(atob(recording), (letter) => letter.charCodeAt(0))
  const view = new DataView(file.buffer)
  const tags: Uint8Array[] = []
  for (let at = fileHead; at < file.length; at += tags.at(-1)!.length)
    tags.push(file.subarray(at, at + tagHead + (view.getUint32(at) & 0xffffff) + 4))
  const ofPacket = (kind: number) => tags.filter((tag) => tag[0] === 9 && tag[tagHead + 1] === kind)
  return { head: [file.subarray(0, fileHead), ...ofPacket(0)], frames: ofPacket(1) }
}

/** A copy of a tag for another time, whose highest byte comes last */
function stamped(tag: Uint8Array, time: number) {
  const copy = tag.slice()
  copy.set([time >> 16, time >> 8, time, time >> 24], 4)
  return copy
}

const framesPerSecond = 10

/** Each frame is sent when it is due, and only when the one before was taken: nothing runs on without a viewer. */
export function liveStream() {
  const { head, frames } = parts()
  const start = Date.now() - stored
  let sent = 0
  return new ReadableStream<Uint8Array>({
    start: (stream) => head.forEach((part) => stream.enqueue(part.slice())),
    async pull(stream) {
      const time = (sent * 1000) / framesPerSecond
      const early = start + time - Date.now()
      if (early > 0) await new Promise((due) => setTimeout(due, early))
      stream.enqueue(stamped(frames[sent++ % frames.length], time))
    },
  })
}
