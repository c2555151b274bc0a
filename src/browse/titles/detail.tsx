// What a title page knows: the catalogue's facts laid over the outside world's.

import { type ReactNode, useMemo, useRef } from 'react'
import type { TitleQuery } from '../../catalog/identity'
import type { TitleFacts } from '../../live/records'
import { FadeIn } from '../../ui/motion/FadeIn'
import { type TitleMetadataState, useTitleMetadata, useTitleMetadataState } from './titleMetadata'

export type PageTitle = { name: string; kind: 'movie' | 'series'; facts: TitleFacts | undefined; query: TitleQuery }

export function usePageTitle(name: string, kind: 'movie' | 'series', facts: TitleFacts | undefined): PageTitle {
  return useMemo(() => {
    const year = facts?.year
    return { name, kind, facts, query: { name, kind, ...(year !== undefined && { year }) } }
  }, [name, kind, facts])
}

export function useTitleDetail({ query, facts }: PageTitle) {
  const { status, data } = useTitleMetadataState(query)
  return { found: data, status, detail: { ...data, ...facts } }
}

/** Whether the viewer has seen the facts missing: only then may they fade in. */
export function useWaited(status: TitleMetadataState['status']): boolean {
  const waited = useRef(false)
  if (status === 'pending') waited.current = true
  return waited.current
}

export function Reveal({ when, children }: { when: boolean; children: ReactNode }) {
  return when ? <FadeIn>{children}</FadeIn> : children
}

/** The trailer's video id. `extra` is the one that came with a series' episodes. */
export function useTrailerId({ query, facts }: PageTitle, extra?: string): string | undefined {
  const found = useTitleMetadata(query)
  return facts?.trailerId ?? extra ?? found?.trailerId
}
