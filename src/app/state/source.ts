import type { CatalogView } from '../../catalog/view'
import type { StoredSource } from '../../household/sources'
import type { Guide, Source } from '../../live/records'
import type { GuideStatus } from '../../settings/onboarding/readyRows'

export type GettingReady = {
  name: string
  source: Source
  state: { status: 'loading' } | { status: 'ready'; catalog: CatalogView } | { status: 'failed'; message: string }
}

export type SourceState = {
  source: Source | null
  view: CatalogView | null
  catalogLoadedAtMs: number | null
  /** How many streams the provider allows at once, as far as it has said so. */
  maxConnections: number | null
  /** The start handed over to the viewer: which source? */
  choosing: boolean
  gettingReady: GettingReady | null
  /** The provider refused the login while its kept catalogue still shows. */
  loginRejected: boolean
  loginPromptDismissed: boolean
  personalSources: readonly StoredSource[]
}

export type GuideState = {
  /** What of a source's guide is in memory. */
  heldGuide: { source: Source; guide: Guide } | null
  guideDays: number
  guideStatus: GuideStatus
}

export const NO_SOURCE = {
  heldGuide: null,
  source: null,
  view: null,
  catalogLoadedAtMs: null,
  maxConnections: null,
  choosing: false,
  gettingReady: null,
  loginRejected: false,
} satisfies Partial<SourceState & GuideState>

export const FIRST_SOURCE: SourceState & GuideState = {
  ...NO_SOURCE,
  loginPromptDismissed: false,
  personalSources: [],
  guideDays: 7,
  guideStatus: { status: 'waiting' },
}
