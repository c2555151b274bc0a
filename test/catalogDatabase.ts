// The catalogue's database in this process, behind the same calls as on the TV.

import Database from 'better-sqlite3'
import { sqlDatabaseOver } from '../src/catalog/db/database'
import type { CatalogDatabaseModule, SqlValue } from '../src/platform/native'

/** In memory, unless a file is named. */
export function openTestDatabase(file = ':memory:') {
  const sqlite = new Database(file)
  sqlite.pragma('journal_mode = WAL')
  sqlite.pragma('synchronous = NORMAL')
  const native = catalogDatabaseModule(sqlite)
  return { sqlite, native, db: sqlDatabaseOver(native), close: () => sqlite.close() }
}

function catalogDatabaseModule(sqlite: Database.Database): CatalogDatabaseModule {
  const prepared = new Map<string, Database.Statement<unknown[]>>()
  const statement = (sql: string) => {
    let made = prepared.get(sql)
    if (!made) {
      made = sqlite.prepare(sql)
      prepared.set(sql, made)
    }
    return made
  }
  const runAll = sqlite.transaction(
    (sqls: string[], sqlIndex: number[], paramLists: SqlValue[][], types: string[]): void => {
      const statements = sqls.map(statement)
      sqlIndex.forEach((index, i) => {
        statements[index]?.run(bound(paramLists[i] ?? [], types[i] ?? ''))
      })
    },
  )
  return {
    async exec(statements) {
      for (const sql of statements) sqlite.exec(sql)
      prepared.clear()
    },
    async all(sql, params, types) {
      const query = statement(sql)
      return {
        columns: query.columns().map(({ name }) => name),
        rows: query.raw().all(bound(params, types)) as SqlValue[][],
      }
    },
    async batch(sqls, sqlIndex, paramLists, types) {
      runAll(sqls, sqlIndex, paramLists, types)
    },
  }
}

/** Whole numbers go in as integers: as doubles they would not take part in the database's bit operators. */
function bound(params: readonly SqlValue[], types: string): unknown[] {
  return params.map((value, i) => (types[i] === 'i' ? BigInt(value as number) : value))
}
