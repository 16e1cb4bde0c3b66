/**
 * The phone's SQLite in a plain browser: the same engine as WebAssembly, in a worker. A database is saved to IndexedDB
 * after every transaction, so it survives a reload, and several tabs see the same one.
 */
import type { SqlValue, Statement } from './services'

export interface Job {
  file: string
  statements: Statement[]
}
export type Row = Record<string, SqlValue>

let worker: Worker | undefined

function startWorker() {
  const started = new Worker(new URL('./browser-database.worker.ts', import.meta.url), { type: 'module' })
  // Its files were not loaded. The next job starts another one.
  started.addEventListener('error', () => {
    worker = undefined
    window.dispatchEvent(new Event('vite:preloadError'))
  })
  return started
}

/** Runs statements in one transaction and resolves with the rows of the last one. */
export function run(file: string, statements: Statement[]) {
  worker ??= startWorker()
  const { port1: answer, port2: reply } = new MessageChannel()
  worker.postMessage({ file, statements } satisfies Job, [reply])
  return new Promise<Row[]>((resolve, reject) => {
    worker!.addEventListener('error', () => reject(new Error('the database is not available')))
    answer.onmessage = ({ data }: MessageEvent<Row[] | string>) => {
      answer.close()
      if (typeof data === 'string') reject(new Error(data))
      else resolve(data)
    }
  })
}
