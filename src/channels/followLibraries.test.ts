import { expect, test } from 'vitest'
import { film, libraryOf, mediaCatalog } from '../../test/mediaLibrary'
import { atOnce } from '../live/steps'
import { newLineup } from './automatic'
import { followLibrariesSteps } from './followLibraries'
import type { Channel, Slot } from './lineup'

const MINUTE = 60_000

const slot = (kind: Slot['kind'], from: number, until: number, itemId: string, more: Partial<Slot> = {}): Slot => ({
  channelId: 'one',
  startMs: from * MINUTE,
  endMs: until * MINUTE,
  kind,
  item: { serverId: 's1', itemId },
  ...more,
})
const evening = [
  slot('programme', 0, 25, 'A'),
  slot('commercial', 25, 30, 'clip'),
  slot('programme', 30, 50, 'B'),
  slot('commercial', 50, 54, 'clip'),
  slot('programme', 54, 90, 'B', { part: true, fromMs: 20 * MINUTE }),
  slot('programme', 90, 120, 'C'),
]
const channel: Channel = {
  id: 'one',
  origin: 'auto',
  name: 'One',
  logo: '',
  content: { kinds: ['movie'] },
  blocks: [],
  createdAt: 0,
  editedAt: 0,
}

/** What is left of the schedule once the films `gone` were deleted. */
function without(gone: string, minute: number, slots: Slot[]): Slot[] | undefined {
  const films = ['A', 'B', 'C', 'D'].filter(id => !gone.includes(id)).map(id => film(id, 60))
  const lineup = { ...newLineup('seed', 0), channels: [channel] }
  const stored = { untilMs: 0, channels: { one: slots } }
  const steps = followLibrariesSteps(lineup, stored, mediaCatalog([libraryOf(films)]), minute * MINUTE)
  return atOnce(steps).programming.channels.one
}

test('a film that only fills the rest of an hour ends no schedule, and "Up next" waits in its place', () => {
  const [before, after] = [
    [slot('programme', 0, 60, 'A'), slot('programme', 60, 110, 'B')],
    [slot('programme', 120, 150, 'C')],
  ]
  const slots = [...before, slot('bonus', 110, 120, 'A', { fromMs: 50 * MINUTE }), ...after]
  const upNext = { channelId: 'one', startMs: 110 * MINUTE, endMs: 120 * MINUTE, kind: 'up-next' }
  expect(without('A', 70, slots)).toEqual([...before, upNext, ...after])
})

test.each([
  { why: 'a film that is over', gone: 'A', minute: 40, left: 6 },
  { why: 'a film that is over, during the commercials behind it', gone: 'A', minute: 27, left: 6 },
  { why: 'a film to come', gone: 'C', minute: 40, left: 5 },
  { why: 'the next film, during the commercials before it', gone: 'B', minute: 27, left: 2 },
  // What is left of these was over, or a break: no reason to keep the channel from starting anew, or making room.
  { why: 'the film on air', gone: 'B', minute: 40, left: 0 },
  { why: 'the film on air, during its break', gone: 'B', minute: 52, left: 0 },
  { why: 'every film, during commercials', gone: 'ABC', minute: 27, left: 0 },
])('without $why, $left slots of the schedule count', ({ gone, minute, left }) => {
  expect(without(gone, minute, evening)).toEqual(evening.slice(0, left))
})
