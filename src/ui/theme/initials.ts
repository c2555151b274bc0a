const REGION_PREFIX = /^[A-Za-z]{2,3}\s*[:|]\s*/
const BRACKETED = /[([{][^)\]}]*[)\]}]/g
const PUNCTUATION = /[()[\]{}:|.,\-–—_'"!?&+/*#]/g

/** Up to two capital letters that stand for a channel, source or person without a picture. */
export function initials(label: string): string {
  // Providers write "UK: BBC One"; every tile of such a list would otherwise begin with the same U.
  const name = label.trim().replace(REGION_PREFIX, '')
  // "(HD)" says nothing about the channel, unless it is all there is.
  const plain = name.replace(BRACKETED, ' ').trim() || name
  const words = plain.replace(PUNCTUATION, ' ').split(/\s+/).filter(Boolean)
  const first = characters(words[0])
  const second = words.length > 1 ? characters(words[words.length - 1])[0] : first[1]
  return `${first[0] ?? ''}${second ?? ''}`.toUpperCase()
}

/** Whole characters, so that an emoji or an accented letter is never cut in half. */
function characters(word = ''): string[] {
  return Array.from(word.normalize('NFC'))
}
