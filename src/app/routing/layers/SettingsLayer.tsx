/*
 * Shows the settings while the panel is 'settings'. The outer component only watches the panel;
 * the inner one gathers the state for SourceList and lives as long as the panel is open.
 */
import { useState } from 'react'
import { useStore } from 'zustand'
import { useShallow } from 'zustand/react/shallow'
import SourceList from '../../../settings/SourceList'
import type { Root } from '../../root'
import { settingsCovered } from '../../state/derived/screen'
import { createSettingsParts } from '../settingsParts'
import { Coverable } from './Coverable'
import { usePanelBack } from './panelBack'

export function SettingsLayer({ root }: { root: Root }) {
  const isOpen = useStore(root.store, state => state.panel === 'settings')
  return isOpen && <OpenSettings root={root} />
}

function OpenSettings({ root }: { root: Root }) {
  const { store } = root
  // The parts are made once per opening and kept over redraws. They are themselves the selector
  // that the next line runs on the store, compared field by field.
  const [parts] = useState(() => createSettingsParts(root))
  const state = useStore(store, useShallow(parts))
  const section = useStore(store, ({ settingsSection }) => settingsSection)
  const isCovered = useStore(store, settingsCovered)
  const registerBack = usePanelBack(root)
  return (
    <Coverable covered={isCovered}>
      <SourceList state={state} initialSection={section ?? undefined} covered={isCovered} registerBack={registerBack} />
    </Coverable>
  )
}
