import { existsSync, rmSync } from 'node:fs'
import Database from 'better-sqlite3'

const BUSY_MS = 60_000

/** Leaves a file that can be opened. All in it can be loaded again, while a damaged one would fail for ever. */
export function prepareDatabaseFile(path: string) {
  if (existsSync(damageMark(path))) removeFiles(path)
  try {
    connectDatabase(path).close()
  } catch (error) {
    if (!isDamage(error)) throw error
    removeFiles(path)
    connectDatabase(path).close()
  }
}

export function connectDatabase(path: string): Database.Database {
  const database = new Database(path, { timeout: BUSY_MS })
  try {
    database.pragma('journal_mode = WAL')
    // A killed process loses nothing this way; only a power cut may cost the last batches, never the file.
    database.pragma('synchronous = NORMAL')
    return database
  } catch (error) {
    database.close()
    throw error
  }
}

/** Stands beside a file in which damage was met, so that the next start makes it anew. */
export function damageMark(path: string): string {
  return `${path}.damaged`
}

export function isDamage(error: unknown): boolean {
  return error instanceof Database.SqliteError && /^SQLITE_(CORRUPT|NOTADB)/.test(error.code)
}

function removeFiles(path: string) {
  for (const file of [path, `${path}-wal`, `${path}-shm`, damageMark(path)]) rmSync(file, { force: true })
}
