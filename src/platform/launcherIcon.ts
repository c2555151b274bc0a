// The operator chooses which design the TV's launcher shows for the app.

import type { LauncherIconModule } from './native'
import { createExclusive } from './stores/exclusive'

export type IconPreset = {
  id: string
  name: string
  /** Start and end colour. */
  background: readonly [string, string]
  /** Lightest first. */
  arc: readonly [string, string, string]
}

const CARBON = '#0C0A09'

const HUES: readonly (readonly [hue: string, light: string, middle: string, dark: string])[] = [
  ['ember', '#FFD2BC', '#E8785A', '#A9432C'],
  ['crimson', '#FFD3D3', '#EF6262', '#9E2929'],
  ['rose', '#FFD5E8', '#EC7DAA', '#92345B'],
  ['orange', '#FFE0C4', '#F39750', '#9C4A17'],
  ['amber', '#FFE7B0', '#E7B54A', '#8C621A'],
  ['gold', '#F7E7B5', '#C4A35A', '#78602A'],
  ['lime', '#E7F5BB', '#ADCC64', '#586F24'],
  ['emerald', '#C7F5DD', '#58C58C', '#246B46'],
  ['teal', '#C0F1ED', '#53BDB4', '#246660'],
  ['cyan', '#D0F3FC', '#5DBFDA', '#296C81'],
  ['sapphire', '#D2E5FF', '#6A9EE8', '#304F88'],
  ['violet', '#EBDFFF', '#AE8AE5', '#62408C'],
]

export const ICON_PRESETS: readonly IconPreset[] = HUES.flatMap(([hue, ...arc]) => {
  const name = hue.charAt(0).toUpperCase() + hue.slice(1)
  return [
    { id: `${hue}-carbon`, name: `${name} Carbon`, background: [CARBON, CARBON], arc },
    { id: `${hue}-gradient`, name: `${name} Gradient`, background: [CARBON, arc[2]], arc },
  ] as const
})

export const DEFAULT_ICON_PRESET = 'ember-carbon'

export function isIconPreset(value: unknown): value is string {
  return ICON_PRESETS.some(preset => preset.id === value)
}

export function resolveIconPreset(value: unknown): string {
  return isIconPreset(value) ? value : DEFAULT_ICON_PRESET
}

/** Switches the icon one request at a time, and only to the latest one asked for: launchers redraw at every switch. */
export function createLauncherIcon(module: LauncherIconModule | undefined) {
  const exclusive = createExclusive()
  let wanted = DEFAULT_ICON_PRESET
  let shown: string | undefined
  return {
    /** Fails when the switch does. A host without launcher icons does nothing. */
    select(value?: unknown): Promise<void> {
      wanted = resolveIconPreset(value)
      return exclusive(async () => {
        const preset = wanted
        if (!module || preset === shown) return
        await module.apply(preset)
        shown = preset
      })
    },
  }
}
