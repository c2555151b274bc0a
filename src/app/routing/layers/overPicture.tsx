// What tells something over the picture and never takes the focus.

import { useStore } from 'zustand'
import { useShallow } from 'zustand/react/shallow'
import { BufferingWheel } from '../../../playback/screens/BufferingWheel'
import { ChannelSurfBanner } from '../../../playback/screens/ChannelSurfBanner'
import { SeekPeek } from '../../../playback/screens/SeekPeek'
import { useStaticStalled } from '../../../playback/screens/staticShown'
import { recordsPlaying } from '../../concerns/recording'
import type { Root } from '../../root'
import { channelStatic } from '../../state/derived/channels'
import { looksUpFullScreen, overlayOpen, questionOpen } from '../../state/derived/screen'
import { usePlaying } from './usePlaying'

/**
 * Shows the wheel for what plays, or for a full-screen lookup that has no item yet. Outside
 * 'playing' there is no stream, and buffering counts as false.
 */
export function WheelLayer({ root }: { root: Root }) {
  const item = usePlaying(root)
  const { buffering, stream, isLookedUp, isStatic } = useStore(
    root.store,
    useShallow(state => ({
      buffering: state.playback.status === 'playing' && state.playback.buffering,
      stream: state.playback.status === 'playing' ? state.playback.descriptor : null,
      isLookedUp: looksUpFullScreen(state),
      isStatic: channelStatic(state) === true,
    })),
  )
  // Runs at each draw, with or without static, since a hook may not be skipped.
  const isStalled = useStaticStalled(isStatic)
  if (!item && !isLookedUp) return null
  // A lookup turns the wheel by itself. Otherwise a channel showing static goes by isStalled and
  // the rest by buffering: static that hasn't stalled shows no wheel, even if the player is
  // buffering.
  return (
    <BufferingWheel
      // Whoever leaves a channel that doesn't answer must not read the same of the next one at once.
      key={item?.kind === 'live' ? stream?.url : undefined}
      buffering={isLookedUp || (isStatic ? isStalled : buffering)}
      // A channel's past plays under the channel's name, and is slow as a film is.
      live={stream?.live === true}
    />
  )
}

/**
 * Tells which channel is on after a change of channel. It needs banner info in the store, and
 * gives way to the player's chrome and to open overlays.
 */
export function BannerLayer({ root }: { root: Root }) {
  const item = usePlaying(root)
  const { info, nowNext, recording, visible } = useStore(
    root.store,
    useShallow(state => ({
      info: state.surfBanner,
      nowNext: state.playingNowNext,
      recording: recordsPlaying(state),
      visible: state.surfBanner !== null && !state.chromeShown && !overlayOpen(state),
    })),
  )
  // For a live item the banner stays mounted and only its visible flag turns, while other items
  // have none.
  return (
    item?.kind === 'live' && <ChannelSurfBanner info={info} nowNext={nowNext} recording={recording} visible={visible} />
  )
}

/**
 * Shows the place in a title while seeking. Live items get none.
 */
export function SeekLayer({ root }: { root: Root }) {
  const { store, services, player, handlers, previewStills } = root
  const item = usePlaying(root)
  // The title's key is the descriptor's own if it has one, and its address otherwise.
  const { hidden, key } = useStore(
    store,
    useShallow(state => ({
      hidden: state.chromeShown || state.tracksOpen || state.scrubbing || state.drawerOpen || questionOpen(state),
      // A media title streams from an address that says nothing about it.
      key: state.playback.status === 'playing' ? (state.playback.descriptor.key ?? state.playback.descriptor.url) : '',
    })),
  )
  if (!item || item.kind === 'live') return null
  // The component stays mounted while hidden, so its registered handler isn't lost each time the
  // chrome shows.
  return (
    <SeekPeek
      hidden={hidden}
      titleKey={key}
      previewFrames={previewStills}
      progress={services.split.progress}
      onSeekTo={positionMs => player.steer(() => services.controller.seekTo(positionMs))}
      register={handler => {
        // The handler is put on the root's shared handlers and not in the store, so registering it
        // redraws nothing.
        handlers.seekPeek = handler
      }}
    />
  )
}
