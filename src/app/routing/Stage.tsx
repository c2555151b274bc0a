// The television itself: the browse screen with everything that lies over it, from bottom to top.

import { BackHandler, StyleSheet, View } from 'react-native'
import { useStore } from 'zustand'
import { useShallow } from 'zustand/react/shallow'
import { CatalogBrowse } from '../../browse/BrowseScreen'
import { thisTv, unsupportedMessage } from '../../playback/plan'
import { unavailableWords } from '../../playback/screens/unavailableWords'
import { SourceLoginPrompt } from '../../settings/onboarding/SourceLoginPrompt'
import { REFUSED_LOGIN, type Root } from '../root'
import type { AppState, PlayFailure } from '../state/appState'
import { browseHidden, browseView, currentGuide, loginPromptShown, menu } from '../state/derived'
import { PlayerLayers } from './PlayerLayers'

export function Stage({ root }: { root: Root }) {
  const promptShown = useStore(root.store, loginPromptShown)
  return (
    <View style={StyleSheet.absoluteFill}>
      <BrowseLayer root={root} />
      <PlayerLayers root={root} />
      {promptShown && (
        <SourceLoginPrompt
          message={REFUSED_LOGIN}
          onChangeSource={root.changeSource}
          onNotNow={root.dismissLoginPrompt}
        />
      )}
    </View>
  )
}

function BrowseLayer({ root }: { root: Root }) {
  const { store, player, handlers, services } = root
  const shown = useStore(store, useShallow(browseInputs))
  const { catalog, source, hidden, ...inputs } = shown
  if (!catalog || !source) return null
  return (
    <View
      pointerEvents={hidden ? 'none' : 'auto'}
      aria-hidden={hidden}
      style={[StyleSheet.absoluteFill, hidden && styles.hidden]}
    >
      <CatalogBrowse
        {...inputs}
        ref={handle => {
          handlers.browse = handle
        }}
        catalog={catalog}
        source={source}
        hidden={hidden}
        adultUnlocked={false}
        loadNowNext={services.loader.loadNowNext}
        onPlay={item => void player.play(item)}
        onLeave={BackHandler.exitApp}
        onPreviewFrame={player.movePreview}
      />
    </View>
  )
}

function browseInputs(state: AppState) {
  const { source, inPreview, playback, playFailure, playingItem } = state
  const hidden = browseHidden(state)
  const playsHere = inPreview && playback.status === 'playing'
  return {
    catalog: browseView(state),
    source,
    guide: currentGuide(state),
    favorites: state.favorites,
    menu: menu(state),
    covered: hidden || loginPromptShown(state),
    hidden,
    preview: inPreview ? playingItem : null,
    previewWaiting: playsHere && playback.buffering && !playFailure,
    previewDown: inPreview && playFailure !== null,
    previewUnsupported: inPreview && playFailure ? reasonOf(playFailure) : null,
  }
}

function reasonOf({ unsupported, cause }: PlayFailure): string | null {
  if (unsupported) return unsupportedMessage(thisTv(), unsupported)
  return cause === 'local-network-blocked' ? unavailableWords('title', cause).body : null
}

const styles = StyleSheet.create({ hidden: { opacity: 0 } })
