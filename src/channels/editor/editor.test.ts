/*
 * Checks the plain functions behind the lineup editor, from the stack of panes and the free hours
 * for a block to the words a channel is shown with and the search for titles. Small builders fill
 * in default fields, so that a case spells out just what it is about. Some checks ask for the very
 * same object, others for equal contents.
 */
import { expect, test } from 'vitest'
import { normalizeSearchText } from '../../catalog/search'
import type { Channel, Lineup, TimeBlock } from '../lineup'
import { firstPanes, mended, type Pane } from './panes'
import { freeBlock, moved } from './times'
import { matching } from './titleSearch'
import { blockName, channelLine, contentSummary, newName } from './words'

const block = (days: number[], start: string, end: string): TimeBlock => ({ days, start, end, content: {} })
const channel = (id: string, more: Partial<Channel> = {}): Channel => ({
  id,
  origin: 'auto',
  name: id,
  logo: '',
  content: {},
  blocks: [],
  createdAt: 0,
  editedAt: 0,
  ...more,
})
/**
 * The cast lets a lineup do with the two fields that the functions under test read.
 */
const lineup = (...channels: Channel[]) => ({ channels, order: 'random' }) as Partial<Lineup> as Lineup

test('panes go with their channel or block, and those that are left stay', () => {
  const both = lineup(channel('a', { blocks: [block([6], '20:00', '22:00')] }), channel('gone', { deletedAt: 1 }))
  const panes: Pane[] = [
    { kind: 'list' },
    { kind: 'channel', id: 'a', from: 'a' },
    { kind: 'block', id: 'a', block: 0 },
  ]
  expect(mended(panes, both)).toBe(panes)
  expect(mended(panes, lineup(channel('a')))).toEqual(panes.slice(0, 2))
  expect(mended(panes, lineup())).toEqual([{ kind: 'list' }])
  // No list is put in its place: a stack that began with a channel can end up empty.
  expect(mended(firstPanes(both, 'a'), lineup())).toEqual([])
  // A deleted channel still has its entry in the lineup, yet the editor opens on the list.
  expect(firstPanes(both, 'gone')).toEqual([{ kind: 'list' }])
})

test.each([
  [block([6], '20:00', '22:00'), 'Sat 8:00 PM–10:00 PM'],
  [block([6, 0], '9:00', '00:00'), 'Sun Sat 9:00 AM–12:00 AM'],
  [block([1, 2, 3, 4, 5], '12:00', '12:30'), 'Mon–Fri 12:00 PM–12:30 PM'],
  [block([0, 1, 2, 3, 4, 5, 6], '00:30', '01:00'), 'Every day 12:30 AM–1:00 AM'],
])('%o is called %s', (of, name) => {
  expect(blockName(of)).toBe(name)
})

test('a channel in words', () => {
  const ref = { serverId: 's', itemId: 'i' }
  expect(contentSummary({ genres: ['War'], decades: [1990], include: [ref] })).toBe('War · 1990s · 1 title')
  expect(contentSummary({ kinds: ['movie'], exclude: [ref] })).toBe('Nothing yet')
  expect(channelLine(channel('a', { hidden: true, order: 'binge', origin: 'custom' }), lineup())).toBe(
    'Hidden · Binge · Edited',
  )
  expect(channelLine(channel('a'), lineup())).toBe('Random')
  // Case doesn't count: 'new Channel' takes the plain name, and 'New channel 2' the first number.
  expect(newName([{ name: 'new Channel' }, { name: 'New channel 2' }])).toBe('New channel 3')
})

test('a new block takes the first free hours from Saturday evening on', () => {
  const first = freeBlock([])
  expect(first).toMatchObject({ days: [6], start: '20:00', end: '22:00' })
  const second = freeBlock(first ? [first] : [])
  expect(second).toMatchObject({ days: [6], start: '22:00', end: '00:00' })
  const days = [0, 1, 2, 3, 4, 5, 6]
  // Saturday's block reaches into Sunday, so the tries from 20:00 on fail until Sunday 02:00,
  // which is day 7 of the count and so 0 again.
  expect(freeBlock([block([6], '18:00', '02:00')])).toMatchObject({ days: [0], start: '02:00' })
  // Each day has 90 minutes left, from 12:00 to 13:30, too few for two hours.
  expect(freeBlock([block(days, '00:00', '12:00'), block(days, '13:30', '00:00')])).toBeUndefined()
  expect([moved('23:30', 1), moved('0:00', -1), moved('9:00', 1)]).toEqual(['00:00', '23:30', '09:30'])
})

test.each([
  { query: 'amelie', found: ['Amélie'] },
  { query: ' Star  wars ', found: ['Star Wars', 'The Wars of a Star'] },
  { query: 'war', found: ['Warrior', 'Star Wars', 'The Wars of a Star'] },
  { query: '!?', found: ['Amélie', 'Star Wars', 'The Wars of a Star', 'Warrior'] },
])('$query finds $found', ({ query, found }) => {
  // In alphabetical order, which must show again among the titles that begin with the query and
  // among the rest.
  const titles = ['Amélie', 'Star Wars', 'The Wars of a Star', 'Warrior']
  expect(
    matching(
      titles.map(choice => ({ choice, words: normalizeSearchText(choice) })),
      query,
    ),
  ).toEqual(found)
})
