// The one source this TV plays from: opened from what was kept, made current, and refreshed while nobody watches.

import { foundByFormerLogin } from '../../catalog/formerLogin'
import { loadCatalogView } from '../../catalog/load'
import type { CatalogView } from '../../catalog/view'
import { type ChosenSource, type PersonalSources, sameSource, withLoginsHeard } from '../../household/sources'
import type { SourceLoader } from '../../live/loader'
import { type Guide, type Source, SourceError } from '../../live/records'
import { catalogNeedsRefresh, createSourceRefresh, guideNeedsRefresh } from '../../live/refresh'
import type { createSourceSetup } from '../../live/setup'
import { soonOr } from '../../platform/soonOr'
import type { Clock, Life } from '../ports'
import { type AppStore, markSteps } from '../state/appState'
import { multiviewOpen, watchesFullScreen } from '../state/derived/screen'
import { assignedSources, descriptorOfNow, renewedSource } from '../state/derived/source'
import { NO_SOURCE } from '../state/source'
import { NOTHING, step } from '../step'
import type { StoredCatalogs } from '../storedCatalogs'
import { whileActive } from '../whileActive'
import type { ControlsConcern } from './controls'
import type { FormerSources } from './formerSources'
import { daysOf, type GuideConcern, hasGuide } from './guide'

const SOURCE_CHECK_MS = 3_600_000
const SOURCE_RETRY_MS = 60_000
const GUIDE_RETRY_GAP_MS = 3_600_000
/** The largest guides take seconds to read. Their channels can be watched meanwhile. */
const GUIDE_PATIENCE_MS = 800

/** So long a screen may take to find in a catalogue of another key what it showed of the one before. */
const FORMER_CATALOGUE_MS = 60_000

type Loaded = { view: CatalogView; changed: boolean }

export type SourceSetup = ReturnType<typeof createSourceSetup<CatalogView>>

export type SourcesPorts = {
  store: AppStore
  loader: SourceLoader
  catalogs: StoredCatalogs
  setup: SourceSetup
  chosenSource: ChosenSource
  personalSources: PersonalSources
  guide: GuideConcern
  controls: Pick<ControlsConcern, 'prepare' | 'of' | 'pull'>
  formerSources: FormerSources
  clock: Clock
  life: Life
}

