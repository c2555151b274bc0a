// What a profile played last.

import { type Answer, allAnswers, thenAnswer } from '../catalog/answer'
import type { CatalogView } from '../catalog/view'
import { atSuccessor, streamOfNow, withoutPassword } from '../live/address'
import { CATALOG_KINDS, type CatalogKind, type Source } from '../live/records'
import { createJsonStore } from '../platform/stores/jsonStore'
import { mapped } from '../platform/stores/mapped'
import { createMemoryPort, type TextPort } from '../platform/stores/ports'
import { isOneOf, isRecord, isText, listOf } from '../platform/stores/shapes'
import { favoriteSourceKey } from './favorites'
import { findAgain } from './foundAgain'
import { withLoginOfNow } from './logins'

export type Recent = {
  name: string
  /** The address plays the entry, and tells it apart from the others. */
  descriptor: { url: string }
  kind: CatalogKind
  adult: boolean
  /** A recording that guarded viewers get nothing of. Kept here, for the recorder may list another storage by now. */
  guarded?: true
  artworkUrl?: string
  /** A live channel's id, for its guide and catch-up. */
  channelId?: string
  posterUrl?: string
  episode?: { show: string; seriesId?: string; season?: number; number: number }
  /** The provider that it was played from. What is locked there is known only while it is the open one. */
  sourceKey?: string
}

export type FollowedRecent = { was: Recent; is: Recent }

/** How recordings are locked, by their addresses. */
export type RecordingLocks = ReadonlyMap<string, { adult?: true; guarded?: true }>

export type Recents = ReturnType<typeof createJsonRecents>

const MAX_RECENTS = 20

export function createJsonRecents(port: TextPort) {
  const { load, set, change } = createJsonStore<Recent[]>(port, stored => listOf(stored).flatMap(recentOf))
  return {
    /** Newest first. */
    list: load,
    async record(recent: Recent): Promise<void> {
      const { url } = recent.descriptor
      await change(stored => [storedForm(recent), ...without(stored, url)].slice(0, MAX_RECENTS))
    },
    async remove(urls: readonly string[]): Promise<void> {
      await change(stored => {
        const left = urls.reduce(without, stored)
        return left.length === stored.length ? stored : left
      })
    },
    /** Takes over how recordings are locked now. */
    async lock(locks: RecordingLocks): Promise<void> {
      await change(stored => mapped(stored, recent => withLock(recent, locks)))
    },
    /** Takes over what became of them. Found twice at once, they must not change places twice: hence the name. */
    async follow(followed: readonly FollowedRecent[]): Promise<void> {
      const now = ({ descriptor, name }: Recent) =>
        followed.find(({ was }) => was.descriptor.url === descriptor.url && was.name === name)?.is
      await change(stored => mapped(stored, recent => now(recent) ?? recent))
    },
    /** For a provider that came back under another address. */
    async moveSource(former: Source, source: Source): Promise<void> {
      await change(stored => mapped(stored, recent => movedTo(former, source, recent)))
    },
    clear: () => set([]),
  }
}

function withLock(recent: Recent, locks: RecordingLocks): Recent {
  const lock = locks.get(recent.descriptor.url)
  const adult = lock?.adult === true
  if (!lock || (adult === recent.adult && lock.guarded === recent.guarded)) return recent
  const { guarded, ...open } = recent
  return { ...open, adult, ...(lock.guarded && { guarded: true }) }
}

function movedTo(former: Source, source: Source, recent: Recent): Recent {
  const { sourceKey, descriptor } = withLoginOfNow([former], recent)
  if (sourceKey !== favoriteSourceKey(former)) return recent
  const url = atSuccessor(former, source, descriptor.url)
  return { ...recent, descriptor: { url }, sourceKey: favoriteSourceKey(source) }
}

function without(recents: Recent[], url: string): Recent[] {
  const known = withoutPassword(url)
  return recents.filter(({ descriptor }) => withoutPassword(descriptor.url) !== known)
}

