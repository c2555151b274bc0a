// Gathers the guide's programmes into shows, each with its coming airings on all channels.

import type { Guide, Programme } from '../../live/records'
import type { DvrChannelRef } from '../records'
import { normalizeSeriesTitle } from '../series'

export type ShowAiring = { channel: DvrChannelRef; programme: Programme }

export type ShowGroup = {
  key: string
  title: string
  description?: string | undefined
  /** By start. */
  airings: ShowAiring[]
}

/** More would only make the list longer than anybody scrolls. */
const GUIDE_SHOWS = 18
const FOUND_SHOWS = 16

function showKey(title: string): string {
  return normalizeSeriesTitle(title) || title.toLowerCase()
}

/** What the guide has for these channels from now on. */
export function guideShows(channels: readonly DvrChannelRef[], guide: Guide | null, nowMs: number): ShowGroup[] {
  const groups = createGroups(GUIDE_SHOWS)
  for (const channel of channels) {
    for (const programme of guide?.channels.get(channel.channelId) ?? []) {
      if (programme.endMs > nowMs) groups.add(showKey(programme.title), channel, programme)
    }
  }
  return groups.sorted()
}

/** The shows that a search found, each with all that the guide has of it on the channels where it was found. */
export function foundShows(hits: readonly ShowAiring[], guide: Guide | null, nowMs: number): ShowGroup[] {
  const groups = createGroups(Number.POSITIVE_INFINITY)
  for (const hit of hits) {
    const key = showKey(hit.programme.title)
    groups.add(key, hit.channel, hit.programme)
    for (const programme of guide?.channels.get(hit.channel.channelId) ?? []) {
      if (programme.endMs > nowMs && normalizeSeriesTitle(programme.title) === key) {
        groups.add(key, hit.channel, programme)
      }
    }
  }
  return groups.sorted().slice(0, FOUND_SHOWS)
}

function createGroups(most: number) {
  const groups = new Map<string, ShowGroup>()
  const known = new Set<string>()
  return {
    add(key: string, channel: DvrChannelRef, programme: Programme): void {
      let group = groups.get(key)
      if (!group) {
        if (key === '' || groups.size >= most) return
        group = { key, title: programme.title, airings: [] }
        groups.set(key, group)
      }
      group.description ||= programme.description
      const airing = `${key}\n${channel.channelId}\n${programme.startMs}`
      if (known.has(airing)) return
      known.add(airing)
      group.airings.push({ channel, programme })
    },
    sorted(): ShowGroup[] {
      const list = [...groups.values()]
      for (const { airings } of list) airings.sort((a, b) => a.programme.startMs - b.programme.startMs)
      return list.sort((a, b) => firstStart(a) - firstStart(b))
    },
  }
}

const firstStart = ({ airings }: ShowGroup) => airings[0]?.programme.startMs ?? 0

export function channelCount({ airings }: ShowGroup): number {
  return new Set(airings.map(({ channel }) => channel.channelId)).size
}

/** "3 airings", "1 channel". */
export function counted(count: number, one: string): string {
  return `${count} ${one}${count === 1 ? '' : 's'}`
}
