/** PDF documents. The engine is heavy: it is imported when there is a document to show. */
import { getDocument, GlobalWorkerOptions } from 'pdfjs-dist/legacy/build/pdf.mjs'
import worker from 'pdfjs-dist/legacy/build/pdf.worker.mjs?worker&url'

GlobalWorkerOptions.workerSrc = worker

/** Character maps for documents without embedded fonts, and decoders for scanned ones. Each is fetched when needed. */
const assetUrls = import.meta.glob<string>(
  ['/node_modules/pdfjs-dist/cmaps/*.bcmap', '/node_modules/pdfjs-dist/wasm/*.wasm'],
  { query: '?url&no-inline', import: 'default', eager: true },
)

async function fetchAsset(filename: string) {
  const path = Object.keys(assetUrls).find((path) => path.endsWith(`/${filename}`))
  const response = path && (await fetch(assetUrls[path]))
  if (!response || !response.ok) throw new Error(`no ${filename}`)
  return new Uint8Array(await response.arrayBuffer())
}

/** How long a download may make no progress before it fails */
const stallTimeoutMs = 30_000

/**
 * Starts loading a document: `promise` resolves with it, or rejects if the download stalls; `destroy` releases it. If a
 * character map fails to load, the engine renders the page without that text, and `onTextMissing` is called.
 */
export function openDocument(url: string, onTextMissing = () => {}) {
  class AssetLoader {
    fetch = ({ filename }: { filename: string }) =>
      fetchAsset(filename).catch((reason: unknown) => {
        if (filename.endsWith('.bcmap')) onTextMissing()
        throw reason
      })
  }
  const loading = getDocument({ url, BinaryDataFactory: AssetLoader })
  const stalled = new Promise<never>((_, reject) => {
    let timer: ReturnType<typeof setTimeout>
    loading.onProgress = () => {
      clearTimeout(timer)
      timer = setTimeout(() => reject(new Error('the document stopped coming')), stallTimeoutMs)
    }
    loading.onProgress()
  })
  return { promise: Promise.race([loading.promise, stalled]), destroy: () => loading.destroy() }
}
