import { useBelowHero } from '../home/useBelowHero'
import type { BrowseNav } from '../nav/state'
import type { CatalogBrowseProps } from '../types'
import { FloatingPreview } from './FloatingPreview'

/** The small picture, where the destination in front has room for it. */
export function Preview({ props, nav }: { props: CatalogBrowseProps; nav: BrowseNav }) {
  const { preview, covered } = props
  const below = useBelowHero(nav.shown === 'home')
  if (!preview) return null
  const hasHero = nav.shown === 'home' ? !below : nav.shown === 'movies' || nav.shown === 'series'
  return (
    <FloatingPreview
      name={preview.name}
      live={preview.kind === 'live'}
      placement={hasHero && nav.pages.length === 0 ? 'hero-right' : 'bottom-right'}
      waiting={props.previewWaiting}
      down={props.previewDown}
      // The picture lies over everything that the app draws.
      hidden={covered || nav.searchFrom !== null}
      card={props.previewCard}
      unsupported={props.previewUnsupported}
      onFrame={props.onPreviewFrame}
    />
  )
}
