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
