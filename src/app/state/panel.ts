import type { SectionId } from '../../settings/sections'

/** What covers the television while the viewer sets something. */
export type PanelState = {
  panel: 'settings' | 'profiles' | null
  /** The section that the settings open at, where it isn't their list. */
  settingsSection: SectionId | null
  /** A source that was chosen in the settings is being opened. */
  openingSource: boolean
}

export const FIRST_PANEL: PanelState = { panel: null, settingsSection: null, openingSource: false }
