// What the TV plays from once it is paired: the provider's source after a setup code, else the one watched last,
// else the viewer chooses.

import type { Bootstrap } from '../../device/client'
import { sourceErrorLine } from '../../household/deviceWords'
import { type ChosenSource, offeredSource, type PersonalSources } from '../../household/sources'
import type { Source } from '../../live/records'
import { sourceLabel } from '../../settings/onboarding/sourceLabel'
import type { Clock } from '../ports'
import type { AppStore } from '../state/appState'
import type { GettingReady } from '../state/source'
import { step } from '../step'
import type { FormerSources } from './formerSources'
import type { GuideConcern } from './guide'
import type { SourceSetup, Sources } from './sources'

export type SourceChoicePorts = {
  store: AppStore
  sources: Sources
  formerSources: Pick<FormerSources, 'noteGivenUp'>
  guide: GuideConcern
  setup: SourceSetup
  chosenSource: ChosenSource
  personalSources: PersonalSources
  clock: Clock
  pairing: { wasRedeemed(): boolean }
}

export function createSourceChoice(ports: SourceChoicePorts) {
  const { store, sources, formerSources, guide, setup, chosenSource, personalSources, clock, pairing } = ports
  let started = false
  let attempt = new AbortController()

  /** Ends the attempt before it: a source that answers late must not take the place of one chosen since. */
  function newAttempt(): AbortSignal {
    attempt.abort()
    attempt = new AbortController()
    return attempt.signal
  }

  function show(name: string, source: Source, state: GettingReady['state']): void {
    store.setState({ gettingReady: { name, source, state } })
  }

  /** Loads an assigned source while the getting-ready screen tells how far it is. */
  async function prepare(name: string, source: Source): Promise<void> {
    await sources.whileOpening(async () => {
      guide.cancel()
      const signal = newAttempt()
      store.setState({ notice: null, guideStatus: { status: 'waiting' } })
      show(name, source, { status: 'loading' })
      try {
        const catalog = await setup.connect(source, { personal: false, signal })
        if (signal.aborted) return
        show(name, source, { status: 'ready', catalog })
        void guide.start(source, catalog)
      } catch (error) {
        if (!signal.aborted) show(name, source, { status: 'failed', message: sourceErrorLine(error) })
      }
    })
  }

  async function reopen(assigned: readonly Source[], signal: AbortSignal): Promise<void> {
    const [last, own] = await Promise.all([chosenSource.get(), personalSources.list()])
    if (signal.aborted) return
    const offered = offeredSource(last, assigned, own, [])
    if (last && offered) return sources.openAgain(last, offered)
    // It was removed while its channels were still watched. What is chosen now may come in its place.
    if (last) await formerSources.noteGivenUp(last)
    store.setState({ choosing: true })
  }

  return {
    /** Runs once for each pairing, at the first configuration that lets this TV play. */
    async begin(bootstrap: Bootstrap | null): Promise<void> {
      if (bootstrap?.status !== 'active' || started) return
      started = true
      const signal = sources.signal()
      const [first] = bootstrap.assignedSources
      try {
        if (pairing.wasRedeemed() && first) {
          store.setState({ choosing: true })
          await prepare(bootstrap.branding.name ?? '', first)
        } else {
          await reopen(bootstrap.assignedSources, signal)
        }
      } catch (error) {
        if (!signal.aborted) store.setState({ notice: sourceErrorLine(error), choosing: true })
      }
      if (!signal.aborted) store.setState({ loading: false })
    },

    /** Lets the next household choose. */
    forget(): void {
      started = false
      attempt.abort()
    },

    prepare,

    /** The viewer's own playlist or login. Its failure goes back to the form. */
    async connectOwn(source: Source): Promise<void> {
      const signal = newAttempt()
      const catalog = await setup.connect(source, { personal: true, signal })
      if (signal.aborted) return
      show(sourceLabel(source), source, { status: 'ready', catalog })
      void guide.start(source, catalog)
    },

    startWatching(): void {
      const { gettingReady } = store.getState()
      if (gettingReady?.state.status !== 'ready') return
      sources.adopt(gettingReady.source, gettingReady.state.catalog, clock.now())
    },

    backToChoices(): void {
      attempt.abort()
      guide.cancel()
      store.setState({ guideStatus: { status: 'waiting' }, gettingReady: null })
    },
  }
}

export const CHOOSE_SOURCE = step(
  'choose the source',
  state => [state.bootstrap],
  ({ sourceChoice, store }) => void sourceChoice.begin(store.getState().bootstrap),
)
