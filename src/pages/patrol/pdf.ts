/** PDF documents. The engine is heavy: it is imported when there is a document to show. */
import { getDocument, GlobalWorkerOptions } from 'pdfjs-dist/legacy/build/pdf.mjs'
import worker from 'pdfjs-dist/legacy/build/pdf.worker.mjs?worker&url'

GlobalWorkerOptions.workerSrc = worker

/** For documents that do not bring their fonts, in whichever ordering, and for scanned ones. Each is fetched when needed. */
const parts = import.meta.glob<string>(
  ['/node_modules/pdfjs-dist/cmaps/*.bcmap', '/node_modules/pdfjs-dist/wasm/*.wasm'],
  { query: '?url&no-inline', import: 'default', eager: true },
)

async function fetchPart(filename: string) {
  const path = Object.keys(parts).find((path) => path.endsWith(`/${filename}`))
  const answer = path && (await fetch(parts[path]))
  if (!answer || !answer.ok) throw new Error(`no ${filename}`)
  return new Uint8Array(await answer.arrayBuffer())
}

/** Milliseconds without any news, after which a document is given up */
const patience = 30_000

/**
 * A document on its way: `promise` brings it, `destroy` ends it. One that stops coming has failed. Where a character
 * map can't be had, the engine draws the page without that text: `textMissing` hears of it.
 */
export function openDocument(url: string, textMissing = () => {}) {
  class Parts {
    fetch = ({ filename }: { filename: string }) =>
      fetchPart(filename).catch((reason: unknown) => {
        if (filename.endsWith('.bcmap')) textMissing()
        throw reason
      })
  }
  const loading = getDocument({ url, BinaryDataFactory: Parts })
  const silence = new Promise<never>((_, fail) => {
    let timer: ReturnType<typeof setTimeout>
    loading.onProgress = () => {
      clearTimeout(timer)
      timer = setTimeout(() => fail(new Error('the document stopped coming')), patience)
    }
    loading.onProgress()
  })
  return { promise: Promise.race([loading.promise, silence]), destroy: () => loading.destroy() }
}
