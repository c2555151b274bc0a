/** The character set that a content type names. */
export function charsetOf(contentType: string | null | undefined): string | undefined {
  return /;\s*charset\s*=\s*"?([^\s";]+)/i.exec(contentType ?? '')?.[1]
}

export function decoderFor(charset: string | undefined): TextDecoder {
  try {
    return new TextDecoder(charset)
  } catch {
    // Servers name sets that nobody knows, such as "utf8mb4". What they send is nearly always UTF-8.
    return new TextDecoder()
  }
}

/** Pictures and sound are full of bytes that no text has, but for UTF-16. One or two prove nothing: guides have them too. */
export function looksLikeText(start: Uint8Array, charset: string | undefined): boolean {
  const mark = ((start[0] ?? 0) << 8) | (start[1] ?? 0)
  if (mark === 0xfffe || mark === 0xfeff || /^utf-?16/i.test(charset ?? '')) return true
  return start.filter(isNoText).length <= start.length / 200
}

// Tabs, line ends and what switches between the sets of Japanese and Korean texts are text.
const isNoText = (byte: number) => byte < 0x09 || (byte >= 0x10 && byte < 0x20 && byte !== 0x1a && byte !== 0x1b)
