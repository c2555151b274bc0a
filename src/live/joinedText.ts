// Many short texts as a few long ones. The TV's engine finds a word in them a hundred times faster than in each by itself.

import type { Slices } from './slices'

/** Searched within a few milliseconds. */
const BLOCK_CHARS = 131_072

type Block = { text: string; starts: number[]; first: number }

export function createJoinedText(slices: Slices) {
  const blocks: Block[] = []
  let texts: string[] = []
  let chars = 0
  let count = 0

  function close(): void {
    if (texts.length === 0) return
    const starts: number[] = []
    let length = 0
    for (const text of texts) {
      starts.push(length)
      length += text.length + 1
    }
    blocks.push({ text: texts.join('\n'), starts, first: count - texts.length })
    texts = []
    chars = 0
  }

  return {
    add(text: string): void {
      texts.push(text)
      count += 1
      chars += text.length + 1
      if (chars >= BLOCK_CHARS) close()
    },

    /** Which of the texts hold one of the needles, by the order in which they were added. */
    async placesOf(needles: readonly string[]): Promise<Set<number>> {
      close()
      const places = new Set<number>()
      for (const needle of needles) {
        if (needle === '') continue
        for (const { text, starts, first } of blocks) {
          for (let at = text.indexOf(needle); at >= 0; ) {
            const place = placeAt(at, starts)
            places.add(first + place)
            // Once is enough for a text.
            const next = starts[place + 1]
            at = next === undefined ? -1 : text.indexOf(needle, next)
          }
          if (slices.isOver()) await slices.next()
        }
      }
      return places
    },
  }
}

/** The last text that starts at or before this. */
function placeAt(at: number, starts: readonly number[]): number {
  let low = 0
  let high = starts.length - 1
  while (low < high) {
    const middle = (low + high + 1) >> 1
    if ((starts[middle] ?? 0) <= at) low = middle
    else high = middle - 1
  }
  return low
}
