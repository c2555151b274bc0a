/*
 * Puts the player's controls over what is playing. The state comes from the store through one
 * shallow selector, progress arrives by a separate path in services, and the buttons act through
 * the player, recording, multiview and chrome concerns. An action that doesn't apply to the item
 * is left out of the props instead of being passed and refused. The heart needs a lookup in the
 * catalog, so it may appear a little after the rest.
 */
import { useMemo } from 'react'
import { useWindowDimensions } from 'react-native'
import { useStore } from 'zustand'
import { useShallow } from 'zustand/react/shallow'
import { answered } from '../../../catalog/answer'
import { useAnswer } from '../../../catalog/useAnswer'
import type { ChannelInfo } from '../../../channels/guide'
import { favoriteSaved } from '../../../household/favorites'
import type { PlayItem } from '../../../playback/playItem'
import { PlayerChrome } from '../../../playback/screens/PlayerChrome'
import { joinsMultiview } from '../../concerns/multiview'
import { isRecordable, recordsPlaying } from '../../concerns/recording'
import { playingFavorite } from '../../playingFavorite'
import type { Root } from '../../root'
import { drawerAllowed, questionOpen, recordingOpen, settingsOpen } from '../../state/derived/screen'
import { lockedView, viewerFavorites } from '../../state/derived/shown'
import { usePlaying } from './usePlaying'

/**
 * Split in two so that Chrome, with all its hooks, mounts only once there is an item and can count
 * on having one.
 */
export function ChromeLayer({ root }: { root: Root }) {
  const item = usePlaying(root)
  return item && <Chrome root={root} item={item} />
}

/**
 * Draws only in the 'playing' state. The hooks stand before that check because React needs them to
 * run on every render.
 */
function Chrome({ root, item }: { root: Root; item: PlayItem }) {
  const window = useWindowDimensions()
  const { store, services, player, multiview, chrome, recording, handlers, previewStills } = root
  const { controller, split } = services
  // Visible and focusable are worked out apart. With the settings open and chromeShown true, the
  // chrome may still be visible but takes no focus, so keys go to what lies over it. An open
  // drawer rules out both.
  const shown = useStore(
    store,
    useShallow(state => ({
      playback: state.playback,
      nowNext: state.playingNowNext,
      channel: state.tunedInfo,
      hasCatchUp: state.catchUpProgrammes.length > 0,
      visible: !state.drawerOpen && (state.chromeShown || state.tracksOpen || state.scrubbing),
      focusable:
        !state.tracksOpen && !state.drawerOpen && !settingsOpen(state) && !questionOpen(state) && !recordingOpen(state),
      recording: recordsPlaying(state),
      recordable: isRecordable(state.source, item),
      drawer: drawerAllowed(state),
    })),
  )
  const favorite = useFavorite(root, item)
  const { playback } = shown
  if (playback.status !== 'playing') return null
  // Sets the section together with the open flag, so the list can't show the previous section
  // first.
  const openTracks = (tracksSection: 'audio' | 'subtitles' | 'catch-up') =>
    store.setState({ tracksSection, tracksOpen: true })
  // Steering goes through player.steer and not straight to the controller, so the player learns of
  // each pause, resume and seek. The window's size is passed when multiview opens, as it is at
  // that render.
  return (
    <PlayerChrome
      item={item}
      progress={split.progress}
      // A trailer bears its film's address, and has no stills of its own.
      previewFrames={item.descriptor.trailer ? undefined : previewStills}
      paused={playback.paused}
      audioTracks={playback.audioTracks}
      subtitleTracks={playback.subtitleTracks}
      subtitleTrackId={playback.subtitleTrackId}
      nowNext={shown.nowNext}
      {...tunedInputs(shown.channel, player.play)}
      hasCatchUp={shown.hasCatchUp}
      favorite={favorite.saved}
      visible={shown.visible}
      focusable={shown.focusable}
      onActivity={chrome.wake}
      onPause={() => player.steer(controller.pause)}
      onResume={() => player.steer(controller.resume)}
      onSeekTo={positionMs => player.steer(() => controller.seekTo(positionMs))}
      onScrubbing={scrubbing => store.setState({ scrubbing })}
      registerScrubber={handler => {
        // Written to the shared handlers and not to the store, so a change of handler causes no
        // render.
        handlers.scrubber = handler
      }}
      onOpenTracks={openTracks}
      onOpenCatchUp={() => openTracks('catch-up')}
      recording={shown.recording}
      {...(shown.recordable && { onRecord: recording.recordNow })}
      {...(services.multiviewAdapter.supported &&
        joinsMultiview(item) && { onOpenMultiview: () => multiview.open(window) })}
      {...(shown.drawer && { onOpenChannels: chrome.openDrawer })}
      {...(item.upNext?.length && { onNextEpisode: () => void player.playNextEpisode() })}
      {...(favorite.toggle && { onToggleFavorite: favorite.toggle })}
    />
  )
}

/** On one of My Channels: what fills the time between two programmes, and the way back to the beginning of this one. */
function tunedInputs(info: ChannelInfo | null, play: Root['player']['play']) {
  // With no channel tuned, the empty object makes all three undefined, and the result adds no
  // props.
  const { filler, programme, watchFromStart } = info ?? {}
  // Given a name of its own because it becomes the descriptor of the item played below. Both it
  // and the programme must be there for the way back to be offered.
  const descriptor = watchFromStart
  return {
    ...(filler && { filler: fillerWords(filler) }),
    ...(programme &&
      descriptor && {
        // Plays the programme as an ordinary title of kind 'vod', starting from the descriptor
        // that the channel supplied.
        onWatchFromStart: () => void play({ name: programme.title, kind: 'vod', adult: false, descriptor }),
      }),
  }
}

/**
 * A commercial shows its kind only, even if it has a title. Anything else is a bonus: with the
 * title "Bloopers" it reads "Bonus · Bloopers", and without one just "Bonus".
 */
function fillerWords({ kind, title }: NonNullable<ChannelInfo['filler']>): string {
  if (kind === 'commercial') return 'Commercial'
  return title === undefined ? 'Bonus' : `Bonus · ${title}`
}

/**
 * Finds the favourite that belongs to the playing item, tells whether it is saved, and gives the
 * way to toggle it. Toggle is null while nothing is found, and then the chrome shows no heart to
 * press.
 */
function useFavorite({ store, keptTitles }: Root, item: PlayItem) {
  // A film that this viewer hid shows in no list, and has no page: its heart can only be taken away here.
  const { source, view } = useStore(
    store,
    useShallow(state => ({ source: state.source, view: lockedView(state) })),
  )
  // Memoised because each call starts a lookup: without it, every render would hand useAnswer a
  // new answer. With no source or view, a ready answer of null stands in.
  const answer = useMemo(
    () => (source && view ? playingFavorite(source, view, item) : answered(null)),
    [source, view, item],
  )
  // Compared by name with the current item before use, so a toggle can't reach the film that
  // played before.
  const found = useAnswer(answer, null)
  // While another film is looked up, the one before it still stands there.
  const favorite = found?.name === item.name ? found : null
  // Looks in the current viewer's favourites, so the heart changes with the profile as well as
  // with the list.
  const saved = useStore(store, state => favorite !== null && favoriteSaved(viewerFavorites(state), favorite))
  return { saved, toggle: favorite && (() => void keptTitles.toggleFavorite(favorite)) }
}
