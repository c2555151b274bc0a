// How the app speaks of the device it runs on, and the lines that say why something did not load.

import { SourceError } from '../live/records'

export type DeviceWords = {
  thisDevice: string
  /** At the start of a sentence. */
  ThisDevice: string
  deviceKind: string
  /** What a change for the whole account reaches. */
  everyDevice: string
  pairLede: string
  setupCodeHint: string
  typeLogin: string
  mediaServerMessage(error: Error): string
}

export const deviceWords: DeviceWords = {
  thisDevice: 'this TV',
  ThisDevice: 'This TV',
  deviceKind: 'TV',
  everyDevice: 'every TV',
  pairLede: 'Link this TV from your phone — no typing with the remote.',
  setupCodeHint: 'Use the remote, or open the keyboard to type from your phone.',
  typeLogin: 'Type them with the remote, or on your phone.',
  mediaServerMessage: error => error.message,
}

const LOGIN_REFUSED = 'This source didn’t accept the login. Check the username and password, or ask your provider.'

export function sourceErrorLine(error: unknown, words: DeviceWords = deviceWords): string {
  if (!(error instanceof SourceError)) return 'Couldn’t load this source. Try again.'
  if (error.kind === 'auth') return LOGIN_REFUSED
  if (error.kind === 'parse') {
    return `This source sent nothing ${words.thisDevice} can play. Check its address, or ask your provider.`
  }
  if (error.kind === 'storage') {
    return `${capitalized(words.thisDevice)}’s storage is full. Make some room on it, then try again.`
  }
  switch (error.reason) {
    case 'not-found':
      return `Couldn’t find this source. Check ${words.thisDevice}’s connection and the address for typos, then try again.`
    case 'refused':
      return 'This source isn’t answering. Check the port, or ask your provider if it’s down.'
    case 'tls':
      return `${capitalized(words.thisDevice)} couldn’t make a secure connection to this source. Check ${words.thisDevice}’s date and time, or ask your provider.`
    case 'timeout':
      return 'This source took too long to answer. Try again in a moment, or ask your provider.'
    default:
      return `Couldn’t reach this source. Check ${words.thisDevice}’s connection and the source’s address, then try again.`
  }
}

export function seriesErrorLine(error: unknown, words: DeviceWords = deviceWords): string {
  if (error instanceof SourceError && error.kind === 'auth') return LOGIN_REFUSED
  if (error instanceof SourceError && error.kind === 'network') {
    return `Couldn’t load this series. Check ${words.thisDevice}’s connection, then select it again.`
  }
  return 'Couldn’t load this series. Select it to try again.'
}

/** Names the source that a favourite comes from, by its host alone: the rest of the key holds logins. */
export function otherSourceLine(sourceKey: string): string {
  const address = sourceKey.slice(sourceKey.indexOf(':') + 1)
  // A user name behind the bar may be a mail address, and its "@" ends no login.
  const host = /^https?:\/\/(?:[^@/?#\s|]*@)?([^/?#\s|]+)/i.exec(address)?.[1]
  return host ? `On ${host}` : 'On another source'
}

function capitalized(text: string): string {
  return text.charAt(0).toUpperCase() + text.slice(1)
}
