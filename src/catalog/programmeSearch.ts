// Finds what the guide will show: for each title on a channel, its next airing.

import type { Guide, Playable, Programme } from '../live/records'
import { type Answer, answered, thenAnswer } from './answer'
import { normalizeSearchText, SEARCH_LIMIT } from './search'
import type { CatalogView, RefChannel } from './view'

export type ProgrammeHit = {
  programme: Programme
  channel: Playable
  /** True only while adult content is unlocked and an adult category lists the channel. */
  adult: boolean
}

/** Channels looked up at a time. */
const LOOKUP = 500

type TitleGroup = { words: string; programmes: Programme[] }
type Candidate = { channelId: string; group: number; programme: Programme }

/** Searches of one catalogue and guide. `text` is a search text already. */
export function viewProgrammeSearch(view: CatalogView, guide: Guide | null) {
  // null for channels of the guide that the catalogue doesn't list. Typing on asks for few new ones.
  const channels = new Map<string, RefChannel | null>()

  return (text: string, adultUnlocked: boolean, nowMs: number): Answer<ProgrammeHit[]> => {
    if (!guide || text === '') return answered([])
    const candidates = candidatesOf(guide, text, nowMs).sort((a, b) => a.programme.startMs - b.programme.startMs)
    return hitsFrom(0)

    /** Looks up only channels whose programmes can still be among the first hits. */
    function hitsFrom(start: number): Answer<ProgrammeHit[]> {
      let cursor = start
      while (cursor < candidates.length && channels.has(candidates[cursor]?.channelId ?? '')) cursor++
      const hits = listed(candidates.slice(0, cursor))
      const next = candidates[cursor]
      const last = hits[SEARCH_LIMIT - 1]
      if (!next || (last && next.programme.startMs > last.programme.startMs))
        return answered(hits.slice(0, SEARCH_LIMIT))
      const unknown = new Set<string>()
      for (let i = cursor; i < candidates.length && unknown.size < LOOKUP; i++) {
        const id = candidates[i]?.channelId ?? ''
        if (!channels.has(id)) unknown.add(id)
      }
      return thenAnswer(view.channelsByRef([...unknown]), found => {
        for (const id of unknown) channels.set(id, null)
        for (const channel of found) channels.set(channel.ref, channel)
        return hitsFrom(cursor)
      })
    }

    function listed(from: readonly Candidate[]): ProgrammeHit[] {
      return from
        .flatMap(({ channelId, group, programme }) => {
          const channel = channels.get(channelId)
          return channel && (adultUnlocked || channel.plain) ? [{ channel, group, programme }] : []
        })
        .sort(
          (a, b) => a.programme.startMs - b.programme.startMs || a.channel.order - b.channel.order || a.group - b.group,
        )
        .map(({ channel, programme }) => ({
          programme,
          channel: channel.item,
          adult: adultUnlocked && channel.adult,
        }))
    }
  }
}

/** When the same search may next find something else: the first end of a programme it found. */
export function programmeSearchChangesAt(guide: Guide | null, text: string, nowMs: number): number {
  if (!guide || text === '') return Number.POSITIVE_INFINITY
  return candidatesOf(guide, text, nowMs).reduce(
    (earliest, { programme }) => Math.min(earliest, programme.endMs),
    Number.POSITIVE_INFINITY,
  )
}

function candidatesOf(guide: Guide, text: string, nowMs: number): Candidate[] {
  const words = text.split(' ')
  const candidates: Candidate[] = []
  for (const [channelId, groups] of titlesOf(guide)) {
    groups.forEach(({ words: title, programmes }, group) => {
      if (!words.every(word => title.includes(word))) return
      const programme = programmes.find(({ endMs }) => endMs > nowMs)
      if (programme) candidates.push({ channelId, group, programme })
    })
  }
  return candidates
}

const titlesOfGuides = new WeakMap<Guide, Map<string, TitleGroup[]>>()

function titlesOf(guide: Guide): Map<string, TitleGroup[]> {
  const known = titlesOfGuides.get(guide)
  if (known) return known
  const wordsOfTitles = new Map<string, string>()
  const wordsOf = (title: string) => {
    const words = wordsOfTitles.get(title) ?? normalizeSearchText(title)
    wordsOfTitles.set(title, words)
    return words
  }
  const byChannel = new Map<string, TitleGroup[]>()
  for (const [channelId, programmes] of guide.channels) {
    const groups = new Map<string, TitleGroup>()
    for (const programme of programmes) {
      const group = groups.get(programme.title)
      if (group) group.programmes.push(programme)
      else groups.set(programme.title, { words: wordsOf(programme.title), programmes: [programme] })
    }
    byChannel.set(channelId, [...groups.values()])
  }
  titlesOfGuides.set(guide, byChannel)
  return byChannel
}
