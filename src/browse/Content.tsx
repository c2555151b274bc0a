// What the content area draws, and on which ground: in both lists the first that fits.

import type { ReactNode } from 'react'
import { useWindowDimensions } from 'react-native'
import { HomeBackdropView, LiveBackdrop } from './backdrop/Backdrops'
import { HomeBackdrop } from './backdrop/HomeBackdrop'
import { TitleBackdrop } from './backdrop/TitleBackdrop'
import { FavoritesPage } from './favorites/FavoritesPage'
import { HomeDestination } from './home/HomeDestination'
import type { LibraryTab } from './keys'
import { LibraryDestination } from './library/LibraryDestination'
import { LibraryBackdrop } from './library/LibraryHero'
import type { Library } from './library/library'
import { ShelfPage } from './library/ShelfPage'
import { LiveDestination } from './live/LiveDestination'
import { MyChannelsDestination } from './live/MyChannelsDestination'
import type { BrowseNav, Destination, NavAction, Page } from './nav/state'
import { RecordingsPage } from './RecordingsPage'
import { SearchDestination } from './search/SearchDestination'
import { SCREEN_MARGIN } from './sizes'
import { MoviePage } from './titles/MoviePage'
import { SeriesPage } from './titles/SeriesPage'
import type { CatalogBrowseProps } from './types'
import type { Pages } from './usePages'

/**
 * Gathered once by the screen and handed to both `Content` and `Backdrop`, so that the two choose
 * from the same navigation state in the same render.
 */
export type ContentInputs = {
  props: CatalogBrowseProps
  nav: BrowseNav
  dispatch(action: NavAction): void
  library: Library
  pages: Pages
  /** The channel that the root placed here last. */
  synced: string | null
  /** The key that focus is being brought to. */
  armed: string | null
  /** Answers whether the focused item is one of ours. */
  focusItem(key: string): boolean
  selectCategory(category: number): void
}

type Inputs = ContentInputs & { width: number }

/** Draws what fits, else answers undefined. */
type Draw = (inputs: Inputs) => ReactNode

/** While a page of this kind is in front; a season stands in front of its series. */
function onPage<Kind extends Page['kind']>(
  kind: Kind,
  draw: (page: Extract<Page, { kind: Kind }>, inputs: Inputs) => ReactNode,
): Draw {
  return inputs => {
    // Seasons are skipped, so with a series and its season open the front is still the series, and
    // its page stays drawn while the season changes.
    const front = inputs.nav.pages.filter(page => page.kind !== 'season').at(-1)
    // The comparison is what makes the cast hold, since the compiler cannot narrow by a generic
    // kind. With no page open, `front` is undefined and nothing is drawn.
    return front?.kind === kind ? draw(front as Extract<Page, { kind: Kind }>, inputs) : undefined
  }
}

/**
 * Looks only at the destination, not at open pages. Entries made with `onPage` must therefore
 * stand before these in a list, or the destination would be drawn in place of the page.
 */
function at(destinations: readonly Destination[], draw: Draw): Draw {
  return inputs => (destinations.includes(inputs.nav.shown) ? draw(inputs) : undefined)
}

/**
 * Pages come first, then the destinations beneath them. Where a `key` is given, a change of it
 * builds the element anew with fresh state: going from movies to series, a search with another
 * number, or a shelf whose library has a new version.
 */
const CONTENTS: readonly Draw[] = [
  onPage('movie', ({ item, adult }, { props }) => <MoviePage {...props} item={item} adult={adult} />),
  onPage('series', ({ series, adult, detail }, { props, nav, width, pages }) => {
    // Here the season counts, other than in `onPage`: with a series and a season open this is the
    // season, which the page gets as selected. With the series alone it is null.
    const front = nav.pages.at(-1)
    return (
      <SeriesPage
        {...props}
        series={series}
        adult={adult}
        detail={detail}
        season={front?.kind === 'season' ? front.season : null}
        width={width}
        onSelectSeason={pages.selectSeason}
      />
    )
  }),
  onPage('shelf', ({ shelf }, { width, pages }) => (
    <ShelfPage key={shelf.library.view.version} shelf={shelf} width={width} onOpen={pages.openTitle} />
  )),
  at(['home'], ({ dispatch, ...inputs }) => (
    <HomeDestination {...inputs} onShowRail={() => dispatch({ type: 'show-rail' })} />
  )),
  at(['live'], ({ props, nav, synced, armed, focusItem, selectCategory }) => (
    <LiveDestination
      {...props}
      category={nav.category}
      onSelectCategory={selectCategory}
      synced={synced}
      armed={armed}
      focusItem={focusItem}
      searching={nav.searchFrom !== null}
    />
  )),
  at(['recordings'], inputs => <RecordingsPage {...inputs} />),
  at(['my-channels'], ({ props, synced, armed, focusItem }) => (
    <MyChannelsDestination {...props} synced={synced} armed={armed} focusItem={focusItem} />
  )),
  at(['movies', 'series'], inputs => (
    <LibraryDestination key={inputs.nav.shown} {...inputs} destination={inputs.nav.shown as LibraryTab} />
  )),
  at(['search'], inputs => (
    <SearchDestination key={inputs.nav.search.number} {...inputs} query={inputs.nav.search.query} />
  )),
  at(['favorites'], inputs => <FavoritesPage {...inputs} segment={inputs.nav.segment} />),
]

/**
 * A shelf has no entry, so the ground of the destination beneath it stays. The last entry fits
 * always and must remain last: it serves whatever is not listed, such as favourites, recordings
 * and search.
 */
const BACKDROPS: readonly Draw[] = [
  onPage('movie', ({ item }) => <TitleBackdrop name={item.name} kind="movie" facts={item.metadata} />),
  onPage('series', ({ series }) => <TitleBackdrop name={series.name} kind="series" facts={series.metadata} />),
  at(['movies', 'series'], ({ nav, library }) => (
    <LibraryBackdrop
      key={nav.shown}
      view={library.view}
      destination={nav.shown as LibraryTab}
      openedFrom={nav.pages[0]?.from}
    />
  )),
  at(['home'], ({ props }) => <HomeBackdrop catalog={props.catalog} recent={props.recents[0]} />),
  at(['live', 'my-channels'], ({ props }) => <LiveBackdrop previewing={props.preview !== null} />),
  () => <HomeBackdropView />,
]

/**
 * The width is read before the list is walked, so the hook runs in every render whichever entry
 * fits. The entries are called as plain functions, not mounted as components, and must not use
 * hooks themselves, as their number would change with the navigation.
 */
export const Content = (inputs: ContentInputs) => firstOf(CONTENTS, useWidth(inputs))
export const Backdrop = (inputs: ContentInputs) => firstOf(BACKDROPS, useWidth(inputs))

function useWidth(inputs: ContentInputs): Inputs {
  const window = useWindowDimensions()
  // Only one margin is taken off, the left one that the screen sets as padding; content may run to
  // the right edge. A window narrower than the margin gives 0, not a negative width.
  return { ...inputs, width: Math.max(0, window.width - SCREEN_MARGIN) }
}

function firstOf(draws: readonly Draw[], inputs: Inputs): ReactNode {
  for (const draw of draws) {
    const drawn = draw(inputs)
    // Only undefined passes on to the next entry. An entry that answers null has fitted and ends
    // the search with nothing drawn.
    if (drawn !== undefined) return drawn
  }
  return null
}
