// What the app does with the device itself: its database, its icon on the launcher, its memory.

import { MEMORY_SAMPLE_MS } from '../../telemetry/memory'
import { NOTHING, step } from '../step'

export const OPEN_CATALOGUE_STORE = step(
  'open the catalogue store',
  NOTHING,
  ({ services }) => void services.catalogs.store().catch(() => {}),
)

export const SELECT_LAUNCHER_ICON = step(
  'select the launcher icon',
  state => [state.bootstrap],
  ({ store, services }) => {
    const { bootstrap } = store.getState()
    if (!bootstrap) return
    services.launcherIcon
      .select(bootstrap.status === 'active' ? bootstrap.branding.iconPreset : undefined)
      .catch(() => {})
  },
)

export const SAMPLE_NEW_CATALOGUE = step(
  'sample the memory of a new catalogue',
  state => [state.view],
  ({ store, services }) => void services.memory.catalog(store.getState().view),
)

export const SAMPLE_MEMORY = step(
  'sample the memory as time passes',
  NOTHING,
  ({ services: { clock, life, memory } }) =>
    clock.every(MEMORY_SAMPLE_MS, () => life.state() !== 'background' && memory.sample()),
)
