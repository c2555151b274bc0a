import { createReadStream, statSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import type { Call } from '../web'

const FILE = fileURLToPath(new URL('./sample.mp4', import.meta.url))

/** Sends the demo's video, or the part of it a player asks for when the viewer seeks. */
export function sendSampleVideo({ method, request, response }: Call): void {
  const { size } = statSync(FILE)
  const range = byteRange(request.headers.range, size)
  const headers = { 'content-type': 'video/mp4', 'accept-ranges': 'bytes' }
  if (range === 'outside') {
    response.writeHead(416, { ...headers, 'content-range': `bytes */${size}` }).end()
    return
  }
  const { start, end } = range ?? { start: 0, end: size - 1 }
  response.writeHead(range ? 206 : 200, {
    ...headers,
    'content-length': end - start + 1,
    ...(range && { 'content-range': `bytes ${start}-${end}/${size}` }),
  })
  if (method === 'HEAD') {
    response.end()
    return
  }
  const file = createReadStream(FILE, { start, end })
  // Players drop the connection at every seek; the file must not stay open behind it.
  response.on('close', () => file.destroy())
  file.pipe(response)
}

type Range = { start: number; end: number }

/** undefined sends the whole file, as for a header that makes no sense. */
function byteRange(header: string | undefined, size: number): Range | 'outside' | undefined {
  const [, first = '', last = ''] = /^bytes=(\d*)-(\d*)$/.exec(header ?? '') ?? []
  if (!first && !last) return undefined
  if (!first) return Number(last) > 0 ? { start: Math.max(0, size - Number(last)), end: size - 1 } : 'outside'
  const start = Number(first)
  const end = last ? Math.min(Number(last), size - 1) : size - 1
  if (last && Number(last) < start) return undefined
  return start < size ? { start, end } : 'outside'
}
