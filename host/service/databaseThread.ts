// One connection to the catalogue database, on a thread of its own: building an index takes seconds.

import { writeFileSync } from 'node:fs'
import { type MessagePort, parentPort, workerData } from 'node:worker_threads'
import Database from 'better-sqlite3'
import { readBatch } from './batchBlock'
import { connectDatabase, damageMark, isDamage } from './databaseFile'
import {
  type Query,
  type ReceivedCall,
  readCall,
  type SqlAnswer,
  type SqlValue,
  writeAnswer,
  writeFailure,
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
    let received: ReturnType<typeof readCall>
    try {
      received = readCall(request)
    } catch {
      // Nobody knows which call would wait for its answer. With the line closed, none does.
      return page.close()
    }
    const { id, call } = received
    let answer: Uint8Array<ArrayBuffer>
    try {
      answer = writeAnswer(id, answerTo(call))
    } catch (error) {
      answer = writeFailure(id, failureOf(error))
    }
    page.postMessage(answer, [answer.buffer])
  })
})
parentPort?.postMessage('ready')

function answerTo({ kind, content }: ReceivedCall): SqlAnswer | null {
  if (kind === 'all') return answerQuery(content)
  if (kind === 'batch') runBatch(content)
  else for (const sql of content) database.exec(sql)
  return null
}

function answerQuery({ sql, params, types }: Query): SqlAnswer {
  const statement = prepared(sql)
  const values = bound(params, types)
  if (!statement.reader) {
    statement.run(values)
    return { columns: [], rows: [] }
  }
  const rows = statement.raw(true).all(values) as SqlValue[][]
  return { columns: statement.columns().map(column => column.name), rows }
}

function runBatch(block: Uint8Array) {
  begin.run()
  try {
    readBatch(block, sqls => {
      const used = sqls.map(prepared)
      return (sql, values) => {
        const statement = used[sql]
        if (!statement) throw new RangeError('A statement is missing.')
        if (statement.reader) statement.all(values)
        else statement.run(values)
      }
    })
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
  return params.map((value, at) => (types[at] === 'i' ? BigInt(value ?? 0) : value))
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
