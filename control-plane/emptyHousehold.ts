// What the calls for title facts, trailers and the season answer while the household has none of them.

import { type Call, pathValues, sendJson } from './web'

const ANSWERS: [line: string, status: number, body: object][] = [
  ['GET /api/title-metadata', 200, { metadata: null }],
  ['GET /api/seasonal-titles', 200, { titles: [] }],
]

export function answerAsEmptyHousehold({ method, path, response }: Call): boolean {
  if (!path.startsWith('/api/')) return false
  const found = ANSWERS.find(([line]) => {
    const [wanted = '', pattern = ''] = line.split(' ')
    return wanted === method && pathValues(pattern, path)
  })
  if (found) sendJson(response, found[1], found[2])
  else sendJson(response, 404, { error: 'not-found' })
  return true
}
