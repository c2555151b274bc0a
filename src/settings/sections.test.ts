/*
 * Checks the texts that the settings show for given states: the summaries of several sections, the
 * rows of the sources, the spoken codes and the age of the guide. The functions are called
 * directly with plain objects, so no pane is rendered. Sources and tabs are set up once at the top
 * and shared by the tables below, where the expected text also names each case.
 */
import { expect, test } from 'vitest'
import { MENU_TABS, type MenuSettings, resolveMenu } from '../household/menu'
import type { Source } from '../live/records'
import { adultSummary } from './panes/adult'
import { guideDaysLabel, relativeTime } from './panes/guide'
import { hiddenTabsAfter, menuSummary } from './panes/menu'
import { sourceRows, sourcesSummary } from './panes/sources'
import { sportsSummary } from './panes/sports'
import { claimWords, linkWords, thisTvSummary } from './panes/thisTv'

const xtream = (baseUrl: string): Source => ({ kind: 'xtream', baseUrl, username: 'ann', password: 'secret' })
/**
 * Carries a user name, a port and a path, to show that the label keeps only "tv.example:8080".
 */
const own = xtream('http://ann@tv.example:8080/path')
const list: Source = { kind: 'm3u', playlist: '#EXTM3U' }
/**
 * The ids are the positions as strings, "0" and "1".
 */
const personal = [own, list].map((source, index) => ({ id: String(index), source }))
const media: Source = { kind: 'media' }
const demo: Source = { kind: 'demo' }

// The copy in `{ ...own }` shows that the watched source is found by its content, not by being the
// same object. The amount counts assigned and personal sources together: one and two make "3
// sources".
test.each([
  { summary: 'No sources yet', assigned: [], personal: [], current: null },
  { summary: 'Watching Sky · 1 source', assigned: [demo], personal: [], current: demo },
  { summary: 'Watching tv.example:8080 · 2 sources', assigned: [], personal, current: { ...own } },
  { summary: 'Watching Playlist · 3 sources', assigned: [demo], personal, current: list },
  // Taken from the list, and still on the screen.
  { summary: '1 source', assigned: [demo], personal: [], current: own },
  { summary: 'No sources yet · Watching media servers', assigned: [], personal: [], current: media },
  { summary: '2 sources · Watching media servers', assigned: [], personal, current: media },
])('sources: $summary', ({ summary, ...section }) => {
  expect(sourcesSummary(section, 'Sky')).toBe(summary)
})

// The rows come in a fixed order: assigned, personal, then media servers. The last one appears
// through `mediaOnly` in the first check, and through the current source alone in the second.
test('each source has its row; media servers alone have one when the household has them or watches them', () => {
  const rows = (state: { current: Source | null; mediaOnly: boolean }, operator = 'Sky') =>
    sourceRows({ assigned: [demo], personal, ...state }, operator).map(({ title, tag, watched, removeId }) =>
      [title, tag, watched && 'watched', removeId && 'removable'].filter(Boolean).join(', '),
    )
  expect(rows({ current: own, mediaOnly: true })).toEqual([
    'Sky, From your provider',
    'tv.example:8080, Your playlist, watched, removable',
    'Playlist, Your playlist, removable',
    'Media servers only, Your library',
  ])
  expect(rows({ current: media, mediaOnly: false }).at(-1)).toBe('Media servers only, Your library, watched')
  // With an empty operator the assigned source falls back to its own label.
  expect(rows({ current: demo, mediaOnly: false }, '')[0]).toBe('Kavri demo, From your provider, watched')
})

/**
 * Leaves out the recordings, so that this tab can stand for one that is away for now.
 */
const TABS = MENU_TABS.filter(tab => tab !== 'recordings')
/**
 * Builds the menu as it would be resolved from the viewer's changes, and passes the changes and
 * tabs on beside it, since the functions under test need all three.
 */
const menuOf = (changes: MenuSettings, viewersCanChange = true, tabs = TABS) => ({
  menu: resolveMenu({ viewersCanChange }, changes, tabs),
  changes,
  tabs,
})

// Hiding Home also moves the start: the first tab left is Live TV. A hidden menu with no hidden
// tabs drops "All tabs" from the line. Where viewers may not change the menu, their choice to
// start on Live TV has no effect and Home stays.
test.each([
  { summary: 'All tabs · starts on Home', menu: menuOf({}) },
  { summary: '1 tab · starts on Live TV', menu: menuOf({ hiddenTabs: TABS.filter(tab => tab !== 'live') }) },
  { summary: 'Starts on Movies · Menu hidden', menu: menuOf({ start: 'movies', hideMenu: true }) },
  { summary: '5 tabs · starts on Live TV · Menu hidden', menu: menuOf({ hiddenTabs: ['home'], hideMenu: true }) },
  { summary: 'All tabs · starts on Home · set by your provider', menu: menuOf({ start: 'live' }, false) },
])('menu: $summary', ({ summary, menu }) => {
  expect(menuSummary(menu)).toBe(summary)
})

