/*
 * Connects the favourites view to the browse props: a ticking clock feeds the programme lookup,
 * and choosing a segment becomes a navigation action. The choice isn't stored here, so it shows
 * once it comes back as a prop.
 */
import type { CatalogKind } from '../../live/records'
import { useNowNext } from '../../live/useNowNext'
import { useNow } from '../../ui/useNow'
import type { NavAction } from '../nav/state'
import type { CatalogBrowseProps } from '../types'
import type { Pages } from '../usePages'
import { FavoritesDestination } from './FavoritesDestination'
import { firstSegment } from './favoriteItems'

const TICK_MS = 30_000

type Props = {
  props: CatalogBrowseProps
  /** null while the viewer hasn't chosen one. */
  segment: CatalogKind | null
  width: number
  pages: Pages
  dispatch(action: NavAction): void
}

/**
 * While segment is null, the first sort that has favourites is worked out on every render, so it
 * can change as favourites come and go.
 */
export function FavoritesPage({ props, segment, width, pages, dispatch }: Props) {
  const { guide, loadNowNext, favorites, source } = props
  const nowMs = useNow(TICK_MS, props.hidden)
  const { entryFor } = useNowNext({ guide, nowMs, loadNowNext })
  return (
    <FavoritesDestination
      favorites={favorites}
      source={source}
      segment={segment ?? firstSegment(favorites)}
      width={width}
      entryFor={entryFor}
      onSelectSegment={chosen => dispatch({ type: 'select-segment', segment: chosen })}
      onOpen={pages.openFavorite}
      onToggleFavorite={props.onToggleFavorite}
    />
  )
}
