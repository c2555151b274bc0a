// What XMLHttpRequest and fetch share: addresses and bodies.

export type RequestBody = string | ArrayBuffer | ArrayBufferView | URLSearchParams

export function absolute(url: string | URL): string {
  const base = globalThis.location?.href
  return URL.canParse(String(url), base) ? new URL(url, base).href : String(url)
}

/** The bytes to send, and the content type that goes with them when the caller names none. */
export function bodyOf(body: RequestBody | null | undefined): { bytes?: Uint8Array; type?: string } {
  if (body === null || body === undefined) return {}
  if (body instanceof ArrayBuffer) return { bytes: new Uint8Array(body) }
  if (ArrayBuffer.isView(body)) return { bytes: new Uint8Array(body.buffer, body.byteOffset, body.byteLength) }
  const isForm = body instanceof URLSearchParams
  const type = isForm ? 'application/x-www-form-urlencoded;charset=UTF-8' : 'text/plain;charset=UTF-8'
  return { bytes: new TextEncoder().encode(String(body)), type }
}
