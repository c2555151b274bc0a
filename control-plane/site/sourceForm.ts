// What a television should play, as a person fills it in.

import { createHmac } from 'node:crypto'
import { playlistAddress, xtreamAddress } from '../../src/live/address'
import type { Source } from '../../src/live/records'
import type { Television } from '../household'

/** Answers a source, or the line that says what is missing. */
export function sourceOf(form: URLSearchParams): Source | string {
  const field = (name: string) => (form.get(name) ?? '').trim()
  switch (form.get('plays')) {
    case 'demo':
      return { kind: 'demo' }
    case 'm3u': {
      const text = field('playlist')
      const playlist = playlistAddress(text) ?? (/^#EXTINF/im.test(text) ? text : undefined)
      return playlist ? { kind: 'm3u', playlist } : 'That is neither the address of a playlist nor its text.'
    }
    case 'xtream': {
      const address = xtreamAddress(field('server'))
      if (!address) return 'Check the server address: it looks like http://tv.example.com:8080.'
      const username = field('username') || address.username
      const password = field('password') || address.password
      if (!username || !password) return 'Your provider gave you a user name and a password. Both are needed.'
      return { kind: 'xtream', baseUrl: address.baseUrl, username, password }
    }
    default:
      return 'Choose what this television plays.'
  }
}

/** Tells the sources of a television apart in its page's forms, where the login must not stand. */
export function sourceKey(source: Source, { secretHash }: Television): string {
  return createHmac('sha256', secretHash).update(JSON.stringify(source)).digest('hex').slice(0, 16)
}

/** Names a source without giving its login away. */
export function sourceName(source: Source): string {
  if (source.kind === 'm3u')
    return playlistAddress(source.playlist) ? `Playlist at ${hostOf(source.playlist)}` : 'Playlist'
  if (source.kind === 'xtream') return `${source.username} at ${hostOf(source.baseUrl)}`
  return source.kind === 'demo' ? 'Kavri demo' : 'Media servers'
}

function hostOf(address: string): string {
  return URL.canParse(address) ? new URL(address).host : 'your provider'
}