export function createSources(ports: SourcesPorts) {
  const { store, loader, catalogs, setup, chosenSource, personalSources, guide, controls, formerSources, clock, life } =
    ports

  let opening = false
  let keptOpened = false
  /** Whose kept guide is still being read: only then is it known whether a new one is due. */
  let readsGuideOf: Source | null = null
  let stop = new AbortController()

  const current = () => store.getState()

  /** Loads the source's catalogue anew. `changed` is false when it equals what `shown` holds. */
  async function load(source: Source, shown: CatalogView | null = null) {
    const options = { loadedAtMs: clock.now(), shown, onStoreFailed: catalogs.failed }
    const loading = loadCatalogView(loader, await catalogs.store(), source, options)
    const [loaded] = await Promise.all([loading, controls.prepare(source)])
    await formerSources.prepare(source, loaded.view)
    return loaded
  }

  function adopt(source: Source, view: CatalogView, loadedAtMs: number, held: Guide | null = null): void {
    const { heldGuide, source: left } = current()
    formerSources.complete(source)
    store.setState({
      source,
      view,
      controls: controls.of(source),
      catalogLoadedAtMs: loadedAtMs,
      heldGuide: held ? { source, guide: held } : heldGuide?.source === source ? heldGuide : null,
      notice: null,
      choosing: false,
      gettingReady: null,
      loginRejected: false,
      panel: null,
    })
    if (left) void formerSources.dropUnused(left)
  }

  /**
   * The next start opens it, and its `login` counts for all that is kept of its provider. Where that can't be written down,
   * as on a full disk, the household watches all the same.
   */
  async function choose(source: Source, login = source): Promise<void> {
    // The television may be switched off before its first look at the channels.
    if (!current().source) formerSources.complete(source)
    const noting = readPersonal(login).catch(() => {
      // The list can't be read just now. What the viewer chose stays all the same.
      const personal = withLoginsHeard(current().personalSources, assignedSources(current()), login)
      store.setState({ personalSources: personal })
    })
    await Promise.all([chosenSource.set(source).catch(ignored), noting])
  }

  async function readPersonal(opened: Source | null = null): Promise<void> {
    store.setState({ personalSources: await personalSources.hear(assignedSources(current()), opened) })
  }

  /**
   * Shows a source as soon as it can: from its kept catalogue, else by connecting to it. `login` is another one where its
   * password was renewed since.
   */
  async function open(source: Source, isPersonal: boolean, login = source): Promise<void> {
    if (opening) {
      // Whoever typed this source waits for an answer; without one its form would report success.
      if (isPersonal) throw new SourceError('network', 'Source loading cancelled.')
      return
    }
    opening = true
    const { signal } = stop
    try {
      const [kept] = await Promise.all([isPersonal ? null : catalogs.kept(source), controls.prepare(source)])
      if (kept) await formerSources.prepare(source, kept.view)
      if (signal.aborted) return
      const [view, days] = await Promise.all([
        kept ? choose(source, login).then(() => kept.view) : setup.connect(source, { personal: isPersonal, signal }),
        guide.readDays(),
      ])
      let held: Guide | null = null
      const reading = guide.readHeld(source, view).then(read => {
        held = read
      })
      await soonOr(reading, GUIDE_PATIENCE_MS, clock.after)
      if (signal.aborted) return
      markSteps(store, 'channels', 'guide')
      keptOpened = kept !== null
      guide.cancel()
      adopt(source, view, kept?.loadedAtMs ?? clock.now(), held)
      readsGuideOf = source
      void reading.then(() => followGuide(source, held, days))
    } finally {
      if (!signal.aborted) opening = false
    }
  }

  /** Shows the kept guide where it came too late for the opening, and has it replaced when it is old. */
  function followGuide(source: Source, held: Guide | null, days: number): void {
    if (readsGuideOf !== source) return
    readsGuideOf = null
    const { view } = current()
    if (current().source !== source || !view) return
    if (held && !guide.currentGuide()) store.setState({ heldGuide: { source, guide: held } })
    if (hasGuide(source) && needsGuide(days)) void guide.start(source, view)
  }

  function apply(source: Source, loaded: Loaded): 'unchanged' | 'updated' {
    const { source: shownSource, view, liveBase } = current()
    if (source !== shownSource || !view) return 'unchanged'
    store.setState({ catalogLoadedAtMs: clock.now() })
    if (!loaded.changed || loaded.view === view) return 'unchanged'
    store.setState({ view: loaded.view })
    // A channel that plays keeps its place in the lists.
    if (liveBase?.source === source && liveBase.view === view)
      store.setState({ liveBase: { source, view: loaded.view } })
    return 'updated'
  }

  /** Goes on with the new password of the open source. Whatever the viewer looks at stays as it is. */
  async function renew(source: Source, loaded: Loaded): Promise<'unchanged' | 'updated'> {
    // The database may hold the catalogue from an earlier time under this password. The one on the screen goes.
    const fresh = loaded.changed ? loaded.view : ((await catalogs.kept(source))?.view ?? loaded.view)
    const { source: former, view: formerView, heldGuide, liveBase, playingItem } = current()
    if (renewedSource(current()) !== source || !former || watchesFullScreen(current())) return 'unchanged'
    const view = foundByFormerLogin(fresh, former, source)
    store.setState({
      source,
      view,
      controls: controls.of(source),
      catalogLoadedAtMs: clock.now(),
      heldGuide: heldGuide?.source === former ? { ...heldGuide, source } : heldGuide,
      liveBase: liveBase?.source === former && liveBase.view === formerView ? { source, view } : liveBase,
      playingItem: playingItem && { ...playingItem, descriptor: descriptorOfNow(current(), playingItem.descriptor) },
    })
    void choose(source)
    // The screens still read there what they showed, to find it in the new one.
    clock.after(FORMER_CATALOGUE_MS, () => void formerSources.dropUnused(former))
    return 'updated'
  }

  async function refresh(due: { catalog: boolean; guide: boolean }): Promise<'unchanged' | 'updated' | 'failed'> {
    const { source, view } = current()
    if (!source || opening) return 'unchanged'
    const { signal } = stop
    const isCurrent = () => !signal.aborted && current().source === source
    let result: 'unchanged' | 'updated' = 'unchanged'
    if (due.catalog) {
      const renewed = renewedSource(current())
      let loaded: Loaded
      try {
        loaded = await load(renewed ?? source, view)
        if (signal.aborted) return 'unchanged'
        if (isCurrent()) store.setState({ loginRejected: false })
      } catch (error) {
        if (isCurrent() && error instanceof SourceError && error.kind === 'auth')
          store.setState({ loginRejected: true })
        throw error
      }
      if (renewed) {
        const renewal = await renew(renewed, loaded)
        return renewal === 'updated' && due.guide ? refresh({ catalog: false, guide: true }) : renewal
      }
      result = apply(source, loaded)
    }
    const shown = current().view
    if (due.guide && hasGuide(source) && shown && isCurrent() && !watchesFullScreen(current())) {
      if (!(await guide.start(source, shown))) return 'failed'
      if (isCurrent()) result = 'updated'
    }
    return result
  }

  /** A provider with fewer days than the viewer wants has no more to fetch. A change of the setting fetches by itself. */
  function needsGuide(days: number): boolean {
    const held = guide.currentGuide()
    return guideNeedsRefresh(held, clock.now(), held ? daysOf(held, days) : days)
  }

  function whatIsDue(): { catalog: boolean; guide: boolean } {
    const { source, view, catalogLoadedAtMs, guideDays } = current()
    if (!source || !view || opening) return { catalog: false, guide: false }
    return {
      catalog: catalogNeedsRefresh(catalogLoadedAtMs, clock.now()) || renewedSource(current()) !== null,
      guide:
        hasGuide(source) &&
        readsGuideOf === null &&
        guide.elapsedSinceAttempt() > GUIDE_RETRY_GAP_MS &&
        needsGuide(guideDays),
    }
  }

  const refreshing = createSourceRefresh({
    due: whatIsDue,
    refresh,
    held: () => watchesFullScreen(current()) || life.state() === 'background',
    retryMs: SOURCE_RETRY_MS,
    retries: error => error instanceof SourceError && error.kind === 'network',
    later: (run, ms) => clock.after(ms, run),
  })

  /** Ends openings, refreshes and guide downloads under way: they belong to a source or household that left. */
  function cancel(): void {
    stop.abort()
    stop = new AbortController()
    guide.cancel()
    opening = false
    keptOpened = false
    readsGuideOf = null
    formerSources.forget()
  }

  return {
    load,
    open,

    /** Opens what was watched last. Where its password was renewed meanwhile, its kept channels show until the new ones are there. */
    async openAgain(last: Source, offered: Source): Promise<void> {
      const isRenewed = !sameSource(last, offered)
      const kept = isRenewed ? await catalogs.kept(last) : null
      if (isRenewed && !kept) await formerSources.noteGivenUp(last)
      await open(kept ? last : offered, false, offered)
    },

    adopt,
    choose,
    readPersonal,

    signal: () => stop.signal,

    /** Runs one opening at a time, and none while another is under way. */
    async whileOpening(run: () => Promise<void>): Promise<void> {
      if (opening) return
      opening = true
      const { signal } = stop
      try {
        await run()
      } finally {
        if (!signal.aborted) opening = false
      }
    },

    cancel,

    async forget(): Promise<void> {
      const { source } = current()
      if (source) void guide.drop(source)
      cancel()
      store.setState(NO_SOURCE)
      void catalogs.drop(null)
      await chosenSource.clear().catch(ignored)
    },

    check(): void {
      refreshing.check()
      // Channels keep for hours. What was locked on another television of the household can't wait that long.
      controls.pull()
    },
    /** Loads channels and guide anew, also over a full screen. */
    refreshNow: () => refreshing.now(),
    stopRefreshing: () => refreshing.stop(),

    /** Sooner than with the next refresh: the provider may not take the old password any longer. */
    followPassword(): void {
      if (renewedSource(current())) refreshing.check()
    },

    /** A kept catalogue may be hours old, so it is checked as soon as it shows. */
    checkKept(): void {
      if (!keptOpened || !current().view) return
      keptOpened = false
      refreshing.check()
    },
  }
}

