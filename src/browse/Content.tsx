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

type FirstMatch = readonly [when: (inputs: Inputs) => boolean, draw: (inputs: Inputs) => ReactNode][]

/** A page of this kind is in front; a season stands in front of its series. */
function openPage<Kind extends Page['kind']>({ nav }: Inputs, kind: Kind): Extract<Page, { kind: Kind }> | undefined {
  const front = nav.pages.filter(page => page.kind !== 'season').at(-1)
  return front?.kind === kind ? (front as Extract<Page, { kind: Kind }>) : undefined
}

const shows =
  (...destinations: Destination[]) =>
  ({ nav }: Inputs) =>
    destinations.includes(nav.shown)

const CONTENTS: FirstMatch = [
  [
    inputs => openPage(inputs, 'movie') !== undefined,
    inputs => {
      const page = openPage(inputs, 'movie')
      return page && <MoviePage {...inputs.props} item={page.item} adult={page.adult} />
    },
  ],
  [
    inputs => openPage(inputs, 'series') !== undefined,
    inputs => {
      const page = openPage(inputs, 'series')
      const front = inputs.nav.pages.at(-1)
      return (
        page && (
          <SeriesPage
            {...inputs.props}
            series={page.series}
            adult={page.adult}
            detail={page.detail}
            season={front?.kind === 'season' ? front.season : null}
            width={inputs.width}
            onSelectSeason={inputs.pages.selectSeason}
          />
        )
      )
    },
  ],
  [
    inputs => openPage(inputs, 'shelf') !== undefined,
    inputs => {
      const page = openPage(inputs, 'shelf')
      return page && <ShelfPage shelf={page.shelf} width={inputs.width} onOpen={inputs.pages.openTitle} />
    },
  ],
  [
    shows('home'),
    ({ dispatch, ...inputs }) => <HomeDestination {...inputs} onShowRail={() => dispatch({ type: 'show-rail' })} />,
  ],
  [
    shows('live'),
    ({ props, nav, synced, armed, focusItem, selectCategory }) => (
      <LiveDestination
        {...props}
        category={nav.category}
        onSelectCategory={selectCategory}
        synced={synced}
        armed={armed}
        focusItem={focusItem}
        searching={nav.searchFrom !== null}
      />
    ),
  ],
  [shows('recordings'), inputs => <RecordingsPage {...inputs} />],
  [
    shows('my-channels'),
    ({ props, synced, armed, focusItem }) => (
      <MyChannelsDestination {...props} synced={synced} armed={armed} focusItem={focusItem} />
    ),
  ],
  [
    shows('movies', 'series'),
    inputs => <LibraryDestination key={inputs.nav.shown} {...inputs} destination={inputs.nav.shown as LibraryTab} />,
  ],
  [
    shows('search'),
    inputs => <SearchDestination key={inputs.nav.search.number} {...inputs} query={inputs.nav.search.query} />,
  ],
  [shows('favorites'), inputs => <FavoritesPage {...inputs} segment={inputs.nav.segment} />],
]

const BACKDROPS: FirstMatch = [
  [
    inputs => openPage(inputs, 'movie') !== undefined,
    inputs => {
      const { item } = openPage(inputs, 'movie') ?? {}
      return item && <TitleBackdrop name={item.name} kind="movie" facts={item.metadata} />
    },
  ],
  [
    inputs => openPage(inputs, 'series') !== undefined,
    inputs => {
      const { series } = openPage(inputs, 'series') ?? {}
      return series && <TitleBackdrop name={series.name} kind="series" facts={series.metadata} />
    },
  ],
  [
    shows('movies', 'series'),
    ({ nav, library }) => <LibraryBackdrop key={nav.shown} view={library.view} destination={nav.shown as LibraryTab} />,
  ],
  [shows('home'), ({ props }) => <HomeBackdrop catalog={props.catalog} recent={props.recents[0]} />],
  [shows('live', 'my-channels'), ({ props }) => <LiveBackdrop previewing={props.preview !== null} />],
  [() => true, () => <HomeBackdropView />],
]

export const Content = (inputs: ContentInputs) => firstMatch(CONTENTS, useWidth(inputs))
export const Backdrop = (inputs: ContentInputs) => firstMatch(BACKDROPS, useWidth(inputs))

function useWidth(inputs: ContentInputs): Inputs {
  const window = useWindowDimensions()
  return { ...inputs, width: Math.max(0, window.width - SCREEN_MARGIN) }
}

function firstMatch(table: FirstMatch, inputs: Inputs): ReactNode {
  return table.find(([when]) => when(inputs))?.[1](inputs)
}
