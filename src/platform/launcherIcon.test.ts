/*
 * Drives the icon switcher with a launcher that records each preset it is given and can fail the
 * first few times, then checks how unknown preset values are resolved.
 */
import { expect, test } from 'vitest'
import { createLauncherIcon, ICON_PRESETS, resolveIconPreset } from './launcherIcon'

function launcher({ failures = 0 } = {}) {
  const applied: string[] = []
  let left = failures
  const icon = createLauncherIcon({
    async apply(preset) {
      applied.push(preset)
      // With `failures` at 1 the first call throws and the second passes. The preset is recorded
      // before either outcome.
      if (left-- > 0) throw new Error('launcher busy')
    },
  })
  return { icon, applied }
}

test('a burst of requests switches once, to the last one', async () => {
  const { icon, applied } = launcher()
  // Each request overwrites the wanted preset at once, and the queued switches read it when they
  // run. The later ones find it already shown.
  await Promise.all([icon.select('gold-carbon'), icon.select('teal-carbon'), icon.select('lime-gradient')])
  await icon.select('lime-gradient')
  expect(applied).toEqual(['lime-gradient'])
})

test('a failed switch is told and tried again at the next request', async () => {
  const { icon, applied } = launcher({ failures: 1 })
  await expect(icon.select('rose-carbon')).rejects.toThrow('launcher busy')
  // A preset counts as shown only after `apply` succeeds, so the same one is sent again.
  await icon.select('rose-carbon')
  expect(applied).toEqual(['rose-carbon', 'rose-carbon'])
})

test('only known presets reach the launcher', async () => {
  expect(['violet-gradient', 'Violet-Gradient', '', 7, undefined].map(resolveIconPreset)).toEqual([
    'violet-gradient',
    ...Array(4).fill('ember-carbon'),
  ])
  expect(ICON_PRESETS.find(preset => preset.id === 'gold-gradient')).toEqual({
    id: 'gold-gradient',
    name: 'Gold Gradient',
    background: ['#0C0A09', '#78602A'],
    arc: ['#F7E7B5', '#C4A35A', '#78602A'],
  })
  await createLauncherIcon(undefined).select('gold-carbon')
})
