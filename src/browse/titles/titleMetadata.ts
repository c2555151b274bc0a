// A view's outside facts about one title. Focus that only passes by asks nothing.

import { createContext, useContext, useEffect, useState } from 'react'
import type { TitleQuery } from '../../catalog/identity'
import type { TitleMetadata, TitleMetadataLookup } from '../../media/metadata'

export type TitleMetadataScope = {
  lookup?: TitleMetadataLookup
  /** What tiles ask under. */
  kind: TitleQuery['kind']
  /** Whether anything may be asked now. */
  active: boolean
  /** A title page is open: its facts are wanted at once. */
  opened?: boolean
}

export const TitleMetadataContext = createContext<TitleMetadataScope>({ kind: 'movie', active: false })

export type TitleMetadataState = { status: 'off' | 'pending' | 'missing' | 'ready'; data: TitleMetadata | null }

const SETTLE_MS = 350

export function useTitleMetadataState(title: TitleQuery | null, enabled = true): TitleMetadataState {
  const { lookup, active, opened = false } = useContext(TitleMetadataContext)
  const { name, kind, year } = title ?? {}
  const key = `${kind}:${name}:${year ?? ''}`
  const [held, setHeld] = useState<Answer>()
  const wanted = active && enabled && lookup && name && kind ? lookup : null

  useEffect(() => {
    if (!wanted || !name || !kind || keptAnswer(wanted, key)) return undefined
    let listening = true
    const timer = setTimeout(
      () =>
        wanted.lookup({ name, kind, ...(year !== undefined && { year }) }).then(
          data => {
            keep(wanted, key, data)
            if (listening) setHeld({ key, data })
          },
          // Kept nowhere, so that the next view to show the title asks again.
          () => listening && setHeld(old => (old?.key === key ? old : { key, data: null })),
        ),
      opened ? 0 : SETTLE_MS,
    )
    return () => {
      listening = false
      clearTimeout(timer)
    }
  }, [wanted, name, kind, year, key, opened])

  const known = held?.key === key ? held : lookup && keptAnswer(lookup, key)
  // Kept answers run out. A page that lies open overnight goes on showing what it showed.
  if (known && known !== held) setHeld(known)
  if (!known) return wanted ? PENDING : OFF
  return known.data ? { status: 'ready', data: known.data } : MISSING
}

export function useTitleMetadata(title: TitleQuery | null, enabled?: boolean): TitleMetadata | null {
  return useTitleMetadataState(title, enabled).data
}

const PENDING: TitleMetadataState = { status: 'pending', data: null }
const OFF: TitleMetadataState = { status: 'off', data: null }
const MISSING: TitleMetadataState = { status: 'missing', data: null }

const KEPT_MS = 3_600_000
const MOST_KEPT = 64

type Answer = { key: string; data: TitleMetadata | null }
type Kept = Answer & { untilMs: number }
const answers = new WeakMap<TitleMetadataLookup, Map<string, Kept>>()

function keptAnswer(lookup: TitleMetadataLookup, key: string): Kept | undefined {
  const kept = answers.get(lookup)?.get(key)
  return kept && kept.untilMs > Date.now() ? kept : undefined
}

function keep(lookup: TitleMetadataLookup, key: string, data: TitleMetadata | null): void {
  const kept = answers.get(lookup) ?? new Map<string, Kept>()
  answers.set(lookup, kept)
  kept.delete(key)
  kept.set(key, { key, data, untilMs: Date.now() + KEPT_MS })
  const [oldest] = kept.keys()
  if (kept.size > MOST_KEPT && oldest !== undefined) kept.delete(oldest)
}
