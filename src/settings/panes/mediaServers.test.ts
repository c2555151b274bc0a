/*
 * Compares the texts about media servers with exact strings: the summary, the line for a server
 * that did not load, and the line for a failed disconnect.
 */
import { expect, test } from 'vitest'
import { MediaServerError } from '../../media/errors'
import { disconnectFailedLine, type MediaServersSection, mediaServersSummary, unavailableLine } from './mediaServers'

/**
 * Only part of a connection, hence the cast below; the summary reads nothing but `name`.
 */
const DEN = { id: 'plex:1', provider: 'plex', name: 'Den' }

// Off wins even with a server present, and null, for servers not yet known, differs from an empty
// list.
test.each([
  { enabled: false, servers: [DEN], summary: 'Off' },
  { enabled: true, servers: null, summary: 'On' },
  { enabled: true, servers: [], summary: 'No servers yet' },
  { enabled: true, servers: [DEN, { ...DEN, name: 'Attic' }], summary: 'Den · Attic' },
])('the index says "$summary"', ({ enabled, servers, summary }) => {
  expect(mediaServersSummary({ settings: { enabled }, servers } as MediaServersSection)).toBe(summary)
})

test('what a server needs follows from why it failed', () => {
  const again = 'Den needs signing in again. Disconnect it, then add it again.'
  expect(unavailableLine({ name: 'Den', kind: 'gone' })).toBe(again)
  expect(unavailableLine({ name: 'Den', kind: 'reconnect' })).toBe(again)
  expect(unavailableLine({ name: 'Den', kind: 'unavailable' })).toBe('Den can’t be reached right now')
})

// `new Error()` has an empty message, so it gets the same general line as a rejection with
// `undefined`.
test.each([
  [new MediaServerError('unavailable', 'network'), 'Couldn’t reach Kavri. Check the TV’s connection and try again.'],
  [new Error('The store is full.'), 'The store is full.'],
  [new Error(), 'Something went wrong. Try again.'],
  [undefined, 'Something went wrong. Try again.'],
])('a failed disconnect: %s', (error, line) => {
  expect(disconnectFailedLine(error)).toBe(line)
})
