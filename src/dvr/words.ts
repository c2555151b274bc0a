// How recording speaks to the viewer: sizes, durations, rules, storage targets and why something went wrong.

import { scrubText } from '../platform/scrub'
import type { DvrRepeat, DvrStorage } from './records'

const GIGABYTE = 2 ** 30
const MEGABYTE = 2 ** 20

export function formatBytes(bytes: number | null | undefined): string {
  if (typeof bytes !== 'number' || !Number.isFinite(bytes) || bytes < 0) return ''
  if (bytes >= GIGABYTE) return `${(Math.round((bytes / GIGABYTE) * 10) / 10).toFixed(1)} GB`
  if (bytes >= MEGABYTE) return `${Math.round(bytes / MEGABYTE)} MB`
  if (bytes >= 1024) return `${Math.round(bytes / 1024)} KB`
  return `${Math.round(bytes)} B`
}

export function formatDurationMs(ms: number): string {
  const minutes = Math.floor(Math.max(0, ms) / 60_000)
  if (minutes < 1) return '< 1m'
  const hours = Math.floor(minutes / 60)
  const rest = minutes % 60
  if (hours === 0) return `${minutes}m`
  return rest === 0 ? `${hours}h` : `${hours}h ${rest}m`
}

export function formatRepeatRule(repeat: DvrRepeat): string {
  return { once: 'Just once', daily: 'Daily', weekly: 'Weekly', ...SERIES_RULES }[repeat]
}

const SERIES_RULES = { new_episodes: 'New episodes only', all_episodes: 'All episodes' }

/** One line that names a storage target and never its login. */
export function describeDvrStorage(storage: DvrStorage | null): string {
  if (!storage) return 'Not configured'
  const label = storage.label?.trim()
  if (label) return label
  if (storage.kind === 'local') return storage.path || 'Local folder'
  if (storage.kind === 'webdav') return webAddress(storage.url)
  const folder = storage.path?.replace(/^\/+/, '')
  return `smb://${storage.host}/${storage.share}${folder ? `/${folder}` : ''}`
}

const DEFAULT_PORTS: Record<string, string> = { http: '80', https: '443' }

/** Host, port and path. A login typed into the address stays hidden. */
function webAddress(url: string): string {
  const [, scheme = '', host = '', port, path = ''] =
    /^(https?):\/\/(?:[^/?#]*@)?(\[[^\]]+\]|[^:/?#]+)(?::(\d*))?([^?#]*)/i.exec(url) ?? []
  if (!host) return url
  const shownPort = port && port !== DEFAULT_PORTS[scheme.toLowerCase()] ? `:${port}` : ''
  return `${host.toLowerCase()}${shownPort}${path === '/' ? '' : path}`
}

const STORAGE_WORD = new RegExp(
  `\\b(?:${[
    ...[
      'smb',
      'webdav',
      'permission',
      'denied',
      'access',
      'auth',
      'logon',
      'disk full',
      'no space',
      'enospc',
      'eacces',
    ],
    'not mounted',
    'upload failed',
    'storage',
    'read-only',
    'unreachable',
    'share',
  ].join('|')})\\b`,
  'i',
)

/** Whether a recorder's message is about where it writes, not about what it receives. */
export function isDvrStorageError(text: string | undefined): boolean {
  return text !== undefined && STORAGE_WORD.test(text)
}

/** What a failure says, or nothing. */
export function messageOf(error: unknown): string {
  return error instanceof Error ? error.message : typeof error === 'string' ? error : ''
}

export type DvrFailureKind = 'stream' | 'storage' | 'missed' | 'orphaned'

const LONGEST_REASON = 80

/** Why a recording failed, in the viewer's words. */
export function friendlyDvrFailureReason(error: string | undefined, kind: DvrFailureKind = 'stream'): string {
  if (kind === 'missed') return 'Missed — device was off or offline'
  if (kind === 'orphaned') return 'Interrupted — app was closed or asleep'
  const text = (error ?? '').trim()
  const lower = text.toLowerCase()
  const says = (...words: string[]) => words.some(word => lower.includes(word))
  if (kind === 'storage' || isDvrStorageError(text)) {
    if (says('no space', 'disk full', 'enospc')) return 'Storage full — free up space or raise your limit'
    if (says('permission', 'denied', 'auth', 'logon', 'read-only')) {
      return 'Storage permission denied — check share login'
    }
    return 'Storage unreachable — check your NAS or drive'
  }
  if (text === '') return 'Stream disconnected'
  if (says('timed out', 'timeout', 'nsurlerrordomain', 'econnreset', 'broken pipe', 'network connection was lost')) {
    return 'Stream disconnected'
  }
  if (says('no stream data')) return 'Channel stream returned no video'
  // A recorder may quote the stream's address, and that carries the provider's login.
  const safe = scrubText(text)
  return safe.length <= LONGEST_REASON ? safe : `${safe.slice(0, LONGEST_REASON - 3)}…`
}
