// The provider refused the source's login while its kept channels still show: does the viewer want another source?

import { deviceWords, sourceErrorLine } from '../../household/deviceWords'
import { SourceError } from '../../live/records'
import type { AppStore } from '../state/appState'
import type { Panel } from './panel'

/** Why the viewer is asked for another source. */
export const REFUSED_LOGIN = sourceErrorLine(new SourceError('auth', 'Xtream login was rejected.'), deviceWords)

export function createLoginQuestion({ store, panel }: { store: AppStore; panel: Panel }) {
  return {
    dismiss: () => store.setState({ loginPromptDismissed: true }),

    /** Leads to the household's sources, with the reason above them. The channels stay until another one is open. */
    changeSource(): void {
      panel.open('settings', 'sources')
      store.setState({ loginRejected: false, notice: REFUSED_LOGIN })
    },
  }
}
