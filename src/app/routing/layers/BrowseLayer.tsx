/*
 * Connects the browse screen to the root: the state it draws from comes in through selectors, and
 * what the viewer does goes out to the player, the settings, the favourites and the other
 * concerns. While something covers it, it is hidden but stays mounted, so its place isn't lost.
 * Its handle is left in the root's handlers, where other concerns can reach it.
 */
import { BackHandler, StyleSheet, View } from 'react-native'
import { useStore } from 'zustand'
import { useShallow } from 'zustand/react/shallow'
import { CatalogBrowse } from '../../../browse/BrowseScreen'
import { WatchMarksContext } from '../../../browse/titles/watch'
import { ArtworkHeadersProvider } from '../../../ui/artworkHeaders'
import type { Root } from '../../root'
import { serversOff } from '../../state/derived/media'
import { lockedView } from '../../state/derived/shown'
import { isKids } from '../../state/derived/viewer'
import { browseInputs } from './browseInputs'
import { useSports } from './GameLayer'
import { useBrowseRecording } from './recordingsPage'

/** Stays under the picture, so that whatever closes finds it as it was. */
export function BrowseLayer({ root }: { root: Root }) {
  const { store, player, keptTitles, settings, handlers, services, panel, pins, controls, watchMarks, mediaSetup } =
    root
  // browseInputs gathers many fields into one object; the shallow comparison limits renders to
  // changes in one of them.
  const shown = useStore(store, useShallow(browseInputs))
  const recording = useBrowseRecording(root)
  const sports = useSports(root)
  const marks = useStore(store, state => state.watchMarks)
  const off = useStore(store, serversOff)
  // For a child's profile the edit prop is left out below, rather than passed and then refused.
  const mayEdit = !useStore(store, isKids)
  // Takes out the fields that this layer itself acts on. The rest goes to the browse screen
  // unchanged and is spread first, so the props named after it win over a field of the same name.
  const { catalog, source, hidden, startsAfresh, hasCategoryMenu, artworkHeaders, hasMedia, needsServer, ...inputs } =
    shown
  // Browsing needs both a catalog and its source. Until then nothing mounts, and the handle stays
  // null.
  if (!catalog || !source) return null
  // Hiding takes three things: opacity for the eye, pointerEvents for touches, and aria-hidden for
  // screen readers. A new value of startsAfresh, used as the key, is the one deliberate way to
  // throw the screen's own state away.
  return (
    <View
      pointerEvents={hidden ? 'none' : 'auto'}
      aria-hidden={hidden}
      style={[StyleSheet.absoluteFill, hidden && styles.hidden]}
    >
      <WatchMarksContext value={marks}>
        <ArtworkHeadersProvider value={artworkHeaders} serversOff={off}>
          <CatalogBrowse
            {...inputs}
            key={startsAfresh}
            ref={handle => {
              // React calls this with null on unmount, so the root never holds on to a screen that
              // is gone.
              handlers.browse = handle
            }}
            catalog={catalog}
            withHidden={() => lockedView(store.getState()) ?? catalog}
            source={source}
            hidden={hidden}
            recording={recording}
            sports={sports}
            onChooseGameChannel={root.games.ask}
            metadata={services.titleMetadata}
            seasonal={services.seasonalTitles}
            readGuide={services.guideBlocks.read}
            loadNowNext={services.loader.loadNowNext}
            onLoadSeries={id => root.titles.loadSeries(source, id)}
            onToggleFavorite={favorite => void keptTitles.toggleFavorite(favorite)}
            onClearRecents={() => void keptTitles.clearRecents()}
            mediaTitles={hasMedia ? watchMarks.titles : undefined}
            onAddMediaServer={needsServer ? () => mediaSetup.add('browse') : undefined}
            onPlay={(item, direct = false) => {
              // Asks about resuming only when nothing has settled it: not for a direct play, not
              // for a trailer, and not when a position is given. A resumeMs of 0 counts as given,
              // since only undefined leads to the question.
              const { trailer, resumeMs } = item.descriptor
              player.play(item, { asksResume: !direct && !trailer && resumeMs === undefined })
            }}
            onOpenSettings={settings.open}
            onOpenProfiles={() => panel.open('profiles')}
            onUnlockAdult={pins.unlock}
            {...(hasCategoryMenu && { onCategoryMenu: ({ name }) => controls.openMenu(name) })}
            {...(mayEdit && { onEditChannel: root.channels.openEditor })}
            onLeave={BackHandler.exitApp}
            onPreviewFrame={player.movePreview}
          />
        </ArtworkHeadersProvider>
      </WatchMarksContext>
    </View>
  )
}

/**
 * Opacity keeps the layout and the scroll positions, which taking the view out of the layout might
 * not.
 */
const styles = StyleSheet.create({ hidden: { opacity: 0 } })
