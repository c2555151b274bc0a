/** The text of a short guide's or archive's field: some panels send it plain, others as Base64. */
export function listingText(value: unknown): string | undefined {
  if (typeof value !== 'string') return undefined
  const text = value.trim()
  const decoded = decodedBase64(withoutFill(text))
  return (decoded ?? text).trim() || undefined
}

const DIGITS = 'ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/'

/** All but tab, line feed and carriage return, which descriptions hold. */
const CONTROL_BYTE = /%(?:0[0-8bcef]|1.|7f)/

function withoutFill(text: string): string {
  let end = text.length
  while (text.charAt(end - 1) === '=') end -= 1
  return text.slice(0, end)
}

/**
 * undefined unless it is what an encoder would have made of some text. One-word titles often consist of Base64's letters
 * alone, and hardly ever stand for text: "Film" would be a control character, a bracket and an f.
 */
function decodedBase64(digits: string): string | undefined {
  if (!digits || !/^[A-Za-z0-9+/]+$/.test(digits)) return undefined
  let escaped = ''
  let bits = 0
  let held = 0
  for (const digit of digits) {
    held = ((held << 6) | DIGITS.indexOf(digit)) & 0xfff
    bits += 6
    if (bits < 8) continue
    bits -= 8
    escaped += `%${((held >> bits) & 0xff).toString(16).padStart(2, '0')}`
  }
  // An encoder leaves less than a digit over, all of it zero.
  if (bits >= 6 || (held & ((1 << bits) - 1)) !== 0) return undefined
  if (CONTROL_BYTE.test(escaped)) return undefined
  try {
    return decodeURIComponent(escaped)
  } catch {
    return undefined
  }
}
