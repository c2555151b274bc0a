// Settings and profiles: what opens them, and what may not go on under them.

import type { AppStore } from '../state/appState'
import { questionOpen, settingsOpen } from '../state/derived/screen'
import type { PanelState } from '../state/panel'
import { step } from '../step'

export function createPanel({ store }: { store: AppStore }) {
  return {
    // Without a section, the one from the last visit is reset to null.
    open(panel: NonNullable<PanelState['panel']>, settingsSection: PanelState['settingsSection'] = null): void {
      store.setState({ panel, settingsSection, notice: null })
    },
    close: () => store.setState({ panel: null, notice: null }),
    // Unlike `close`, leaves the notice standing for the viewer to read.
    forget: () => store.setState({ panel: null }),
  }
}

export type Panel = ReturnType<typeof createPanel>

export const STOP_PREVIEW_UNDER_PANELS = step(
  'stop the preview under panels and questions',
  state => [settingsOpen(state) || questionOpen(state)],
  ({ store, player }) => {
    // Closing a panel changes the watched value too, so the state is asked again before stopping.
    // Playback outside the preview goes on under panels.
    const state = store.getState()
    if (state.inPreview && (settingsOpen(state) || questionOpen(state))) player.stop()
  },
)
