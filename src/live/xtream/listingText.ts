import { utf8Text } from '../../platform/utf8'

/** The text of a short guide's or archive's field: some panels send it plain, others as Base64. */
export function listingText(value: unknown): string | undefined {
  if (typeof value !== 'string') return undefined
  const text = value.trim()
  const decoded = decodedBase64(withoutFill(text))
  return (decoded ?? text).trim() || undefined
}

const DIGITS = 'ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/'

/** All but tab, line feed and carriage return, which descriptions hold. */
const isControl = (byte: number) => (byte < 32 && byte !== 9 && byte !== 10 && byte !== 13) || byte === 127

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
  const bytes: number[] = []
  let bits = 0
  let held = 0
  for (const digit of digits) {
    held = ((held << 6) | DIGITS.indexOf(digit)) & 0xfff
    bits += 6
    if (bits < 8) continue
    bits -= 8
    bytes.push((held >> bits) & 0xff)
  }
  // An encoder leaves less than a digit over, all of it zero.
  if (bits >= 6 || (held & ((1 << bits) - 1)) !== 0) return undefined
  return bytes.some(isControl) ? undefined : utf8Text(bytes)
}
