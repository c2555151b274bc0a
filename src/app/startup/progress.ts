import { deviceWords } from '../../household/deviceWords'

const STEPS = [
  { name: 'device', caption: `Checking ${deviceWords.thisDevice}`, weight: 0.15 },
  { name: 'channels', caption: 'Loading your channels', weight: 0.45 },
  { name: 'guide', caption: 'Reading the guide', weight: 0.1 },
  { name: 'media', caption: 'Opening your media libraries', weight: 0.15 },
  { name: 'artwork', caption: 'Getting artwork ready', weight: 0.15 },
] as const

export type StartupStep = (typeof STEPS)[number]['name']

/** How far the start is, from 0 to 1, and the line that tells what is under way. */
export function startupProgress(done: ReadonlySet<StartupStep>): { progress: number; caption: string } {
  const sum = STEPS.reduce((total, step) => total + (done.has(step.name) ? step.weight : 0), 0)
  return {
    // The weights don't add up to exactly 1 in binary, and the screen leaves at 1.
    progress: Math.min(1, Math.round(sum * 1000) / 1000),
    caption: STEPS.find(step => !done.has(step.name))?.caption ?? 'Ready',
  }
}
