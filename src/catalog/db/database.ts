// The TV's SQLite database as the stores use it: typed parameters, rows as records, and many statements in one call.

import type { CatalogDatabaseModule, SqlValue } from '../../platform/native'
import { sqlStatements } from './statements'

export type { SqlValue } from '../../platform/native'
export type Row = Record<string, SqlValue>
export type Statement = { sql: string; params?: readonly SqlValue[] }

export type SqlDatabase = {
  /** Runs the statements of a script, one after another. */
  exec(script: string): Promise<void>
  all(sql: string, params?: readonly SqlValue[]): Promise<Row[]>
  /** All of the statements or none. */
  batch(statements: readonly Statement[]): Promise<void>
}

export function sqlDatabaseOver(native: CatalogDatabaseModule): SqlDatabase {
  return {
    async exec(script) {
      const statements = sqlStatements(script)
      if (statements.length > 0) await native.exec(statements)
    },

    async all(sql, params = []) {
      const { columns, rows } = await native.all(sql, [...params], sqlTypes(params))
      return rows.map(values => {
        const row: Row = {}
        columns.forEach((column, i) => {
          row[column] = values[i] ?? null
        })
        return row
      })
    },

    // Each text is sent once, however many statements share it: a catalogue is written with a dozen texts.
    async batch(statements) {
      if (statements.length === 0) return
      const indexes = new Map<string, number>()
      const sqlIndex: number[] = []
      const paramLists: SqlValue[][] = []
      const types: string[] = []
      for (const { sql, params = [] } of statements) {
        let index = indexes.get(sql)
        if (index === undefined) {
          index = indexes.size
          indexes.set(sql, index)
        }
        sqlIndex.push(index)
        paramLists.push(params as SqlValue[])
        types.push(sqlTypes(params))
      }
      await native.batch([...indexes.keys()], sqlIndex, paramLists, types)
    },
  }
}

/** One letter a parameter. Checked here, since a value of another type would be stored as something else in silence. */
export function sqlTypes(params: readonly unknown[]): string {
  let types = ''
  for (const value of params) types += typeLetter(value)
  return types
}

function typeLetter(value: unknown): string {
  if (typeof value === 'string') return 't'
  if (value === null) return 'n'
  if (typeof value !== 'number' || !Number.isFinite(value)) {
    throw new TypeError('catalog database: a parameter must be text, a finite number or null')
  }
  if (!Number.isInteger(value)) return 'r'
  if (Number.isSafeInteger(value)) return 'i'
  throw new RangeError('catalog database: a whole number beyond ±(2^53 - 1) has no exact binding')
}

/** A short word for a database failure, safe to report. */
export function catalogErrorKind(error: unknown): string {
  const { code, name } = (error ?? {}) as { code?: unknown; name?: unknown }
  if (typeof code === 'string' && /^catalog_database(?:\.[A-Za-z0-9_]{1,64})?$/.test(code)) return code
  return name === 'Error' || name === 'TypeError' || name === 'RangeError' ? name : 'unknown'
}
