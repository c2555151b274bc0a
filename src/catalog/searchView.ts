// The search screen's one question: which channels, programmes, movies and series match what is typed.

import type { Guide, Playable, SeriesItem } from '../live/records'
import { clockTime } from '../ui/clock'
import { type Answer, allAnswers, answered, answerNow, thenAnswer } from './answer'
import { type ProgrammeHit, programmeSearchChangesAt, viewProgrammeSearch } from './programmeSearch'
import { normalizeSearchText, SEARCH_LIMIT, type SearchHit } from './search'
import type { CatalogView } from './view'

export type SearchResults = {
  live: SearchHit<Playable>[]
  programmes: ProgrammeHit[]
  movies: SearchHit<Playable>[]
  series: SearchHit<SeriesItem>[]
}

export const NO_SEARCH_RESULTS: SearchResults = { live: [], programmes: [], movies: [], series: [] }

type SearchArguments = [text: string, adultUnlocked: boolean, nowMs?: number]
export type Search = (...args: SearchArguments) => Answer<SearchResults>

export function viewSearch(view: CatalogView, guide: Guide | null): Search {
  const searchProgrammes = viewProgrammeSearch(view, guide)
  return (text, adultUnlocked, nowMs = Date.now()) => {
    const query = normalizeSearchText(text)
    if (query === '') return answered(NO_SEARCH_RESULTS)
    const options = { adultUnlocked, limit: SEARCH_LIMIT }
    return thenAnswer(
      allAnswers([
        searchProgrammes(query, adultUnlocked, nowMs),
        view.search('live', query, options),
        view.search('vod', query, options),
        view.search('series', query, options),
      ]),
      ([programmes, live, movies, series]) => ({ live, programmes, movies, series }),
    )
  }
}

/**
 * Lets one search run while another waits. What is typed meanwhile changes the waiting one, so that fast typing searches
 * twice and not once a letter.
 */
export function oneSearchAtATime<Args extends unknown[], Result>(
  search: (...args: Args) => Answer<Result>,
  same: (before: Args, now: Args) => boolean = sameArgs,
): (...args: Args) => Answer<Result> {
  let last: { args: Args; answer: Answer<Result> } | undefined
  let inFlight: Promise<unknown> | undefined
  let queued: { args: Args; answer: Answer<Result> } | undefined

  function start(args: Args): Answer<Result> {
    const answer = search(...args)
    const started = { args, answer }
    last = started
    if (answerNow(answer)) return answer
    const settled = answer.then(
      value => {
        // Asked again, it is there without waiting.
        started.answer = answered(value)
      },
      () => {},
    )
    inFlight = settled
    settled.then(() => {
      if (inFlight === settled) inFlight = undefined
    })
    return answer
  }

  return (...args) => {
    if (!queued && last && same(last.args, args)) return last.answer
    if (queued) {
      queued.args = args
      return queued.answer
    }
    if (!inFlight) return start(args)
    const waiting: { args: Args; answer: Answer<Result> } = {
      args,
      answer: inFlight.then(() => {
        queued = undefined
        return start(waiting.args)
      }),
    }
    queued = waiting
    return waiting.answer
  }
}

function sameArgs(before: unknown[], now: unknown[]): boolean {
  return before.length === now.length && before.every((value, i) => Object.is(value, now[i]))
}

/** Two searches are the same while no programme that they find has ended between them. */
export function sameSearch(guide: Guide | null) {
  return (before: SearchArguments, now: SearchArguments): boolean => {
    const [text, adultUnlocked, beforeMs] = before
    const [nextText, nextUnlocked, nowMs] = now
    if (text !== nextText || adultUnlocked !== nextUnlocked) return false
    if (beforeMs === nowMs) return true
    if (beforeMs === undefined || nowMs === undefined) return false
    const query = normalizeSearchText(text)
    return programmeSearchChangesAt(guide, query, beforeMs) === programmeSearchChangesAt(guide, query, nowMs)
  }
}

const WEEKDAYS = ['Sun', 'Mon', 'Tue', 'Wed', 'Thu', 'Fri', 'Sat']
const DAY_MS = 86_400_000

/** When a programme is on, seen from now. */
export function airingLabel(startMs: number, endMs: number, nowMs: number): string {
  if (startMs <= nowMs && nowMs < endMs) return 'On now'
  // Rounded, since the days on which clocks change are an hour shorter or longer.
  const days = Math.round((midnightBefore(startMs) - midnightBefore(nowMs)) / DAY_MS)
  const time = clockTime(startMs)
  if (days === 0) return time
  return days === 1 ? `Tomorrow ${time}` : `${WEEKDAYS[new Date(startMs).getDay()]} ${time}`
}

function midnightBefore(timeMs: number): number {
  return new Date(timeMs).setHours(0, 0, 0, 0)
}
