/*
 * Checks what a saved favourite becomes when it is opened, against small catalogues held in
 * memory. The first table looks an item up in one view; the second gives openedFavorite two views,
 * one with the shown categories and one that adds the hidden ones. answerNow unwraps each answer
 * on the spot, and toMatchObject compares just the fields that a row names. The last tests cover
 * the row lengths and the segment to start on.
 */
import { expect, test } from 'vitest'
import { answered, answerNow } from '../../catalog/answer'
import { memoryCatalogView } from '../../catalog/memoryView'
import type { Favorite } from '../../household/favorites'
import type { Playable, Source } from '../../live/records'
import { u } from '../../ui/theme/layout'
import { favoriteItem, favoriteRows, firstSegment, openedFavorite } from './favoriteItems'

/**
 * Its one channel sits in an adult category, so `adult` in a result tells whether the listing was
 * found.
 */
const view = memoryCatalogView({
  live: [{ name: 'Late', adult: true, items: [{ id: '7', name: 'Late One', descriptor: { url: 'http://now/7' } }] }],
  vod: [],
  series: [],
})
const favorite = (itemId: string, url: string, fields: Partial<Favorite> = {}): Favorite => ({
  sourceKey: 'xtream:http://now|me',
  itemId,
  name: itemId,
  kind: 'live',
  descriptor: { url },
  ...fields,
})

// In the first row the id x is listed nowhere but the address matches, and channelId keeps the x.
// In the second the address differs and the id 7 matches. In the third neither does, so the
// favourite plays from its own fields with adult false.
test.each([
  { what: 'a channel by its address', of: favorite('x', 'http://now/7'), item: { adult: true, channelId: 'x' } },
  { what: 'one whose address changed', of: favorite('7', 'http://before/7'), item: { adult: true } },
  { what: 'one that the catalogue doesn’t have', of: favorite('8', 'http://now/8'), item: { adult: false } },
  {
    what: 'an episode that was liked over the picture',
    of: favorite('e', 'kavri-media://den/e', { kind: 'series' }),
    item: { kind: 'series', descriptor: { url: 'kavri-media://den/e' } },
  },
  { what: 'a series', of: favorite('7', '', { kind: 'series', descriptor: undefined }), item: null },
])('plays $what as the catalogue lists it', ({ of, item }) => {
  const { value } = answerNow(favoriteItem(view, of)) ?? {}
  // toMatchObject can't expect null, hence the branch. Without an answer `value` is undefined,
  // which fails both ways.
  if (item === null) expect(value).toBeNull()
  else expect(value).toMatchObject(item)
})

/**
 * The default sourceKey of the favourites is made of this kind, base address and user name; a row
 * that stands for another provider has to override it.
 */
const source: Source = { kind: 'xtream', baseUrl: 'http://now', username: 'me', password: 'pw' }
const listed: Playable = { id: '1', name: 'Listed', descriptor: { url: 'http://now/1' } }
const shown = {
  live: [],
  vod: [{ name: 'Films', items: [listed] }],
  series: [{ name: 'Series', items: [{ seriesId: '1', name: 'Listed' }] }],
}
/**
 * A favourite carries no metadata here, so the year in a result shows that the listed series was
 * opened and not one rebuilt from the favourite.
 */
const hidden = { id: '3', name: 'Hidden', metadata: { year: 1987 } }
/**
 * Series 1 stands here twice, first under the adult category. The row that expects adult false for
 * it therefore needs the shown view to win over this one. Film 3 is in a category without a lock,
 * so the PIN row gets its adult from the favourite itself.
 */
const withHidden = memoryCatalogView({
  live: [],
  vod: [{ name: 'Hidden', items: [{ ...hidden, descriptor: { url: 'http://now/3' } }] }, ...shown.vod],
  series: [
    {
      name: 'Locked',
      adult: true,
      items: [
        { seriesId: '1', name: 'Listed' },
        { ...hidden, seriesId: '3' },
      ],
    },
    ...shown.series,
  ],
})

