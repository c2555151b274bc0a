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
  const films = ['A', 'B', 'C', 'D'].filter(id => !gone.includes(id)).map(id => film(id, 60))
  const lineup = { ...newLineup('seed', 0), channels: [channel] }
  const stored = { untilMs: 0, channels: { one: evening } }
  const steps = followLibrariesSteps(lineup, stored, mediaCatalog([libraryOf(films)]), minute * MINUTE)
  expect(atOnce(steps).programming.channels.one).toEqual(evening.slice(0, left))
})
