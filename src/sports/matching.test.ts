/*
 * Runs a table of small channel lists through the game matcher and compares the names it finds, in
 * order, with those expected. `household` turns each row's strings into a catalogue and a guide,
 * and the catalogue is also written to a test database under a key of its own. The same
 * expectation then holds for the view in memory and for the stored one, so the two must agree on
 * both choice and order. The rows share one database, which is closed after the last.
 */
import { afterAll, expect, test } from 'vitest'
import { openTestDatabase } from '../../test/catalogDatabase'
import { createCatalogStore } from '../catalog/db/store'
import { catalogViewOf } from '../catalog/memoryView'
import { storeCatalogView } from '../catalog/storeView'
import type { Catalog, Guide, Playable, Programme } from '../live/records'
import { guideTitles } from './guideTitles'
import { viewGameChannels } from './matching'
import type { Game, Team } from './scoreboard'

/**
 * Months count from zero, so this is 03:00 UTC on 15 September. `gameDay` takes five hours off and
 * gives "9.14", which is why the channel named 2025-09-15 is left out below.
 */
const START = Date.UTC(2025, 8, 15, 3)
const HOUR_MS = 3_600_000

const team = (name: string, shortName: string, abbreviation: string, location?: string): Team => ({
  name,
  shortName,
  abbreviation,
  ...(location && { location }),
})
const JETS = team('New York Jets', 'Jets', 'NYJ', 'New York')
const BILLS = team('Buffalo Bills', 'Bills', 'BUF', 'Buffalo')
/**
 * `changes` is spread last and so wins. Without it no networks are named, which leaves only the
 * guide and the channel names as evidence.
 */
const game = (changes: Partial<Game> = {}): Game => ({
  id: '1',
  league: 'nfl',
  startMs: START,
  state: 'pre',
  detail: '',
  away: BILLS,
  home: JETS,
  networks: [],
  ...changes,
})

type Row = {
  why: string
  /** "Category/Name", with "=URL" for an address of its own and "+programme" for one in the guide. */
  channels: string[]
  game?: Partial<Game>
  /**
   * Falls back to `START`. It matters only for a game with the state `in`; others are matched by
   * their start.
   */
  nowMs?: number
  finds: string[]
}

const database = openTestDatabase()
afterAll(() => database.close())
let catalogs = 0

// The order of `finds` is checked too. In the row with FOX and ESPN the tiers run 0 for the
// channel in the NFL category, 1 for ESPN HD, 2 for the New York station, 3 for the UK one and 4
// for the bare team names, while the Reno station, at 5, drops out.
test.each<Row>([
  {
    why: 'the guide says so, by teams named as words',
    channels: ['A/One+Bills vs Jets', 'A/Two+Jetstream and Bills', 'A/Three+News'],
    finds: ['One: Bills vs Jets'],
  },
  {
    why: 'an abbreviation counts only in capitals',
    channels: ['A/One+BUF vs NYJ', 'A/Two+buf vs nyj'],
    finds: ['One: BUF vs NYJ'],
  },
  {
    why: 'a running game is on now, not at any time of its day',
    game: { state: 'in' },
    nowMs: START + 3 * HOUR_MS,
    channels: ['A/One+Bills vs Jets'],
    finds: [],
  },
  {
    why: 'a channel made for another day is another game',
    channels: ['A/2025-09-14 Bills at Jets', 'A/2025-09-15 Bills at Jets', 'A/Bills at Jets (Sun 9.14 8PM)'],
    finds: ['2025-09-14 Bills at Jets', 'Bills at Jets (Sun 9.14 8PM)'],
  },
  {
    why: 'the league’s own channels, then networks at home, the teams’ stations, others, and names alone',
    game: { networks: ['FOX', 'ESPN'] },
    channels: [
      'A/Bills Jets Extra',
      'A/UK: ESPN',
      'A/USA: FOX 5 New York HD',
      'A/USA: FOX 9 Reno HD',
      'A/ESPN HD',
      'US | NFL/Bills @ Jets',
    ],
    finds: ['Bills @ Jets', 'ESPN HD', 'USA: FOX 5 New York HD', 'UK: ESPN', 'Bills Jets Extra'],
  },
  {
    why: 'stations of other cities are better than none',
    game: { networks: ['FOX'] },
    channels: ['A/FOX 9 Reno', 'A/FOX Sports 1', 'A/FOX 2 Salem'],
    finds: ['FOX 9 Reno', 'FOX 2 Salem'],
  },
  {
    why: 'a quality mark may stand anywhere in a network’s name',
    game: { networks: ['Harbour Sports 1'] },
    channels: ['A/UK: Harbour Sports FHD 1', 'A/Harbour  Sports 1', 'A/Harbour Sports 2'],
    finds: ['Harbour  Sports 1', 'UK: Harbour Sports FHD 1'],
  },
  {
    why: 'initials of a place stand in capitals',
    game: { networks: ['CBS'] },
    channels: ['A/CBS 2 ny', 'A/CBS 2 NY', 'A/CBS 3 Reno'],
    finds: ['CBS 2 NY'],
  },
  {
    why: 'one stream listed twice is one channel',
    channels: ['A/Bills Jets=same', 'B/Bills Jets=same'],
    finds: ['Bills Jets'],
  },
  {
    why: 'a long list ends after ten',
    channels: Array.from({ length: 12 }, (_, index) => `A/Bills Jets ${index}`),
    finds: Array.from({ length: 10 }, (_, index) => `Bills Jets ${index}`),
  },
])('finds the game’s channels: $why', async ({ channels, game: changes, nowMs = START, finds }) => {
  const { catalog, guide } = household(channels)
  const titles = await guideTitles(guide)
  const store = createCatalogStore(database.db)
  catalogs += 1
  const key = `source-${catalogs}`
  const writer = await store.begin(key)
  for (const kind of ['live', 'vod', 'series'] as const) await writer.write(kind, catalog[kind])
  await writer.commit(0)
  const stored = await storeCatalogView(store, key)
  for (const view of [catalogViewOf(catalog), stored]) {
    const matches = view ? await viewGameChannels(view, game(changes), titles, nowMs) : []
    // The title is added only to matches by the guide, so the text also tells which evidence won.
    expect(matches.map(match => match.playable.name + (match.via === 'guide' ? `: ${match.programme}` : ''))).toEqual(
      finds,
    )
  }
})

function household(channels: readonly string[]): { catalog: Catalog; guide: Guide } {
  const live: Catalog['live'] = []
  const programmes = new Map<string, Programme[]>()
  for (const [index, text] of channels.entries()) {
    // "A/One+Bills vs Jets" as the first entry gives category A, name One, an address made from
    // index 0 and the title after the plus. A name ends at the first "=" or "+".
    const [, category = '', name = '', url = `http://tv.example/${index}`, title] =
      /^([^/]+)\/([^=+]+)(?:=([^+]+))?(?:\+(.+))?$/.exec(text) ?? []
    const playable: Playable = { id: `${index}`, name, descriptor: { url, live: true } }
    const list = live.find(one => one.name === category)
    if (list) list.items.push(playable)
    else live.push({ name: category, items: [playable] })
    // Two hours long, so at `START` plus three hours it is over and the running game finds
    // nothing.
    if (title) programmes.set(`${index}`, [{ title, startMs: START, endMs: START + 2 * HOUR_MS }])
  }
  const window = { fromMs: START, toMs: START + 24 * HOUR_MS }
  return { catalog: { live, vod: [], series: [] }, guide: { fetchedAtMs: 0, window, channels: programmes } }
}
