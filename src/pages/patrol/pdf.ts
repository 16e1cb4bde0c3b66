/** PDF documents. The engine is heavy: it is imported when there is a document to show. */
import { getDocument, GlobalWorkerOptions } from 'pdfjs-dist/legacy/build/pdf.mjs'
import worker from 'pdfjs-dist/legacy/build/pdf.worker.mjs?worker&url'

GlobalWorkerOptions.workerSrc = worker

/** For documents that do not bring their Chinese fonts, and for scanned ones */
const parts = import.meta.glob<string>(
  ['/node_modules/pdfjs-dist/cmaps/*GB*.bcmap', '/node_modules/pdfjs-dist/wasm/*.wasm'],
  { query: '?url&no-inline', import: 'default', eager: true },
)

class Parts {
  async fetch({ filename }: { filename: string }) {
    const path = Object.keys(parts).find((path) => path.endsWith(`/${filename}`))
    if (!path) throw new Error(`no ${filename}`)
    return new Uint8Array(await (await fetch(parts[path])).arrayBuffer())
  }
}

/** Milliseconds without any news, after which a document is given up */
const patience = 30_000

/** A document on its way: `promise` brings it, `destroy` ends it. One that stops coming has failed. */
export function openDocument(url: string) {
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
