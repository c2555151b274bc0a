// What dresses the household's own channels: static between two pictures, and the channel's logo in the corner.

import { useStore } from 'zustand'
import { useShallow } from 'zustand/react/shallow'
import { CHANNEL_LOGO_IMAGES } from '../../../channels/logoImages'
import { ChannelStatic } from '../../../playback/screens/ChannelStatic'
import { CornerLogo } from '../../../playback/screens/CornerLogo'
import type { Root } from '../../root'
import { channelStatic, listedMyChannels, playingChannelId } from '../../state/derived/channels'
import { playsFullScreen } from '../../state/derived/screen'

/**
 * Null and false differ here: null mounts nothing, while false keeps the static mounted but
 * inactive, ready to turn on.
 */
export function StaticLayer({ root: { store } }: { root: Root }) {
  const active = useStore(store, channelStatic)
  return active !== null && <ChannelStatic active={active} />
}

/**
 * Draws a logo only over full-screen playback of a listed channel of the household.
 */
export function CornerLogoLayer({ root: { store } }: { root: Root }) {
  const channel = useStore(
    store,
    useShallow(state => {
      // Only an explicit false turns the logo off; with the settings missing or the field unset it
      // shows.
      if (!playsFullScreen(state) || state.channelSettings?.cornerLogo === false) return null
      const id = playingChannelId(state)
      // The channel may have left the list while it plays; then find gives undefined, which
      // becomes null and draws nothing.
      return listedMyChannels(state).find(each => each.id === id) ?? null
    }),
  )
  // Under the controls the logo is told that it is covered, and stays mounted.
  const covered = useStore(store, state => state.chromeShown || state.tracksOpen || state.scrubbing)
  return channel && <CornerLogo channelId={channel.id} source={CHANNEL_LOGO_IMAGES[channel.logo]} covered={covered} />
}
