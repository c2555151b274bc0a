// How far titles of media servers were watched, and what is played because of it. A mark made on this television counts
// before what the library said when it was loaded.

import { createContext, useContext, useRef } from 'react'
import { isMediaUrl } from '../../household/titleUrl'
import type { TitleWatch } from '../../live/records'
import type { MediaTitles, WatchMarks } from '../../media/records'
import type { PlayItem } from '../../playback/playItem'

export const WatchMarksContext = createContext<WatchMarks>(new Map())
export const MediaTitlesContext = createContext<MediaTitles | null>(null)

export type Watch = { watched?: boolean; progress?: number }

/** The servers' service for a title of theirs; null for any other title. */
export function useMediaTitles(url: string | undefined): MediaTitles | null {
  const titles = useContext(MediaTitlesContext)
  return url !== undefined && isMediaUrl(url) ? titles : null
}

export function useTitleWatch(url: string | undefined, fallback?: TitleWatch): Watch | undefined {
  const marks = useContext(WatchMarksContext)
  // The marks are emptied when a newer library has them; the page in front still shows the older one.
  const last = useRef<{ url: string; watch: Watch }>(undefined)
  const mark = url === undefined ? undefined : marks.get(url)
  if (url !== undefined && mark) last.current = { url, watch: mark }
  return mark ?? (url !== undefined && last.current?.url === url ? last.current.watch : fallback)
}

type Watchable = { descriptor: { url: string }; watch?: TitleWatch }

export function watchedIn(episodes: readonly Watchable[], marks: WatchMarks): boolean {
  return episodes.length > 0 && episodes.every(episode => (marks.get(episode.descriptor.url) ?? episode.watch)?.watched)
}

export function watchWords(watch: Watch | undefined, runtimeMinutes: number | undefined): string | null {
  if (watch?.watched) return 'Watched'
  const { progress = 0 } = watch ?? {}
  return progress > 0 && runtimeMinutes ? timeLeft(runtimeMinutes, progress) : null
}

export function timeLeft(runtimeMinutes: number, progress: number): string {
  const left = Math.max(1, Math.round(runtimeMinutes * (1 - Math.min(1, progress))))
  const hours = Math.floor(left / 60)
  const minutes = left % 60
  if (hours === 0) return `${minutes} min left`
  return minutes === 0 ? `${hours} h left` : `${hours} h ${minutes} min left`
}

/** The seen part in whole percent. */
export function watchedPercent(watch: Watch | undefined): number {
  return Math.round(Math.min(1, watch?.progress ?? 0) * 100)
}

export function fromTheStart<Item extends Pick<PlayItem, 'descriptor'>>(item: Item): Item {
  return { ...item, descriptor: { ...item.descriptor, resumeMs: 0 } }
}

/** The title's own trailer, or one that lies elsewhere. */
export function trailerOf(item: PlayItem, url = item.descriptor.url): PlayItem {
  return {
    ...item,
    name: `${item.name} · Trailer`,
    descriptor: { url, trailer: true },
    trailerOf: item.descriptor.url,
  }
}
