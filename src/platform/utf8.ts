/** The text that the bytes stand for, or undefined when they are not UTF-8. The TV's engine has no decoder of its own. */
export function utf8Text(bytes: ArrayLike<number>): string | undefined {
  try {
    return decodeURIComponent(Array.from(bytes, escaped).join(''))
  } catch {
    return undefined
  }
}

function escaped(byte: number): string {
  return `%${byte.toString(16).padStart(2, '0')}`
}
