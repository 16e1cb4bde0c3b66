/** The worker behind `browser-database.ts`: for each job it loads the database, runs the statements and saves it. */
import initSqlJs, { type Database } from 'sql.js'
import engine from 'sql.js/dist/sql-wasm-browser.wasm?url'
import type { Job, Row } from './browser-database'

/** What the phone's shell has created in its database */
const schema = `
  CREATE TABLE IF NOT EXISTS vol_info (code TEXT, name TEXT);
  CREATE TABLE IF NOT EXISTS line_info (line_id TEXT, line_name TEXT);
  CREATE TABLE IF NOT EXISTS tower_info (tower_id TEXT, tower_number TEXT, line_id TEXT);
  CREATE TABLE IF NOT EXISTS patrols (
    ins_id TEXT PRIMARY KEY, ins_line_id TEXT, ins_line_name TEXT, ins_tower_id TEXT, ins_tower_name TEXT,
    ins_recode_type TEXT, ins_record_createtime TEXT, ins_recode_dec TEXT, ins_status INTEGER DEFAULT 0,
    longitude TEXT, latitude TEXT, signInAddress TEXT
  );
  CREATE TABLE IF NOT EXISTS photos (
    pic_id TEXT PRIMARY KEY, pic_ins_id TEXT, pic_url TEXT, line_name TEXT, tower_name TEXT, signInAddress TEXT,
    create_time TEXT, pic_status INTEGER DEFAULT 0
  );`

/**
 * Loading begins with the worker, and the jobs share this one promise, so the engine is set up
 * once.
 */
const engineReady = initSqlJs({ locateFile: () => engine })
// Thrown outside the promise, it reaches the page, which then starts another worker.
engineReady.catch((reason) =>
  setTimeout(() => {
    throw reason
  }),
)

// Jobs run in sequence: each starts from what the previous one has saved.
let queue: Promise<unknown> = Promise.resolve()
// A failure is answered as a string, which is how the page tells it from rows. Handling it here
// also keeps the queue fulfilled, so the next job still runs.
onmessage = ({ data, ports: [reply] }: MessageEvent<Job>) => {
  queue = queue
    .then(() => runJob(data))
    .then(
      (rows) => reply.postMessage(rows),
      (reason) => reply.postMessage(String(reason)),
    )
}

async function runJob({ file, statements }: Job): Promise<Row[]> {
  const { Database } = await engineReady
  const files = await storage()
  const bytes = await promised<Uint8Array | undefined>(
    files.transaction('files').objectStore('files').get(file),
  )
  // A file that was not saved before yields undefined, which opens an empty database for the
  // schema to fill.
  const database = new Database(bytes)
  try {
    database.run(schema)
    const [rows, changes] = transact(database, statements)
    // Reading alone changes no rows and skips the export. When a statement throws, this line is
    // not reached and the saved copy stays as it was, which serves as the rollback.
    if (changes) await save(files, file, database.export())
    return rows
  } finally {
    database.close()
    files.close()
  }
}

function transact(database: Database, statements: Job['statements']): [Row[], changes: number] {
  let result: Row[] = []
  database.run('BEGIN')
  // A statement without rows runs once with no values, while an empty list of rows does not run it
  // at all.
  for (const [sql, rows = [[]]] of statements) {
    const statement = database.prepare(sql)
    for (const values of rows) {
      // Cleared before each run, so that just the rows of the last one remain.
      result = []
      statement.bind(values)
      while (statement.step()) result.push(statement.getAsObject() as Row)
      statement.reset()
    }
    statement.free()
  }
  database.run('COMMIT')
  // Counts the rows inserted, updated or deleted since this database was opened; creating the
  // tables adds nothing to it.
  return [result, Number(database.exec('SELECT total_changes()')[0].values[0][0])]
}

async function storage() {
  const request = indexedDB.open('phone', 1)
  request.onupgradeneeded = () => request.result.createObjectStore('files')
  return promised(request)
}

const promised = <T>(request: IDBRequest<T>) =>
  new Promise<T>((resolve, reject) => {
    request.onsuccess = () => resolve(request.result)
    request.onerror = () => reject(request.error)
  })

/**
 * Waits for the transaction to complete, not just for `put`, because the commit can still fail,
 * for example when storage is full. The next job reads only after that.
 */
function save(files: IDBDatabase, file: string, bytes: Uint8Array) {
  const transaction = files.transaction('files', 'readwrite')
  transaction.objectStore('files').put(bytes, file)
  return new Promise<void>((resolve, reject) => {
    transaction.oncomplete = () => resolve()
    transaction.onabort = () => reject(transaction.error)
  })
}