/** What the provider lists under another number, address or name now. */
export function followRecents(view: CatalogView, source: Source, recents: readonly Recent[]): Answer<FollowedRecent[]> {
  const found = (['live', 'vod'] as const).map(kind => {
    const own = recents.flatMap(recent => {
      // A provider's films go by their address alone, which changes with the login only.
      const id = source.kind === 'm3u' ? recent.descriptor.url : recent.channelId
      const isOwn = withLoginOfNow([source], recent).sourceKey === favoriteSourceKey(source)
      return recent.kind === kind && isOwn && id ? [{ id, name: recent.name, recent }] : []
    })
    return thenAnswer(findAgain(view, source, kind, own), titles =>
      own.flatMap(({ id, name, recent }) => {
        const title = titles.get(id)
        const idNow = source.kind === 'm3u' ? title?.descriptor.url : title?.id
        const isSame = title?.name === name && idNow === id
        if (!title || (isSame && title.descriptor.url === streamOfNow(source, recent.descriptor.url))) return []
        const is = { ...recent, name: title.name, descriptor: { url: title.descriptor.url } }
        return [{ was: recent, is: title.id ? { ...is, channelId: title.id } : is }]
      }),
    )
  })
  return thenAnswer(allAnswers(found), byKind => byKind.flat())
}

/** As they play with the logins that the household's sources have now. */
export function playableNow(sources: readonly Source[], recents: readonly Recent[]): Recent[] {
  const played = recents.map(recent => withLoginOfNow(sources, recent))
  // A playlist's channel that was watched under two addresses is one, once its catalogue told so.
  const urls = played.map(({ descriptor }) => descriptor.url)
  return played.filter(({ descriptor }, index) => urls.indexOf(descriptor.url) === index)
}

/**
 * What was watched, as it shows beside another source. Providers number their channels alike, so a channel's id would
 * find a stranger's programme there.
 */
export function besideSource(source: Source, recent: Recent): Recent {
  const { channelId, ...rest } = recent
  return channelId === undefined || recent.sourceKey === favoriteSourceKey(source) ? recent : rest
}

export function createInMemoryRecents(): Recents {
  return createJsonRecents(createMemoryPort())
}

// An item that plays carries more than this, login headers among it.
function storedForm({
  name,
  descriptor,
  kind,
  adult,
  guarded,
  artworkUrl,
  channelId,
  posterUrl,
  episode,
  sourceKey,
}: Recent): Recent {
  return {
    name,
    descriptor: { url: descriptor.url },
    kind,
    adult,
    ...(guarded && { guarded }),
    ...(artworkUrl !== undefined && { artworkUrl }),
    ...(channelId !== undefined && { channelId }),
    ...(posterUrl !== undefined && { posterUrl }),
    ...(episode !== undefined && { episode }),
    ...(sourceKey !== undefined && { sourceKey }),
  }
}

function recentOf(stored: unknown): Recent[] {
  if (!isRecord(stored) || !isRecord(stored.descriptor)) return []
  const { name, kind, adult, guarded, artworkUrl, channelId, posterUrl, sourceKey } = stored
  const { url } = stored.descriptor
  if (!isText(name) || !isText(url) || !isOneOf(CATALOG_KINDS, kind) || typeof adult !== 'boolean') return []
  const episode = episodeOf(stored.episode)
  return [
    {
      name,
      descriptor: { url },
      kind,
      adult,
      ...(guarded === true && { guarded }),
      ...(isText(artworkUrl) && { artworkUrl }),
      ...(isText(channelId) && { channelId }),
      ...(isText(posterUrl) && { posterUrl }),
      ...(episode && { episode }),
      ...(isText(sourceKey) && { sourceKey }),
    },
  ]
}

function episodeOf(stored: unknown): Recent['episode'] {
  if (!isRecord(stored) || !isText(stored.show) || typeof stored.number !== 'number') return undefined
  const { show, seriesId, season, number } = stored
  return { show, ...(isText(seriesId) && { seriesId }), ...(typeof season === 'number' && { season }), number }
}
