/*
 * Tests the edits of a lineup together with the two helpers that judge a time block and read a
 * clock time. Lineups are built by hand, often with deleted channels between the others, since
 * those keep their place in the list but must not be counted or changed. Identity matters as much
 * as contents: a refused edit has to answer the lineup it was given, and whatever an edit doesn't
 * touch has to stay the same object.
 */
import { expect, test } from 'vitest'
import { blockProblem, clock } from './blocks'
import { editLineup, type LineupEdit } from './edits'
import type { Channel, ChannelContent, Lineup, TimeBlock } from './lineup'

/**
 * Seven minutes past the hour, so that a start rounded to the half hour differs from the time of
 * the edit.
 */
const NOW = Date.UTC(2026, 2, 1, 12, 7)

function channel(id: string, more: Partial<Channel> = {}): Channel {
  const made = { createdAt: 0, editedAt: 0 }
  return { id, origin: 'auto', name: id, logo: 'x', content: {}, blocks: [], ...made, ...more }
}

function lineup(...channels: Channel[]): Lineup {
  const settings = { enabled: true, count: 50, order: 'random', commercialLibraries: [], breaksInside: false } as const
  // `as const` makes the array in the settings readonly, so a plain one is laid over it.
  return { seed: 's', ...settings, commercialLibraries: [], channels, editedAt: 5 }
}

const ids = ({ channels }: Lineup) => channels.map(({ id }) => id).join(' ')
/**
 * Runs past midnight, so it also takes Sunday up to 02:00.
 */
const block: TimeBlock = { days: [6], start: '22:00', end: '02:00', content: {} }

test('an edit makes a channel custom, and one that changes nothing answers the same lineup', () => {
  const before = lineup(
    channel('a', { order: 'binge' }),
    channel('gone', { deletedAt: 1 }),
    channel('b', { blocks: [block] }),
  )
  // Some of these are refused and others come to nothing. 0.9 is rounded down to 0, where 'a'
  // already is, and 9 is brought back to 1, the last place among the two live channels, where 'b'
  // is. The id of a deleted channel can't be used again, not even to create one.
  const refused: LineupEdit[] = [
    { channelId: 'a', kind: 'rename', name: '  ' },
    { channelId: 'a', kind: 'rename', name: ' a ' },
    { channelId: 'a', kind: 'hide', hidden: false },
    { channelId: 'a', kind: 'order', order: 'binge' },
    { channelId: 'b', kind: 'order', order: null },
    { channelId: 'a', kind: 'add', part: { kind: 'genre', genre: 'War' }, block: 0 },
    { channelId: 'b', kind: 'block', index: 1, block },
    { channelId: 'b', kind: 'block', block: { ...block, days: [0], start: '01:00', end: '03:00' } },
    { channelId: 'b', kind: 'block', block: null },
    { channelId: 'a', kind: 'move', to: 0.9 },
    { channelId: 'b', kind: 'move', to: 9 },
    { channelId: 'gone', kind: 'rename', name: 'back' },
    { channelId: 'gone', kind: 'create', name: 'back', logo: 'x' },
    { channelId: 'new', kind: 'create', name: ' ', logo: 'x' },
  ]
  // The edit as text is the message, which tells the cases of the loop apart when one fails.
  for (const edit of refused) expect(editLineup(before, edit, NOW), JSON.stringify(edit)).toBe(before)

  const hidden = editLineup(before, { channelId: 'a', kind: 'hide', hidden: true }, NOW)
  expect(hidden.channels[0]).toMatchObject({ origin: 'custom', hidden: true, editedAt: NOW })
  expect(hidden.channels[2]).toBe(before.channels[2])
  // The time of the edit goes to the channel; that of the lineup stays.
  expect(hidden.editedAt).toBe(5)
  // Showing a channel again takes the field out instead of setting it to false, so it reads like
  // one that was never hidden.
  expect(editLineup(hidden, { channelId: 'a', kind: 'hide', hidden: false }, NOW).channels[0]).not.toHaveProperty(
    'hidden',
  )
  const deleted = editLineup(before, { channelId: 'a', kind: 'delete' }, NOW)
  // A deleted channel stays in the list with a mark, and deleting doesn't make it custom.
  expect(deleted.channels[0]).toMatchObject({ origin: 'auto', deletedAt: NOW, editedAt: NOW })
  expect(editLineup(before, { channelId: 'b', kind: 'block', index: 0 }, NOW).channels[2]?.blocks).toEqual([])
})

