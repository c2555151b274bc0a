import { withLoginOfNow } from '../../../household/logins'
import { offeredSource, sameSource, sourcesOfNow } from '../../../household/sources'
import { withRenewedLogin } from '../../../live/address'
import type { PlaybackDescriptor } from '../../../live/descriptor'
import type { Source } from '../../../live/records'
import type { AppState } from '../appState'
import { type Get, remembered } from './remembered'

/** By the provider, or the household's site. */
export const assignedSources = ({ bootstrap }: Pick<AppState, 'bootstrap'>): readonly Source[] =>
  bootstrap?.status === 'active' ? bootstrap.assignedSources : NONE

// The same list each time, or the settings would be drawn anew.
const NONE: readonly Source[] = []

/** The open source with the password that the household gave it meanwhile, or null while it is as it was opened. */
export const renewedSource: Get<Source | null> = remembered(
  state => [state.source, state.bootstrap, state.personalSources],
  ({ source, bootstrap, personalSources }) => {
    const offered = offeredSource(source, assignedSources({ bootstrap }), personalSources, [])
    return source && offered && !sameSource(source, offered) ? offered : null
  },
)

/** The household's, and the open one first: as it was opened, which is how the catalogue on the screen knows it. */
export const sourcesOf: Get<readonly Source[]> = remembered(
  state => [state.source, state.bootstrap, state.personalSources],
  ({ source, bootstrap, personalSources }) => [
    ...(source ? [source] : []),
    ...sourcesOfNow(assignedSources({ bootstrap }), personalSources),
  ],
)

/** What plays may have been listed, or kept, before its provider got a new password. */
export function descriptorOfNow(state: AppState, descriptor: PlaybackDescriptor): PlaybackDescriptor {
  const { source } = state
  const renewed = renewedSource(state)
  const { url } = withLoginOfNow(sourcesOf(state), { descriptor: { url: descriptor.url } }).descriptor
  return { ...descriptor, url: source && renewed ? withRenewedLogin(source, renewed, url) : url }
}
