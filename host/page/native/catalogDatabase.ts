import type { CatalogDatabaseModule, SqlAnswer } from '../../../src/platform/native'
import { type DatabaseCall, decodeAnswer, encodeCall } from '../../service/databaseFrames'

type Waiting = { resolve(answer: SqlAnswer | null | undefined): void; reject(error: Error): void }

/** `address` is the service's own, such as "ws://127.0.0.1:8100". */
export function createCatalogDatabase(address: string, token: string, Socket: typeof WebSocket): CatalogDatabaseModule {
  const waiting = new Map<number, Waiting>()
  let lastId = 0
  let socket: WebSocket | undefined

  return {
    exec: async statements => void (await ask({ kind: 'exec', statements })),
    all: async (sql, params, types) => (await ask({ kind: 'all', sql, params, types })) ?? { columns: [], rows: [] },
    batch: async (sqls, sqlIndex, paramLists, typeStrings) =>
      void (await ask({ kind: 'batch', sqls, sqlIndex, paramLists, typeStrings })),
  }

  function ask(call: DatabaseCall) {
    return new Promise<SqlAnswer | null | undefined>((resolve, reject) => {
      const id = ++lastId
      // The caller may reuse its lists, so they are read now and not when the socket opens.
      const frame = encodeCall(id, call)
      waiting.set(id, { resolve, reject })
      socket ??= connect()
      const open = socket
      if (open.readyState !== open.CONNECTING) open.send(frame)
      else open.addEventListener('open', () => open.send(frame), { once: true })
    })
  }

  function connect(): WebSocket {
    const fresh = new Socket(`${address}/database`, ['kavri', token])
    fresh.binaryType = 'arraybuffer'
    fresh.addEventListener('message', ({ data }) => {
      const { id, answer, failure } = decodeAnswer(new Uint8Array(data as ArrayBuffer))
      const asked = waiting.get(id)
      waiting.delete(id)
      if (failure) asked?.reject(Object.assign(new Error(failure.message), { code: failure.code }))
      else asked?.resolve(answer)
    })
    fresh.addEventListener('close', () => {
      socket = undefined
      const lost = [...waiting.values()]
      waiting.clear()
      const error = Object.assign(new Error('The catalogue database has stopped.'), { code: 'catalog_database' })
      for (const { reject } of lost) reject(error)
    })
    return fresh
  }
}
