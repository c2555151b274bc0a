// What lies over full-screen playback. Each piece follows only the state it shows.

import { useMemo } from 'react'
import { useStore } from 'zustand'
import { useShallow } from 'zustand/react/shallow'
import { favoriteSaved, makeFavorite } from '../../household/favorites'
import { thisTv, unsupportedMessage } from '../../playback/plan'
import type { PlayItem } from '../../playback/playItem'
import { BufferingWheel } from '../../playback/screens/BufferingWheel'
import { ChannelSurfBanner } from '../../playback/screens/ChannelSurfBanner'
import { LiveCategoryDrawer } from '../../playback/screens/LiveCategoryDrawer'
import { PlayerChrome } from '../../playback/screens/PlayerChrome'
import { StreamUnavailable, TitleUnsupported } from '../../playback/screens/PlayerDown'
import { SeekPeek } from '../../playback/screens/SeekPeek'
import { TrackList } from '../../playback/screens/TrackList'
import type { Root } from '../root'
import { currentGuide, drawerAllowed, failedFullScreen, playsFullScreen } from '../state/derived'

/**
 * Chooses between nothing, the failure screen and the layers over the picture. Within the
 * fragment, later pieces lie over earlier ones, so the track list comes last. Live items get the
 * surf banner, everything else the seek peek.
 */
export function PlayerLayers({ root }: { root: Root }) {
  // The selector builds a new object on each run. useShallow compares it field by field, so this
  // renders again only when one of the five changes; without it, each run would look like a
  // change.
  const { item, playing, failed, tracksOpen, drawerOpen } = useStore(
    root.store,
    useShallow(state => ({
      item: state.playingItem,
      playing: playsFullScreen(state),
      failed: failedFullScreen(state),
      tracksOpen: state.tracksOpen,
      drawerOpen: state.drawerOpen && drawerAllowed(state),
    })),
  )
  if (!item) return null
  // Asked before playing, so a failed item shows its failure whatever the other flag says.
  if (failed) return <Failure root={root} item={item} />
  if (!playing) return null
  return (
    <>
      <Wheel root={root} live={item.kind === 'live'} />
      <Chrome root={root} item={item} />
      {item.kind === 'live' ? <Banner root={root} /> : <Seek root={root} />}
      {drawerOpen && <Drawer root={root} item={item} />}
      {tracksOpen && <Tracks root={root} item={item} />}
    </>
  )
}

/**
 * For pieces that need an item for certain. PlayerLayers renders them after its own null check, so
 * they don't repeat it.
 */
type Layer = { root: Root; item: PlayItem }

/**
 * An unsupported title gets a message made for this TV and only a way back, while any other
 * failure offers a retry. The failure may be null here; then it counts as the second case, with no
 * cause given.
 */
function Failure({ root: { store, player }, item }: Layer) {
  const failure = useStore(store, state => state.playFailure)
  if (failure?.unsupported) {
    const message = unsupportedMessage(thisTv(), failure.unsupported)
    return <TitleUnsupported name={item.name} message={message} onBack={player.leaveFailure} />
  }
  return (
    <StreamUnavailable
      name={item.name}
      kind={item.kind === 'live' ? 'channel' : 'title'}
      cause={failure?.cause}
      onRetry={player.retry}
    />
  )
}

/**
 * Stays mounted and is told true or false. Buffering counts only under the status 'playing', as
 * with any other status this answers false.
 */
function Wheel({ root: { store }, live }: { root: Root; live: boolean }) {
  const buffering = useStore(store, ({ playback }) => playback.status === 'playing' && playback.buffering)
  return <BufferingWheel buffering={buffering} live={live} />
}

/**
 * Joins the store's state to the controls. Being visible and being focusable are separate: with
 * the track list open the chrome stays visible beneath it but gives up focus, and with the drawer
 * open it loses both. While scrubbing it stays visible even when chromeShown is false.
 */
function Chrome({ root, item }: Layer) {
  const { store, services, player } = root
  const { controller, split } = services
  const shown = useStore(
    store,
    useShallow(state => ({
      playback: state.playback,
      nowNext: state.playingNowNext,
      hasCatchUp: state.catchUpProgrammes.length > 0,
      visible: !state.drawerOpen && (state.chromeShown || state.tracksOpen || state.scrubbing),
      focusable: !state.tracksOpen && !state.drawerOpen,
      drawer: drawerAllowed(state),
    })),
  )
  // Called before the status check below, since hooks must run in the same order on every render.
  const favorite = useFavorite(root, item)
  const { playback } = shown
  if (playback.status !== 'playing') return null
  // Section and open flag go into one setState, so the list never opens on the section chosen the
  // time before.
  const openTracks = (tracksSection: 'audio' | 'subtitles' | 'catch-up') =>
    store.setState({ tracksSection, tracksOpen: true })
  // The spreads at the end leave a prop out altogether when its condition fails. With upNext
  // missing or of length 0 nothing is spread, and the chrome gets no onNextEpisode at all.
  return (
    <PlayerChrome
      item={item}
      progress={split.progress}
      paused={playback.paused}
      audioTracks={playback.audioTracks}
      subtitleTracks={playback.subtitleTracks}
      subtitleTrackId={playback.subtitleTrackId}
      nowNext={shown.nowNext}
      hasCatchUp={shown.hasCatchUp}
      favorite={favorite.saved}
      visible={shown.visible}
      focusable={shown.focusable}
      onActivity={root.wakeChrome}
      onPause={() => player.steer(controller.pause)}
      onResume={() => player.steer(controller.resume)}
      onSeekTo={positionMs => player.steer(() => controller.seekTo(positionMs))}
      onScrubbing={scrubbing => store.setState({ scrubbing })}
      registerScrubber={handler => {
        // Kept outside the store, so key handling can reach the scrubber without a render.
        root.handlers.scrubber = handler
      }}
      onOpenTracks={openTracks}
      onOpenCatchUp={() => openTracks('catch-up')}
      {...(shown.drawer && { onOpenChannels: () => store.setState({ drawerOpen: true }) })}
      {...(item.upNext?.length && { onNextEpisode: () => void player.playNextEpisode() })}
      {...(favorite.toggle && { onToggleFavorite: favorite.toggle })}
    />
  )
}

