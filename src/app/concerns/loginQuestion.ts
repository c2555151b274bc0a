// The provider refused the source's login while its kept channels still show: does the viewer want another source?

import { deviceWords, sourceErrorLine } from '../../household/deviceWords'
import { SourceError } from '../../live/records'
import type { AppStore } from '../state/appState'
import { NO_SOURCE } from '../state/source'
import type { Player } from './player'
import type { Sources } from './sources'

/** Why the viewer is asked for another source. */
export const REFUSED_LOGIN = sourceErrorLine(new SourceError('auth', 'Xtream login was rejected.'), deviceWords)

type Ports = { store: AppStore; sources: Sources; player: Pick<Player, 'stop'> }

export function createLoginQuestion({ store, sources, player }: Ports) {
  return {
    dismiss: () => store.setState({ loginPromptDismissed: true }),

    /** Closes the catalogue, so that the choice of source shows with the reason above it. */
    changeSource(): void {
      const leftSource = store.getState().source
      player.stop()
      sources.cancel()
      store.setState({ ...NO_SOURCE, choosing: true, notice: REFUSED_LOGIN, leftSource })
    },

    /** Back to the channels as they were, for a viewer who has no other source after all. */
    keepSource(): void {
      const { leftSource } = store.getState()
      if (!leftSource) return
      sources.cancel()
      store.setState({ ...NO_SOURCE, notice: null, loginPromptDismissed: true })
      sources.open(leftSource, false).catch(error => {
        store.setState({ choosing: true, notice: sourceErrorLine(error), leftSource: null })
      })
    },
  }
}