// Id 1 is in both views, 3 only in the one with hidden categories, and 2 in neither.
test.each([
  { what: 'a film plays', of: favorite('1', 'http://before/1', { kind: 'vod' }), opened: { kind: 'play' } },
  {
    what: 'a film of a category that the viewer hid plays',
    of: favorite('3', 'http://before/3', { kind: 'vod' }),
    opened: { kind: 'play' },
  },
  {
    what: 'a film that was locked before it was hidden asks for the PIN',
    of: favorite('3', 'http://now/3', { kind: 'vod', adult: true }),
    opened: { kind: 'play', item: { adult: true } },
  },
  {
    what: 'a film that is gone opens its page',
    of: favorite('2', 'http://now/2', { kind: 'vod' }),
    opened: { kind: 'movie', item: { id: '2' } },
  },
  {
    what: 'so does one of a media server',
    of: favorite('kavri-media://den/2', 'kavri-media://den/2', { kind: 'vod', sourceKey: 'media' }),
    opened: { kind: 'movie' },
  },
  {
    what: 'a film of another provider plays, whether it is there or not',
    of: favorite('2', 'http://other/2', { kind: 'vod', sourceKey: 'xtream:http://other|me' }),
    opened: { kind: 'play' },
  },
  {
    what: 'a recording plays, which no catalogue lists',
    of: favorite('http://recorded/2', 'http://recorded/2', { kind: 'vod' }),
    opened: { kind: 'play' },
  },
  { what: 'a channel has no page', of: favorite('2', 'http://now/2'), opened: { kind: 'play' } },
  {
    what: 'a series that is gone opens its page',
    of: favorite('2', '', { kind: 'series', descriptor: undefined }),
    opened: { kind: 'series', item: { seriesId: '2' }, isGone: true },
  },
  {
    what: 'a series of a category that the viewer hid opens as it is listed there, lock and all',
    of: favorite('3', '', { kind: 'series', descriptor: undefined }),
    opened: { kind: 'series', item: { metadata: hidden.metadata }, adult: true },
  },
  {
    what: 'a series opens without the lock of a category that the viewer doesn’t see',
    of: favorite('1', '', { kind: 'series', descriptor: undefined }),
    opened: { kind: 'series', item: { seriesId: '1' }, adult: false },
  },
])('in Favorites $what', ({ of, opened }) => {
  // This decides between two films that no view lists: the recorded one plays, while film 2 of the
  // same source opens its page.
  const isRecording = (url: string) => answered(url.startsWith('http://recorded/'))
  const answer = openedFavorite(memoryCatalogView(shown), withHidden, source, of, isRecording)
  expect(answerNow(answer)?.value).toMatchObject(opened)
})

test('channels stand four in a row, posters six', () => {
  const channels = Array.from({ length: 9 }, (_, index) => favorite(`${index}`, 'http://a'))
  const films = channels.map(channel => ({ ...channel, kind: 'vod' as const }))
  const lengths = (rows: Favorite[][]) => rows.map(({ length }) => length)
  // Eighteen favourites go in and the nine live ones come out, as 4 + 4 + 1: the kind is filtered
  // before the rows are cut.
  expect(lengths(favoriteRows([...channels, ...films], 'live', u(1824)))).toEqual([4, 4, 1])
  expect(lengths(favoriteRows(films, 'vod', u(1824)))).toEqual([6, 3])
  // However narrow the width, a row keeps one tile; a column count of zero could not place any.
  expect(lengths(favoriteRows(channels.slice(0, 2), 'live', 1))).toEqual([1, 1])
})

test('favourites open where there are some', () => {
  const film = favorite('1', 'http://a', { kind: 'vod' })
  expect(firstSegment([film])).toBe('vod')
  // Live wins though the film is first in the list, and it is also the fallback for an empty one.
  expect(firstSegment([film, favorite('2', 'http://b')])).toBe('live')
  expect(firstSegment([])).toBe('live')
})
