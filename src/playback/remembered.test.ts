import { expect, test } from 'vitest'
import { createMemoryPort } from '../platform/stores/ports'
import { createJsonAudioPreference, createJsonSubtitlePreference } from './languages'
import { createJsonResumePositions } from './resumePositions'

test.each([
  ['{"on":"true","name":"English"}', { on: false }],
  ['{"on":true,"name":7}', { on: false }],
  ['{"on":true,"name":"English"}', { on: true, language: null, name: 'English' }],
  ['{"on":tr', { on: false }],
])('stored subtitles %s', async (text, choice) => {
  expect((await createJsonSubtitlePreference(createMemoryPort(text))).read()).toEqual(choice)
})

test('a choice is known at once and kept', async () => {
  const port = createMemoryPort('{"language":5}')
  const audio = await createJsonAudioPreference(port)
  expect(audio.read()).toEqual({ language: null })
  audio.write({ language: 'fr' })
  audio.write({ language: 'de' })
  expect(audio.read()).toEqual({ language: 'de' })
  await expect.poll(port.read).toBe('{"language":"de"}')
})

test('resume positions outlive damaged text, and never mix with those that could not be read', async () => {
  const port = createMemoryPort('{"film":5,"show":"x"')
  const positions = await createJsonResumePositions(port)
  expect(positions.read('film')).toBeNull()
  positions.write('film', 7)
  positions.write('show', 8)
  await expect.poll(port.read).toBe('{"film":7,"show":8}')
  expect((await createJsonResumePositions(port)).read('show')).toBe(8)

  const locked = { ...port, read: () => Promise.reject(new Error('key store locked')) }
  await expect(createJsonResumePositions(locked)).rejects.toThrow('key store locked')
})

test('a film goes on where it was left, also under a new password', async () => {
  const film = (password: string) => `http://tv.example/movie/ann/${password}/7.mkv`
  const positions = await createJsonResumePositions(createMemoryPort(JSON.stringify({ [film('older')]: 5 })))
  expect(positions.read(film('old'))).toBe(5)
  positions.write(film('old'), 7)
  expect(positions.read(film('new'))).toBe(7)
})

test('at a provider’s new address a film goes on from the old place, unless it was watched there since', async () => {
  const provider = (baseUrl: string) => ({ kind: 'xtream', baseUrl, username: 'ann', password: 'pw' }) as const
  const film = (host: string, id: number) => `${host}/movie/ann/pw/${id}.mkv`
  const positions = await createJsonResumePositions(createMemoryPort())
  positions.write(film('http://new', 1), 60)
  // Seen to its end.
  positions.write(film('http://new', 2), 0)
  for (const id of [1, 2, 3]) positions.write(film('http://old', id), 5)
  positions.moveSource(provider('http://old'), provider('http://new'))
  expect([1, 2, 3].map(id => positions.read(film('http://new', id)))).toEqual([60, 0, 5])
})
