/*
 * Draws the drawer of live categories while the store says it is open and allowed. What plays
 * comes from usePlaying, the rest from one slice of the store, and a choice made in the drawer
 * goes to surfing.choose.
 */
import { useStore } from 'zustand'
import { useShallow } from 'zustand/react/shallow'
import { LiveCategoryDrawer } from '../../../playback/screens/LiveCategoryDrawer'
import type { Root } from '../../root'
import { drawerAllowed } from '../../state/derived/screen'
import { currentGuide } from '../../state/derived/shown'
import { usePlaying } from './usePlaying'

export function DrawerLayer({ root }: { root: Root }) {
  const { store, services, surfing } = root
  const item = usePlaying(root)
  const { open, source, category, guide } = useStore(
    store,
    useShallow(state => ({
      open: state.drawerOpen && drawerAllowed(state),
      source: state.source,
      category: state.liveCategory,
      guide: currentGuide(state),
    })),
  )
  // An open drawer still draws nothing until there is something playing, a source and a category
  // to start from.
  if (!open || !item || !source || !category) return null
  return (
    <LiveCategoryDrawer
      category={category.category}
      source={source}
      playing={item}
      guide={guide}
      loadNowNext={services.loader.loadNowNext}
      onChoose={surfing.choose}
    />
  )
}
