// Which season it is, and the titles known to belong to it: from the control plane, and from what was learnt about titles
// on the way.

import { useCallback, useEffect, useMemo, useRef, useState } from 'react'
import { type Season, type SeasonalTitle, seasonFor } from '../../catalog/seasons'
import type { TitleMetadataLookup } from '../../media/metadata'
import type { SeasonalTitles } from '../../media/seasonalTitles'
import type { Destination } from '../nav/state'
import { useToday } from '../useToday'

const NONE: readonly SeasonalTitle[] = []

export function useSeason(
  service: SeasonalTitles | undefined,
  metadata: TitleMetadataLookup | undefined,
  shown: Destination,
) {
  const day = useToday()
  const season = seasonFor(new Date(day))
  const listed = useListed(service, season, day)
  const [found, setFound] = useState<{ season: Season | null; titles: readonly SeasonalTitle[] }>({
    season,
    titles: NONE,
  })
  const learnt = found.season === season ? found.titles : NONE

  const now = useRef(season)
  now.current = season
  const learn = useCallback((title: SeasonalTitle, of: Season) => {
    setFound(held => {
      const titles = held.season === of ? held.titles : NONE
      const isKnown = titles.some(({ name, kind }) => name === title.name && kind === title.kind)
      return isKnown ? held : { season: of, titles: [...titles, title] }
    })
  }, [])
  // One object for good: what views keep of its answers hangs on it.
  const lookup = useMemo<TitleMetadataLookup | undefined>(
    () =>
      metadata && {
        async lookup(query) {
          const answer = await metadata.lookup(query)
          const of = now.current
          if (of && answer?.holidays.includes(of)) learn({ name: query.name, kind: query.kind }, of)
          return answer
        },
      },
    [metadata, learn],
  )

  const titles = useMemo(() => (learnt.length > 0 ? [...listed, ...learnt] : listed), [listed, learnt])
  // The shelves don't change while somebody stands in front of them.
  const inLibrary = shown === 'movies' || shown === 'series'
  const held = useRef({ shown, titles, day })
  if (!inLibrary || held.current.shown !== shown) held.current = { shown, titles, day }
  return { season, lookup, titles: held.current.titles, day: held.current.day }
}

function useListed(service: SeasonalTitles | undefined, season: Season | null, day: number): readonly SeasonalTitle[] {
  const [answer, setAnswer] = useState<{ season: Season; titles: readonly SeasonalTitle[] }>()
  // biome-ignore lint/correctness/useExhaustiveDependencies: asked again each day.
  useEffect(() => {
    if (!service || !season) return undefined
    let current = true
    service.titles(season).then(
      titles => current && setAnswer({ season, titles }),
      () => {},
    )
    return () => {
      current = false
    }
  }, [service, season, day])
  return answer && answer.season === season ? answer.titles : NONE
}