test('a new channel comes first and is on air since the half hour', () => {
  const made = editLineup(lineup(channel('a')), { channelId: 'n', kind: 'create', name: ' News ', logo: 'lens' }, NOW)
  expect(ids(made)).toBe('n a')
  // 12:07 goes back to 12:00, and the name loses the blanks around it.
  expect(made.channels[0]).toMatchObject({ name: 'News', origin: 'custom', createdAt: Date.UTC(2026, 2, 1, 12) })
})

test.each([
  { id: 'a', to: 1.7, order: 'x b a c y' },
  { id: 'c', to: -5, order: 'c a x b y' },
  // The last place is behind the deleted ones, too.
  { id: 'a', to: 99, order: 'x b c y a' },
])('$id moved to $to among the channels that are not deleted', ({ id, to, order }) => {
  const gone = { deletedAt: 1 }
  // The live channels are a, b and c. Moving 'a' to 1 puts it right before 'c', the one that
  // follows it there, and 'x' and 'y' keep their places among the rest.
  const before = lineup(channel('a'), channel('x', gone), channel('b'), channel('c'), channel('y', gone))
  expect(ids(editLineup(before, { channelId: id, kind: 'move', to }, NOW))).toBe(order)
})

const film = { serverId: 's1', itemId: 'f1' }
const title = { kind: 'title', ref: film } as const

test.each<{
  why: string
  content: ChannelContent
  kind: 'add' | 'remove'
  part: typeof title | { kind: 'genre'; genre: string } | { kind: 'decade'; decade: number }
  becomes: ChannelContent
}>([
  {
    why: 'the last filter takes the kinds with it',
    content: { kinds: ['movie'], genres: ['Action'], exclude: [film] },
    kind: 'remove',
    part: { kind: 'genre', genre: 'Action' },
    becomes: {},
  },
  {
    why: 'a filter would bring the title back',
    content: { genres: ['War'], include: [film] },
    kind: 'remove',
    part: title,
    becomes: { genres: ['War'], exclude: [film] },
  },
  { why: 'nothing would bring it back', content: { include: [film] }, kind: 'remove', part: title, becomes: {} },
  {
    why: 'an added title is no longer left out',
    content: { genres: ['War'], exclude: [film] },
    kind: 'add',
    part: title,
    becomes: { genres: ['War'], include: [film] },
  },
  {
    why: 'decades ascend, and new fields come last',
    content: { decades: [1990, 2000], kids: true },
    kind: 'add',
    part: { kind: 'decade', decade: 1980 },
    becomes: { decades: [1980, 1990, 2000], kids: true },
  },
])('$kind: $why', ({ content, kind, part, becomes }) => {
  // The channel and its block begin with the same content, so that one edit can be tried on
  // either.
  const before = lineup(channel('a', { content, blocks: [{ ...block, content }] }))
  const [own] = editLineup(before, { channelId: 'a', kind, part }, NOW).channels
  // Compared as text, so the order of the fields counts, and an empty list left behind would show.
  expect(JSON.stringify(own?.content)).toBe(JSON.stringify(becomes))
  expect(own?.blocks).toBe(before.channels[0]?.blocks)
  // With a block number the same edit must leave the channel's own content alone.
  const [ofBlock] = editLineup(before, { channelId: 'a', kind, part, block: 0 }, NOW).channels
  expect(ofBlock).toMatchObject({ content, blocks: [{ ...block, content: becomes }] })
})

// Blocks that only touch don't overlap: one may begin on Sunday at 02:00, where Saturday night
// ends, or end at 22:00, where it begins. Equal start and end are refused and don't stand for a
// whole day.
test.each([
  { with: { days: [], start: '9:15' }, problem: 'days' },
  { with: { start: '09:15' }, problem: 'time' },
  { with: { end: '24:00' }, problem: 'time' },
  { with: { start: '20:00', end: '20:00' }, problem: 'time' },
  { with: { days: [0], start: '01:00', end: '03:00' }, problem: 'overlap' },
  { with: { days: [0], start: '02:00', end: '03:00' }, problem: undefined },
  { with: { start: '20:00', end: '22:00' }, problem: undefined },
])('a block $with beside Saturday night: $problem', ({ with: changes, problem }) => {
  expect(blockProblem([block], { ...block, ...changes })).toBe(problem)
  // With its own index given, a block isn't held against itself, or no block could be saved again
  // unchanged.
  expect(blockProblem([block], block, 0)).toBeUndefined()
})

// Hours may have one digit: 7:05 is 7 × 60 + 5 = 425. Blanks aren't trimmed, and midnight is
// 00:00, not 24:00.
test.each([
  ['7:05', 425],
  ['23:59', 1439],
  ['24:00', undefined],
  ['12:60', undefined],
  ['1200', undefined],
  [' 12:00', undefined],
])('%s is %s minutes after midnight', (text, minutes) => {
  expect(clock(text)).toBe(minutes)
})