export type Sources = ReturnType<typeof createSources>

export const CHECK_KEPT_CATALOGUE = step(
  'check a kept catalogue once it shows',
  state => [state.view],
  ({ sources }) => sources.checkKept(),
)

export const FOLLOW_PASSWORD = step(
  'go on with a new password of the open source',
  state => [renewedSource(state)],
  ({ sources }) => sources.followPassword(),
)

export const CHECK_SOURCE_HOURLY = step('check the source every hour', NOTHING, ({ services, sources }) => {
  const { clock, life } = services
  const stopChecks = whileActive(life, () => clock.every(SOURCE_CHECK_MS, sources.check), sources.check)
  return () => {
    stopChecks()
    sources.stopRefreshing()
  }
})

export const CHECK_SOURCE_AFTER_FULL_SCREEN = step(
  'check the source when the picture leaves the full screen',
  state => [watchesFullScreen(state)],
  ({ store, services, sources }) => {
    if (!watchesFullScreen(store.getState()) && services.life.state() === 'active') sources.check()
  },
)

export const READ_PERSONAL_SOURCES = step(
  'read the personal sources, and what the site says of them',
  state => [state.bootstrap],
  ({ sources, store }) => {
    sources.readPersonal().catch(() => store.setState({ notice: 'Personal Sources could not be read.' }))
  },
)

export const READ_CONNECTION_LIMIT = step(
  'read how many streams the provider allows',
  state => [state.source, multiviewOpen(state)],
  ({ store, services: { loader } }) => {
    const { source } = store.getState()
    const read = () => store.setState({ maxConnections: (source && loader.maxConnections(source)) ?? null })
    read()
    const { maxConnections } = store.getState()
    if (source?.kind !== 'xtream' || maxConnections !== null || !multiviewOpen(store.getState())) return undefined
    // The kept catalogue may have been opened without a login. Beside several streams the number matters.
    let isCurrent = true
    loader.validate(source).then(() => isCurrent && read(), ignored)
    return () => {
      isCurrent = false
    }
  },
)

function ignored(): void {}
