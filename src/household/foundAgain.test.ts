import { expect, test } from 'vitest'
import { answerNow } from '../catalog/answer'
import { memoryCatalogView } from '../catalog/memoryView'
import type { Playable, Source } from '../live/records'
import { findAgain } from './foundAgain'

const provider: Source = { kind: 'xtream', baseUrl: 'http://tv.example', username: 'ann', password: 'new' }
const playlist: Source = { kind: 'm3u', playlist: 'http://tv.example/get.php?username=ann&password=new' }

const channel = (id: string, name: string): Playable => ({
  id,
  name,
  descriptor: { url: `http://tv.example/live/ann/new/${id}.ts` },
})
const items = [channel('1', 'Shopping'), channel('2', 'BBC One'), channel('3', 'News'), channel('4', 'News')]
const view = memoryCatalogView({
  live: [
    { name: 'All', items },
    { name: 'Best', items },
  ],
  vod: [],
  series: [],
})

test.each([
  { why: 'it is what it was', id: '2', name: 'BBC One', now: '2' },
  { why: 'its number went to another channel', id: '1', name: 'BBC One', now: '2' },
  { why: 'its number is gone', id: '9', name: 'BBC One', now: '2' },
  { why: 'it was merely renamed', id: '1', name: 'Shop', now: '1' },
  { why: 'two have its name', id: '1', name: 'News', now: '1' },
  { why: 'nothing is left of it', id: '9', name: 'Sport', now: undefined },
])('finds a channel again: $why', ({ id, name, now }) => {
  expect(answerNow(findAgain(view, provider, 'live', [{ id, name }]))?.value.get(id)?.id).toBe(now)
})

test.each([
  { why: 'under a new password', id: 'http://tv.example/live/ann/old/3.ts', name: 'News', now: '3' },
  { why: 'by its name, where the address has a new token', id: 'http://tv.example/x?t=1', name: 'BBC One', now: '2' },
])('finds a channel of a playlist again $why', ({ id, name, now }) => {
  expect(answerNow(findAgain(view, playlist, 'live', [{ id, name }]))?.value.get(id)?.id).toBe(now)
})
