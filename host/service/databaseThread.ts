// One connection to the catalogue database, on a thread of its own: building an index takes seconds.

import { writeFileSync } from 'node:fs'
import { type MessagePort, parentPort, workerData } from 'node:worker_threads'
import Database from 'better-sqlite3'
import { connectDatabase, damageMark, isDamage } from './databaseFile'
import {
  type DatabaseCall,
  decodeCall,
  encodeAnswer,
  encodeFailure,
  type SqlAnswer,
  type SqlValue,
} from './databaseFrames'

const { path } = workerData as { path: string }
const MOST_STATEMENTS = 500

const database = connectDatabase(path)
const statements = new Map<string, Database.Statement<unknown[]>>()
const begin = database.prepare('BEGIN IMMEDIATE')
const commit = database.prepare('COMMIT')
const rollback = database.prepare('ROLLBACK')

parentPort?.on('message', (page: MessagePort) => {
  page.on('message', (request: Uint8Array) => {
    const { id, call } = decodeCall(request)
    let answer: Uint8Array<ArrayBuffer>
    try {
      answer = encodeAnswer(id, answerTo(call))
    } catch (error) {
      answer = encodeFailure(id, failureOf(error))
    }
    page.postMessage(answer, [answer.buffer])
  })
})
parentPort?.postMessage('ready')

function answerTo(call: DatabaseCall): SqlAnswer | null {
  switch (call.kind) {
    case 'exec':
      for (const sql of call.statements) database.exec(sql)
      return null
    case 'all': {
      const statement = prepared(call.sql)
      const params = bound(call.params, call.types)
      if (!statement.reader) {
        statement.run(params)
        return { columns: [], rows: [] }
      }
      const rows = statement.raw(true).all(params) as SqlValue[][]
      return { columns: statement.columns().map(column => column.name), rows }
    }
    case 'batch':
      runBatch(call)
      return null
  }
}

function runBatch({ sqls, sqlIndex, paramLists, typeStrings }: DatabaseCall & { kind: 'batch' }) {
  begin.run()
  try {
    const used = sqls.map(prepared)
    for (let at = 0; at < sqlIndex.length; at++) {
      const statement = used[sqlIndex[at] ?? -1]
      if (!statement) throw new RangeError('A statement is missing.')
      const params = bound(paramLists[at] ?? [], typeStrings[at] ?? '')
      if (statement.reader) statement.all(params)
      else statement.run(params)
    }
    commit.run()
  } catch (error) {
    // A full disk has already undone it.
    if (database.inTransaction) rollback.run()
    throw error
  }
}

function prepared(sql: string): Database.Statement<unknown[]> {
  const known = statements.get(sql)
  if (known) return known
  if (statements.size >= MOST_STATEMENTS) statements.clear()
  const fresh = database.prepare(sql)
  statements.set(sql, fresh)
  return fresh
}

// Plain numbers would all be bound as doubles, and a whole number must stay one where no column's type mends it.
function bound(params: SqlValue[], types: string): unknown[] {
  if (params.length !== types.length) throw new RangeError('Each parameter needs its type.')
  const values: unknown[] = params
  for (let at = 0; at < types.length; at++) if (types[at] === 'i') values[at] = BigInt(params[at] ?? 0)
  return values
}

// SQLite's own words may quote what was stored or asked, and failures are reported.
function failureOf(error: unknown) {
  const name = error instanceof Database.SqliteError ? error.code : undefined
  if (isDamage(error)) writeFileSync(damageMark(path), '')
  return {
    message: `The catalogue database failed${name ? ` with ${name}` : ''}.`,
    code: name ? `catalog_database.${name}` : 'catalog_database',
  }
}
