/**
 * The reference lists that the phone keeps for work without a connection. The shell provides their tables and reads
 * them; here they are only filled. A table changes in one transaction, only for a list that has arrived, so it is never
 * empty in the field and never holds half a list or a row twice.
 */
import { shell, withTimeout, type DatabaseFile, type SqlValue, type Statement } from '@/shell'

const database: DatabaseFile = { name: 'OffRecord.db', location: 'default', provider: 'system' }

const shellReady = () => new Promise<void>((resolve) => void shell.on('ready', resolve))

const change = (statements: Statement[]) =>
  withTimeout(
    60_000,
    shellReady().then(() => shell.transaction(database, statements)),
  )

const inserts = {
  vol_info: 'INSERT INTO vol_info VALUES (?,?)',
  line_info: 'INSERT INTO line_info VALUES (?,?)',
  tower_info: 'INSERT INTO tower_info VALUES (?,?,?)',
}
export type ReferenceTable = keyof typeof inserts

export const fillTable = (table: ReferenceTable, rows: SqlValue[][]) =>
  change([[`delete from ${table}`], [inserts[table], rows]])
