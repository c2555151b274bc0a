// The server address that a viewer typed.

const LONGEST = 500
const ADDRESS = /^(https?):\/\/([\w-]+(?:\.[\w-]+)*|\[(?=[^\]]*:)[0-9a-f:.]+\])(:\d{1,5})?(\/[^?#@\s]*)?$/i

/** Without what doesn't matter, so that one server has one address; null when it is none. */
export function serverAddress(text: string): string | null {
  const parts = partsOf(text)
  return parts && `${parts.scheme}://${parts.host}${parts.port}${parts.path}`
}

export function serverHost(text: string): string | null {
  return partsOf(text)?.host ?? null
}

function partsOf(text: string) {
  const trimmed = text.trim()
  const match = trimmed.length > LONGEST ? null : ADDRESS.exec(trimmed)
  if (!match) return null
  const [, scheme = '', host = '', port = '', path = ''] = match
  const number = Number(port.slice(1))
  if (port && (number < 1 || number > 65_535)) return null
  return { scheme: scheme.toLowerCase(), host: host.toLowerCase(), port, path: withoutSlashes(path) }
}

function withoutSlashes(path: string): string {
  let end = path.length
  while (path[end - 1] === '/') end -= 1
  return path.slice(0, end)
}
