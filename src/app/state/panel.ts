/** What covers the television while the viewer sets something. */
export type PanelState = { panel: 'settings' | 'profiles' | null }

export const FIRST_PANEL: PanelState = { panel: null }