test('switching a tab keeps what the viewer chose for tabs that are away for now', () => {
  const menu = menuOf({ hiddenTabs: ['movies', 'recordings'] })
  // "recordings" isn't among the tabs at hand, yet it stays in the list, after the tabs that are.
  // Without that, the tab would come back unhidden once it is there again.
  expect(hiddenTabsAfter('series', menu)).toEqual(['movies', 'series', 'recordings'])
  expect(hiddenTabsAfter('movies', menu)).toEqual(['recordings'])
})

/**
 * Not every league has to be listed for these cases, so the cast to `never` lets the object pass
 * for the full settings type.
 */
const leagues = { nfl: true, nba: false, mlb: false, nhl: true, epl: false, championship: true } as never
// "Off" wins over everything else, even with leagues chosen and scores hidden. An empty record of
// leagues reads as none followed.
test.each([
  { summary: 'Off', settings: { enabled: false, leagues, hideScores: true } },
  { summary: 'NFL · NHL · EFL Championship', settings: { enabled: true, leagues, hideScores: false } },
  { summary: 'No leagues · scores hidden', settings: { enabled: true, leagues: {} as never, hideScores: true } },
])('sports: $summary', ({ summary, settings }) => {
  expect(sportsSummary({ settings })).toBe(summary)
})

const locked = { value: 'locked', asking: false } as const
// Null stands for a part that has nothing to show. With `adult` null and the PIN question open,
// the summary is an empty string.
test.each([
  { summary: 'Hidden', adult: { hidden: true, asking: false }, pinAsk: null },
  {
    summary: 'Locked with a PIN · PIN only for locked categories',
    adult: { hidden: false, asking: false },
    pinAsk: locked,
  },
  { summary: 'PIN only for locked categories', adult: null, pinAsk: locked },
  { summary: '', adult: null, pinAsk: { value: 'open', asking: false } as const },
])('adult categories: "$summary"', ({ summary, ...section }) => {
  expect(adultSummary(section)).toBe(summary)
})

// Patterns rather than exact texts, because the site's address comes from the build. The first
// three cases share a linked TV and differ in the claim: a code or a finished move hides "Linked",
// a mere offer doesn't.
test.each([
  { summary: /^Type XYZ at .*\/account$/, link: { state: 'linked' }, claim: { state: 'code', code: 'XYZ' } },
  { summary: /^On your account$/, link: { state: 'linked' }, claim: { state: 'done' } },
  { summary: /^Linked$/, link: { state: 'linked' }, claim: { state: 'offer' } },
  { summary: /^Enter ABC at /, link: { state: 'code', code: 'ABC' }, claim: null },
  { summary: /^Not linked yet$/, link: { state: 'unlinked' }, claim: null },
  { summary: /^Couldn't get a code$/, link: { state: 'failed' }, claim: null },
] as const)('this TV: $summary', ({ summary, link, claim }) => {
  expect(thisTvSummary({ link, claim })).toMatch(summary)
})

test('a code is spoken letter by letter', () => {
  expect(linkWords({ state: 'code', code: 'A1B2' }).spoken).toBe('Link code A 1 B 2')
  expect(claimWords({ state: 'code', code: 'A1B2' }).spoken).toBe('Account code A 1 B 2')
})

const SECOND_MS = 1000
const HOUR_MS = 3600 * SECOND_MS
// Ages are rounded down: 59.9 minutes are still "59 min ago", and 49 hours are "2 days ago". A
// negative age, as from a clock that was set back, counts as "just now".
test.each([
  { age: -HOUR_MS, text: 'just now' },
  { age: 59 * SECOND_MS, text: 'just now' },
  { age: 60 * SECOND_MS, text: '1 min ago' },
  { age: 59.9 * 60 * SECOND_MS, text: '59 min ago' },
  { age: 23 * HOUR_MS, text: '23 h ago' },
  { age: 25 * HOUR_MS, text: 'yesterday' },
  { age: 49 * HOUR_MS, text: '2 days ago' },
])('loaded $age ms ago: $text', ({ age, text }) => {
  // The load time is a fixed number and the age is added to it, so the result doesn't depend on
  // the real clock.
  expect(relativeTime(1e12, 1e12 + age)).toBe(text)
  expect([1, 3].map(guideDaysLabel)).toEqual(['1 day', '3 days'])
})
