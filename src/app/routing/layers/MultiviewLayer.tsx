/*
 * Puts several pictures on one screen while the store's multiview is open. The tiles live in the
 * store: the screen gets them as state and hands changes to multiview.changeTiles.
 */
import { useStore } from 'zustand'
import { useShallow } from 'zustand/react/shallow'
import { MultiviewScreen } from '../../../playback/multiview/MultiviewScreen'
import type { Root } from '../../root'
import { browseView, currentGuide, viewerFavorites } from '../../state/derived/shown'
import { adultUnlocked } from '../../state/derived/viewer'

export function MultiviewLayer({ root }: { root: Root }) {
  const { store, multiview, layerBacks } = root
  // This hands back the store's own object, not a new one, so it needs no shallow comparison.
  const open = useStore(store, state => (state.multiview?.open ? state.multiview : null))
  // The names left in picker are passed on as they are; source and catalogView are taken out
  // because they must be checked for null first.
  const { source, catalogView, ...picker } = useStore(
    store,
    useShallow(state => ({
      source: state.source,
      catalogView: browseView(state),
      favorites: viewerFavorites(state),
      maxConnections: state.maxConnections,
      guide: currentGuide(state),
      adultUnlocked: adultUnlocked(state),
    })),
  )
  if (!open || !source || !catalogView) return null
  return (
    <MultiviewScreen
      {...picker}
      source={source}
      catalogView={catalogView}
      state={open.tiles}
      onChangeState={multiview.changeTiles}
      adapter={multiview.adapter}
      openPickerOnMount={open.openPicker}
      adoptedSlotId={open.adoptedSlot}
      onExpandSlot={multiview.expand}
      onExit={multiview.exit}
      registerBack={layerBacks.register('multiview')}
    />
  )
}
