// The catalogue database's two connections. Writes keep their order on one; reads have the other, so that a page of
// titles never waits for a catalogue load.

import { MessageChannel, type MessagePort, Worker } from 'node:worker_threads'
import type { WebSocket } from 'ws'
import { prepareDatabaseFile } from './databaseFile'
import { kindOfCall, PIECE_BYTES } from './databaseFrames'

export async function openDatabase(path: string) {
  prepareDatabaseFile(path)
  const [writer, reader] = await Promise.all([startThread(path), startThread(path)])

  return {
    serve(page: WebSocket) {
      const writes = lineTo(writer, page)
      const reads = lineTo(reader, page)
      let pieces: Buffer[] = []
      page.on('message', (piece: Buffer) => {
        pieces.push(piece)
        if (piece.length === PIECE_BYTES) return
        const frame = Buffer.concat(pieces)
        pieces = []
        // A large frame has its memory to itself and can change hands; a small one shares it and is copied.
        const isAlone = frame.byteLength === frame.buffer.byteLength
        const line = kindOfCall(frame) === 'all' ? reads : writes
        line.postMessage(frame, isAlone ? [frame.buffer] : [])
      })
      page.on('close', () => {
        writes.close()
        reads.close()
      })
    },
    async close() {
      await Promise.all([writer.terminate(), reader.terminate()])
    },
  }
}

async function startThread(path: string): Promise<Worker> {
  const thread = new Worker(new URL('./databaseThread.mjs', import.meta.url), { workerData: { path }, execArgv: [] })
  await new Promise((ready, failed) => thread.once('message', ready).once('error', failed))
  return thread
}

/** Each page talks to the threads on a line of its own, since each numbers its calls from one. */
function lineTo(thread: Worker, page: WebSocket): MessagePort {
  const { port1, port2 } = new MessageChannel()
  port1.on('message', (frame: Uint8Array) => page.send(frame))
  // The thread ends a line that it cannot read, and all of them as it ends itself: calls would wait for ever.
  port1.on('close', () => page.terminate())
  if (hasEnded(thread)) page.terminate()
  thread.postMessage(port2, [port2])
  return port1
}

const hasEnded = (thread: Worker) => thread.threadId === -1
