// The key on which genres, seasons and category names match words. It has one space at each end, so that "does this
// phrase occur as whole words" is a plain substring test between two keys.

export function folded(text: string): string {
  if (PRINTABLE_ASCII.test(text)) {
    return ` ${text
      .toLowerCase()
      .replace(/'/g, '')
      .replace(/[^a-z0-9]+/g, ' ')
      .trim()} `
  }
  const plain = text
    .normalize('NFKD')
    .replace(/[\u0300-\u036f]/g, '')
    .toLowerCase()
    // "Don't" is one word, however its apostrophe is written.
    .replace(/['\u2019]/g, '')
    .replace(/[^\p{L}\p{N}]+/gu, ' ')
  return ` ${plain.trim()} `
}

/** Whether `folded(name)` is the name's search text with a space at each end, so that no second key need be stored. */
export function foldsToWords(name: string): boolean {
  return PRINTABLE_ASCII.test(name) && !name.includes("'")
}

const PRINTABLE_ASCII = /^[ -~]*$/
