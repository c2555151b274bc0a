/*
 * Carries the app's database calls to the service over one WebSocket. Each call gets a number and
 * waits in a map under it until the answer with that number settles its promise, so answers may
 * come in any order. The first call opens the socket; when it closes, all that still wait are
 * rejected.
 */
import type { CatalogDatabaseModule, SqlAnswer } from '../../../src/platform/native'
import { createCallWriter, type DatabaseCall, PIECE_BYTES, readAnswer } from '../../service/databaseFrames'

type Waiting = { resolve(answer: SqlAnswer | null | undefined): void; reject(error: Error): void }

/** `address` is the service's own, such as "ws://127.0.0.1:8100". */
export function createCatalogDatabase(address: string, token: string, Socket: typeof WebSocket): CatalogDatabaseModule {
  const write = createCallWriter()
  const waiting = new Map<number, Waiting>()
  let lastId = 0
  let connection: Promise<WebSocket> | undefined

  return {
    exec: async statements => void (await ask({ kind: 'exec', content: statements })),
    all: async (sql, params, types) =>
      (await ask({ kind: 'all', content: { sql, params, types } })) ?? { columns: [], rows: [] },
    batch: async (sqls, sqlIndex, paramLists, typeStrings) =>
      void (await ask({ kind: 'batch', content: { sqls, sqlIndex, paramLists, typeStrings } })),
  }

  async function ask(call: DatabaseCall): Promise<SqlAnswer | null | undefined> {
    // The promise is kept, not the socket, so calls made while it still opens share one
    // connection.
    connection ??= connect()
    const socket = await connection
    return new Promise((resolve, reject) => {
      const id = ++lastId
      const frame = write(id, call)
      waiting.set(id, { resolve, reject })
      // With `<=` the last piece is always shorter than `PIECE_BYTES`: a frame of exactly two
      // pieces goes out as two full ones and an empty one. No `await` stands between the sends, so
      // the pieces of two calls never mix.
      for (let at = 0; at <= frame.length; at += PIECE_BYTES) socket.send(frame.subarray(at, at + PIECE_BYTES))
    })
  }

  function connect(): Promise<WebSocket> {
    const socket = new Socket(`${address}/database`, ['kavri', token])
    socket.binaryType = 'arraybuffer'
    socket.addEventListener('message', ({ data }) => {
      const { id, answer, failure } = readAnswer(new Uint8Array(data as ArrayBuffer))
      const asked = waiting.get(id)
      waiting.delete(id)
      if (failure) asked?.reject(databaseError(failure.message, failure.code))
      else asked?.resolve(answer)
    })
    return new Promise((resolve, reject) => {
      socket.addEventListener('open', () => resolve(socket))
      socket.addEventListener('close', () => {
        // The next call tries anew.
        connection = undefined
        const error = databaseError('The catalogue database has stopped.', 'catalog_database')
        // Matters only before the socket has opened: those calls still await the connection and
        // aren't in `waiting` yet.
        reject(error)
        const lost = [...waiting.values()]
        waiting.clear()
        for (const asked of lost) asked.reject(error)
      })
    })
  }
}

function databaseError(message: string, code: string): Error {
  return Object.assign(new Error(message), { code })
}
