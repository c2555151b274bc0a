import { BackHandler, StyleSheet, View } from 'react-native'
import { useStore } from 'zustand'
import { useShallow } from 'zustand/react/shallow'
import { CatalogBrowse } from '../../../browse/BrowseScreen'
import { WatchMarksContext } from '../../../browse/titles/watch'
import type { CatalogView } from '../../../catalog/view'
import { unavailableWords } from '../../../playback/screens/unavailableWords'
import { ArtworkHeadersProvider } from '../../../ui/artworkHeaders'
import type { Root } from '../../root'
import type { AppState } from '../../state/appState'
import { cardShown, myChannels } from '../../state/derived/channels'
import { hasLibraries, mediaUse, newestMedia, serversOff, shownMedia } from '../../state/derived/media'
import { browseHidden, covered } from '../../state/derived/screen'
import { browseView, currentGuide, lockedView, menu, viewerFavorites, viewerRecents } from '../../state/derived/shown'
import { adultUnlocked, currentProfile, isKids } from '../../state/derived/viewer'
import type { PlayFailure } from '../../state/player'
import { useSports } from './GameLayer'
import { useBrowseRecording } from './recordingsPage'

/** Stays under the picture, so that whatever closes finds it as it was. */
export function BrowseLayer({ root }: { root: Root }) {
  const { store, player, keptTitles, settings, handlers, services, panel, pins, controls, watchMarks, mediaSetup } =
    root
  const shown = useStore(store, useShallow(browseInputs))
  const recording = useBrowseRecording(root)
  const sports = useSports(root)
  const marks = useStore(store, state => state.watchMarks)
  const off = useStore(store, serversOff)
  const mayEdit = !useStore(store, isKids)
  const { catalog, source, hidden, startsAfresh, hasCategoryMenu, artworkHeaders, hasMedia, needsServer, ...inputs } =
    shown
  if (!catalog || !source) return null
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

function browseInputs(state: AppState) {
  const { source, inPreview, playback, playFailure, playingItem } = state
  const { shelves } = mediaUse(state)
  const media = shownMedia(state)
  const playsHere = inPreview && playback.status === 'playing'
  return {
    catalog: steadyView(state),
    source,
    guide: currentGuide(state),
    favorites: viewerFavorites(state),
    recents: viewerRecents(state),
    menu: menu(state),
    // Another viewer must not find pages, searches and places of the last one, nor whoever may see less from now on.
    startsAfresh: `${state.profileId} ${isKids(state) || state.hideAdult === true}`,
    profile: currentProfile(state)?.name ?? null,
    profileColour: currentProfile(state)?.colour ?? null,
    hasCategoryMenu: state.controls !== null && currentProfile(state) !== null,
    adultUnlocked: adultUnlocked(state),
    continueWatching: media?.continue,
    recentlyAdded: newestMedia(state),
    recentlyAddedLoading: shelves && state.mediaLoading && !hasLibraries(state),
    mediaLoading: shelves && state.mediaLoading && !hasLibraries(state) && !state.mediaRows,
    hasMedia: shelves,
    needsServer: media?.connections === 0,
    artworkHeaders: shelves ? state.artworkHeaders : null,
    covered: covered(state),
    hidden: browseHidden(state),
    preview: inPreview ? playingItem : null,
    previewWaiting: playsHere && playback.buffering && !playFailure,
    previewDown: inPreview && playFailure !== null,
    previewCard: inPreview ? cardShown(state) : null,
    myChannels: myChannels(state),
    previewUnsupported: inPreview && playFailure ? reasonOf(playFailure) : null,
  }
}

// Behind the editor of categories the lists wait until it closes. Drawn anew with every press, they would hold up the one
// word that changes.
const steadyView = (() => {
  let last: Pick<AppState, 'source' | 'profileId'> & { view: CatalogView | null } = {
    source: null,
    profileId: null,
    view: null,
  }
  return (state: AppState): CatalogView | null => {
    const { source, profileId, categorySheet } = state
    const isSame = last.source === source && last.profileId === profileId
    if (categorySheet?.kind !== 'edit' || !isSame) last = { source, profileId, view: browseView(state) }
    return last.view
  }
})()

/** Why another try won't help, in the preview window. */
function reasonOf(failure: PlayFailure): string | null {
  if (failure.kind === 'refused') return failure.reason
  const isBlocked = failure.kind === 'unavailable' && failure.cause === 'local-network-blocked'
  return isBlocked ? unavailableWords('title', failure.cause).body : null
}

const styles = StyleSheet.create({ hidden: { opacity: 0 } })
