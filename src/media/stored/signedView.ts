// The media rows as screens read them: stored artwork has no credentials, shown artwork needs them.

import { type Answer, answered, thenAnswer } from '../../catalog/answer'
import type { CatalogItem } from '../../catalog/titles'
import type { CatalogView } from '../../catalog/view'
import type { SignArtwork } from './credentials'

/**
 * Wraps a view so that the items it answers with carry signed picture addresses. Signing happens
 * on each read and on copies, so the wrapped view's own items keep their unsigned addresses. A
 * method that isn't replaced below passes through the spread unchanged, so a new one that returns
 * items has to be added here.
 */
export function signedView(view: CatalogView, sign: SignArtwork): CatalogView {
  function signed<Item extends CatalogItem>(item: Item): Item {
    const backdropUrl = item.metadata?.backdropUrl
    // Without pictures there is nothing to sign, and the item is passed on without a copy.
    if (item.artworkUrl === undefined && backdropUrl === undefined) return item
    return {
      ...item,
      ...(item.artworkUrl !== undefined && { artworkUrl: sign(item.artworkUrl) }),
      ...(backdropUrl !== undefined && { metadata: { ...item.metadata, backdropUrl: sign(backdropUrl) } }),
    }
  }
  // A title that isn't found stays null, as does an empty place among shelf items.
  const orNull = <Item extends CatalogItem>(item: Item | null) => item && signed(item)
  // For answers whose entries wrap an item: the other fields of the entry are kept.
  const all = <Item extends CatalogItem, Entry extends { item: Item }>(answer: Answer<Entry[]>): Answer<Entry[]> =>
    thenAnswer(answer, entries => entries.map(entry => ({ ...entry, item: signed(entry.item) })))

  return {
    ...view,
    page: (...args) => thenAnswer(view.page(...args), items => items.map(signed)),
    shelfItems: (...args) => thenAnswer(view.shelfItems(...args), items => items.map(orNull)),
    title: (...args) => thenAnswer(view.title(...args), orNull),
    seriesByName: name => thenAnswer(view.seriesByName(name), orNull),
    search: (...args) => all(view.search(...args)),
    titlesByRef: (...args) => all(view.titlesByRef(...args)),
    listings: (...args) => all(view.listings(...args)),
    listingsByRef: (...args) => all(view.listingsByRef(...args)),
    allListings: (...args) => all(view.allListings(...args)),
    firstListings: (...args) => all(view.firstListings(...args)),
    // No media server has channels.
    neighbours: () => answered(null),
    // This and the answers below are given without asking the wrapped view.
    guideIds: () => answered([]),
    guideChannels: () => answered([]),
    channelsByRef: () => answered([]),
    gameListings: () => answered([]),
  }
}
