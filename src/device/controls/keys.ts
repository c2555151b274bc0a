// By which names and under which key the controls of a source are kept. Every television that opens the same source works
// out the same ones, and nobody else can: the control plane sees neither the source nor its categories.

import { hkdf } from '@noble/hashes/hkdf.js'
import { hmac } from '@noble/hashes/hmac.js'
import { sha256 } from '@noble/hashes/sha2.js'
import { bytesToHex, utf8ToBytes } from '@noble/hashes/utils.js'
import { base64urlnopad } from '@scure/base'
import type { CatalogKind, Source } from '../../live/records'
import { createSlices } from '../../live/slices'
import { type ReadTurns, TIMER_TURNS } from '../../platform/ports/readTurns'
import { wholeCharacters } from '../../platform/wholeCharacters'

export type ControlKeys = {
  /** Names the record, in the file cache and at the control plane. */
  lookupId: string
  /** Seals the record. */
  key: Uint8Array
  /** Turns category names into ids. */
  nameKey: Uint8Array
  /** Another television can tell that it is the same source. */
  syncs: boolean
}

// Changing one of these would unlock every category of every household.
const LABELS = {
  lookupId: 'kavri-categories-id-v1',
  key: 'kavri-categories-key-v1',
  nameKey: 'kavri-categories-name-v1',
}

/** null for a source without categories of its own. A pasted playlist is hashed whole, which takes a TV seconds. */
export async function controlKeys(source: Source, turns: ReadTurns = TIMER_TURNS): Promise<ControlKeys | null> {
  const shared = sourceIdentity(source)
  const identity = shared ?? (await ownIdentity(source, turns))
  if (identity === null) return null
  const derived = (label: string) => hkdf(sha256, utf8ToBytes(identity), undefined, utf8ToBytes(label), 32)
  return {
    lookupId: bytesToHex(derived(LABELS.lookupId)),
    key: derived(LABELS.key),
    nameKey: derived(LABELS.nameKey),
    syncs: shared !== null,
  }
}

/** What a source is on any television, or null where another television couldn't tell. Passwords change; it doesn't. */
export function sourceIdentity(source: Source): string | null {
  if (source.kind === 'xtream') return `xtream\n${normalAddress(source.baseUrl)}\n${source.username.trim()}`
  const address = source.kind === 'm3u' ? source.playlist.trim() : ''
  return /^https?:\/\/\S+$/i.test(address) ? `m3u\n${address}` : null
}

/** Scheme, user, host and port mean the same in any letter case; a path does not. */
export function normalAddress(address: string): string {
  const text = withoutSlashes(address.trim())
  const scheme = text.indexOf('://')
  if (scheme < 0) return text.toLowerCase()
  const path = text.indexOf('/', scheme + 3)
  return path < 0 ? text.toLowerCase() : text.slice(0, path).toLowerCase() + text.slice(path)
}

function withoutSlashes(text: string): string {
  let end = text.length
  while (text.charAt(end - 1) === '/') end -= 1
  return text.slice(0, end)
}

async function ownIdentity(source: Source, turns: ReadTurns): Promise<string | null> {
  if (source.kind === 'demo') return 'demo'
  return source.kind === 'm3u' ? `m3u-text\n${await textHash(source.playlist, turns)}` : null
}

const HASHED_CHARS = 16_384

async function textHash(text: string, turns: ReadTurns): Promise<string> {
  const hash = sha256.create()
  const slices = createSlices(turns)
  let at = 0
  while (at < text.length) {
    const end = at + HASHED_CHARS < text.length ? wholeCharacters(text, at + HASHED_CHARS) : text.length
    hash.update(utf8ToBytes(text.slice(at, end)))
    at = end
    if (slices.isOver()) await slices.next()
  }
  return bytesToHex(hash.digest())
}

const prepared = new WeakMap<Uint8Array, ReturnType<typeof hmac.create>>()
const ID_BYTES = 16

/** The id of a category. It says nothing of the name to whoever lacks the key. */
export function categoryName(nameKey: Uint8Array, kind: CatalogKind, name: string): string {
  // Setting up the key costs as much as the name itself, and a source has hundreds of categories.
  const keyed = prepared.get(nameKey) ?? hmac.create(sha256, nameKey)
  prepared.set(nameKey, keyed)
  const digest = keyed
    .clone()
    .update(utf8ToBytes(`${kind}\n${name}`))
    .digest()
  return base64urlnopad.encode(digest.subarray(0, ID_BYTES))
}
