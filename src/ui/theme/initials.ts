const REGION_PREFIX = /^[A-Za-z]{2,3}\s*[:|]\s*/
// One that is never closed is found as well, and kept: else each of many would be searched to the end.
const BRACKETED = /[([{][^)\]}]*([)\]}])?/g
const PUNCTUATION = /[()[\]{}:|.,\-–—_'"!?&+/*#]/g

/** Up to two capital letters that stand for a channel, source or person without a picture. */
export function initials(label: string): string {
  // Providers write "UK: BBC One"; every tile of such a list would otherwise begin with the same U.
  const name = label.trim().replace(REGION_PREFIX, '')
  // "(HD)" says nothing about the channel, unless it is all there is.
  const plain = name.replace(BRACKETED, (found, end) => (end ? ' ' : found)).trim() || name
  const words = plain.replace(PUNCTUATION, ' ').split(/\s+/).filter(Boolean)
  const first = characters(words[0])
  const second = words.length > 1 ? characters(words[words.length - 1])[0] : first[1]
  return `${first[0] ?? ''}${second ?? ''}`.toUpperCase()
}

// Two letters make a flag, and an emoji may carry a skin, a style or further emoji.
const CHARACTER = /(?:[\u{1f1e6}-\u{1f1ff}]{2}|.)(?:[\ufe0f\u{1f3fb}-\u{1f3ff}\u{e0020}-\u{e007f}]|\u200d.)*/gsu

/** Whole characters, so that a flag, an emoji or an accented letter is never cut in half. */
export function characters(word = ''): string[] {
  return word.normalize('NFC').match(CHARACTER) ?? []
}
