import { offeredSource, sameSource } from '../../../household/sources'
import { withRenewedLogin } from '../../../live/address'
import type { Source } from '../../../live/records'
import type { AppState } from '../appState'
import { type Get, remembered } from './remembered'

/** The open source with the password that the household gave it meanwhile, or null while it is as it was opened. */
export const renewedSource: Get<Source | null> = remembered(
  state => [state.source, state.bootstrap, state.personalSources],
  ({ source, bootstrap, personalSources }) => {
    const assigned = bootstrap?.status === 'active' ? bootstrap.assignedSources : []
    const offered = offeredSource(source, assigned, personalSources, [])
    return source && offered && !sameSource(source, offered) ? offered : null
  },
)

/** An address of the open source as it plays once the household has renewed the password. */
export function addressOfNow(state: AppState, url: string): string {
  const { source } = state
  const renewed = renewedSource(state)
  return source && renewed ? withRenewedLogin(source, renewed, url) : url
}
