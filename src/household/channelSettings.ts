import { createJsonStore } from '../platform/stores/jsonStore'
import type { TextPort } from '../platform/stores/ports'
import { flagsOf } from '../platform/stores/shapes'

/** How the My Channels channels behave on this TV. */
export type ChannelSettings = {
  /** Marks what is watched on a channel as watched on its media server. */
  reportWatchState: boolean
  /** Shows the channel's logo in the corner after a change of channel. */
  cornerLogo: boolean
  /** Shows a burst of static between channels. */
  channelChangeStatic: boolean
}

const DEFAULTS: ChannelSettings = { reportWatchState: false, cornerLogo: true, channelChangeStatic: true }

export function createJsonChannelSettings(port: TextPort) {
  const { get, set } = createJsonStore<ChannelSettings>(port, stored => flagsOf(DEFAULTS, stored))
  return { get, set }
}
