// Which channels a kids profile may see: those that can play nothing else than what is rated for kids.

import type { Steps } from '../live/steps'
import type { MediaCatalog } from '../media/records'
import { TIMER_TURNS } from '../platform/ports/readTurns'
import { knowledgeOf } from './knowledge'
import type { Channel } from './lineup'
import { catalogTitleSteps, passesForKids, takes } from './pool'

type Played = Pick<Channel, 'content' | 'blocks'>

const STEP_TITLES = 2000

/** Whether the channel is for kids, where that is known already. */
export function kidsKnown(channel: Played, catalog: MediaCatalog): boolean | undefined {
  return knowledgeOf(catalog).kids.get(kidsKey(channel))
}

export function sameForKids(a: Played, b: Played): boolean {
  return kidsKey(a) === kidsKey(b)
}

/** Finds out about the channels bit by bit. Answers false when stopped; what it found until then stays known. */
export async function kidsChannelsLater(
  channels: readonly Played[],
  catalog: MediaCatalog,
  { signal, nextTurn = TIMER_TURNS.nextTurn }: { signal: { aborted: boolean }; nextTurn?: () => Promise<void> },
): Promise<boolean> {
  for (const channel of channels) {
    if (signal.aborted) return false
    const steps = kidsCanSeeSteps(channel, catalog)
    while (!steps.next().done) {
      await nextTurn()
      if (signal.aborted) return false
    }
  }
  return true
}

export function* kidsCanSeeSteps(channel: Played, catalog: MediaCatalog): Steps<boolean> {
  const { kids } = knowledgeOf(catalog)
  const key = kidsKey(channel)
  const known = kids.get(key)
  if (known !== undefined) return known
  const tests = [channel.content, ...channel.blocks.map(({ content }) => content)].map(takes)
  let plays = false
  let passes = true
  let scanned = 0
  for (const title of yield* catalogTitleSteps(catalog)) {
    if (scanned > 0 && scanned % STEP_TITLES === 0) yield
    scanned += 1
    if (!tests.some(isTaken => isTaken(title))) continue
    plays = true
    passes = passesForKids(title)
    if (!passes) break
  }
  const answer = kids.get(key) ?? (plays && passes)
  kids.set(key, answer)
  return answer
}

function kidsKey({ content, blocks }: Played): string {
  return JSON.stringify([content, blocks.map(block => block.content)])
}