/**
 * Tells whether the item is a favourite and how to change that. Without a source, or for a
 * trailer, both fall away: saved is false and toggle is null, which makes Chrome leave out its
 * onToggleFavorite.
 */
function useFavorite({ store, viewer }: Root, item: PlayItem) {
  const source = useStore(store, state => state.source)
  // Memoised on source and item, so the favourite is built anew only when one of them changes and
  // not at each change of playback.
  const favorite = useMemo(() => {
    if (!source || item.descriptor.trailer) return null
    const { kind, name, channelId, artworkUrl, descriptor } = item
    return makeFavorite(source, { kind, name, id: channelId, artworkUrl, url: descriptor.url })
  }, [source, item])
  // Runs on every store change but yields a boolean, so a change to some other favourite renders
  // nothing here.
  const saved = useStore(store, state => favorite !== null && favoriteSaved(state.favorites, favorite))
  return { saved, toggle: favorite && (() => void viewer.toggleFavorite(favorite)) }
}

/**
 * Keeps the banner mounted and switches only its visibility. It gives way to the chrome, the
 * drawer and the track list: with a surfBanner set and chromeShown true, visible is false.
 */
function Banner({ root: { store } }: { root: Root }) {
  const { info, nowNext, visible } = useStore(
    store,
    useShallow(state => ({
      info: state.surfBanner,
      nowNext: state.playingNowNext,
      visible: state.surfBanner !== null && !state.chromeShown && !state.drawerOpen && !state.tracksOpen,
    })),
  )
  return <ChannelSurfBanner info={info} nowNext={nowNext} visible={visible} />
}

/**
 * The quick seek for when the chrome is away; anything that brings up controls hides it. The
 * address of what plays serves as titleKey, so it changes along with the title.
 */
function Seek({ root }: { root: Root }) {
  const { store, services, player } = root
  const { hidden, url } = useStore(
    store,
    useShallow(state => ({
      hidden: state.chromeShown || state.tracksOpen || state.scrubbing || state.drawerOpen,
      url: state.playback.status === 'playing' ? state.playback.descriptor.url : '',
    })),
  )
  return (
    <SeekPeek
      hidden={hidden}
      titleKey={url}
      progress={services.split.progress}
      onSeekTo={positionMs => player.steer(() => services.controller.seekTo(positionMs))}
      register={handler => {
        // A second key handler beside the scrubber's, each in its own field, so registering one
        // doesn't displace the other.
        root.handlers.seekPeek = handler
      }}
    />
  )
}

/**
 * Needs both a source and a live category, and draws nothing while either is missing, even with
 * drawerOpen set. A choice goes to surfing and not straight to the player.
 */
function Drawer({ root: { store, services, surfing }, item }: Layer) {
  const { source, category, guide } = useStore(
    store,
    useShallow(state => ({ source: state.source, category: state.liveCategory, guide: currentGuide(state) })),
  )
  if (!source || !category) return null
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

/**
 * Shows audio, subtitles and past programmes in one list, started by the section. For 'subtitles'
 * it starts there; for 'catch-up' startInPast is true and startSection falls back to 'audio'.
 */
function Tracks({ root, item }: Layer) {
  const { store, services, player } = root
  const { playback, section, programs } = useStore(
    store,
    useShallow(state => ({
      playback: state.playback,
      section: state.tracksSection,
      programs: state.catchUpProgrammes,
    })),
  )
  // Only a playing state carries the tracks read below, so the check has to come first.
  if (playback.status !== 'playing') return null
  const { audioTracks, subtitleTracks, audioTrackId, subtitleTrackId } = playback
  // The section is also the key: another section mounts a new list, which then begins at its own
  // start instead of keeping the old list's place.
  return (
    <TrackList
      key={section}
      startInPast={section === 'catch-up'}
      startSection={section === 'subtitles' ? 'subtitles' : 'audio'}
      live={item.kind === 'live'}
      programs={programs}
      {...{ audioTracks, subtitleTracks, audioTrackId, subtitleTrackId }}
      onSelectAudio={id => player.steer(() => services.controller.selectAudio(id))}
      onSelectSubtitle={id => player.steer(() => services.controller.selectSubtitle(id))}
      onPlayProgram={player.playProgramme}
      onClose={root.closeTracks}
      registerBack={handler => {
        root.handlers.tracksBack = handler
      }}
    />
  )
}
