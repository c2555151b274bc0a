import { wholeCharacters } from '../platform/wholeCharacters'
import type { Programme } from './records'

/** Every programme made from a provider's listing goes through here, so that no guide holds whole synopses. */
export function guideProgramme(title: string, startMs: number, endMs: number, description?: string): Programme {
  const cut = description && programmeDescription(description)
  return cut ? { title, startMs, endMs, description: cut } : { title, startMs, endMs }
}

const DESCRIPTION_CHARS = 320
/** A cut goes back to the last space only if half of the text stays. */
const DESCRIPTION_LEAST_CHARS = 160

function programmeDescription(text: string): string {
  const trimmed = text.trim()
  const line = isOneLine(trimmed.slice(0, DESCRIPTION_CHARS + 1)) ? trimmed : trimmed.replace(/\s+/g, ' ')
  if (line.length <= DESCRIPTION_CHARS) return line
  const head = line.slice(0, wholeCharacters(line, DESCRIPTION_CHARS))
  const space = head.lastIndexOf(' ')
  let end = space > DESCRIPTION_LEAST_CHARS ? space : head.length
  while (end > 0 && ' .,;:'.includes(head.charAt(end - 1))) end -= 1
  return `${head.slice(0, end)}…`
}

/** Most texts are, and the TV's engine finds that out ten times faster than it replaces every space by a space. */
const isOneLine = (text: string) => ONE_LINE.test(text) && !text.includes('  ')

/** Nearly all that is no white space but " ". The engine takes twice as long for [\S ], and what is missed costs only time. */
const ONE_LINE = /^[ -~\u00a1-\u167f\u200b-\u2027\u2030-\u205e\u3001-\ufefe]*$/

/**
 * The programmes by start, none beginning before the one ahead of it ends: what overlaps loses its head, and what is
 * wholly covered goes. Guides repeat programmes and let them overlap, and a grid has one row a channel.
 */
export function orderedProgrammes(programmes: readonly Programme[]): Programme[] {
  const ordered: Programme[] = []
  let takenUntil = Number.NEGATIVE_INFINITY
  for (const programme of byStart(programmes)) {
    const startMs = Math.max(programme.startMs, takenUntil)
    if (programme.endMs <= startMs) continue
    ordered.push(startMs === programme.startMs ? programme : { ...programme, startMs })
    takenUntil = programme.endMs
  }
  return ordered
}

function byStart(programmes: readonly Programme[]): readonly Programme[] {
  // Most providers send them in order, and sorting is what the TV's engine is slowest at.
  const isSorted = programmes.every(
    (programme, index) => programme.startMs >= (programmes[index - 1]?.startMs ?? programme.startMs),
  )
  return isSorted ? programmes : [...programmes].sort((a, b) => a.startMs - b.startMs)
}
