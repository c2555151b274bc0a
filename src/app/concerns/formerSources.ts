// What becomes of a source that the household gave up. A provider that moved, or sent a new link, is another source to the
// television: what was locked, hidden, marked and watched of the former one goes on with the one that came in its place,
// and so do its timers.

import type { CatalogView } from '../../catalog/view'
import { favoriteSourceKey } from '../../household/favorites'
import { type PersonalSources, sameSource } from '../../household/sources'
import { CATALOG_KINDS, type Source } from '../../live/records'
import type { AppStore } from '../state/appState'
import { step } from '../step'
import type { StoredCatalogs } from '../storedCatalogs'
import type { ControlsConcern } from './controls'
import type { GuideConcern } from './guide'
import type { KeptTitles } from './keptTitles'
import type { Viewer } from './viewer'

/** Without a view where its catalogue can't be read. */
type Former = { source: Source; view: CatalogView | null }

type Ports = {
  store: AppStore
  personalSources: Pick<PersonalSources, 'list'>
  catalogs: Pick<StoredCatalogs, 'kept' | 'drop'>
  guide: Pick<GuideConcern, 'drop'>
  controls: Pick<ControlsConcern, 'inherit'>
  keptTitles: Pick<KeptTitles, 'moveSource'>
  viewer: Pick<Viewer, 'movePositions'>
  moveTimers(former: Source, source: Source): Promise<void>
}

export type FormerSources = ReturnType<typeof createFormerSources>

export function createFormerSources(ports: Ports) {
  const { store, personalSources, catalogs, guide, controls, keptTitles, viewer, moveTimers } = ports
  /** By the household, as this television was last told. */
  let assigned: readonly Source[] = []
  /** Watched here, and given up by the household since. What comes in their place may not be there yet. */
  let givenUp: Former[] = []
  /** Hearts and timers stay with what is on the screen until the new source is. */
  let heir: { source: Source; former: Source } | null = null

  const current = () => store.getState()

  /** null while they can't be read: the list may well hold whatever is looked for. */
  async function householdSources(): Promise<Source[] | null> {
    const own = await personalSources.list().catch(() => null)
    const { bootstrap } = current()
    if (!own || bootstrap?.status !== 'active') return null
    return [...bootstrap.assignedSources, ...own.map(entry => entry.source)]
  }

  async function isReplaced(left: Former, source: Source, view: CatalogView): Promise<boolean> {
    const key = favoriteSourceKey(left.source)
    if (key === favoriteSourceKey(source)) return true
    const sources = await householdSources()
    // Where something can't be read, a lock too many is put right in a moment.
    return !sources?.some(other => favoriteSourceKey(other) === key) && (!left.view || agrees(left.view, view))
  }

  /** Answers whether hearts and timers may follow. They would be lost if the former source were still in use. */
  async function inherit(left: Former, source: Source, view: CatalogView): Promise<boolean> {
    const isFree = await controls.inherit(source, left.source, view, left.view === null)
    const isMoved = favoriteSourceKey(left.source) !== favoriteSourceKey(source)
    return isFree && isMoved && left.view !== null && (await householdSources()) !== null
  }

  function move(former: Source, source: Source): void {
    keptTitles.moveSource(former, source).catch(ignored)
    viewer.movePositions(former, source).catch(ignored)
    moveTimers(former, source).catch(ignored)
  }

  /** For one that the household gave up only after it had opened the one that takes its place. */
  async function handOn(left: Former): Promise<void> {
    const { source, view } = current()
    if (!source || !view || !left.view || !(await isReplaced(left, source, view))) return
    if (await inherit(left, source, view)) move(left.source, source)
  }

  /**
   * Removes what was kept of a source that the household no longer has, unless its channels are on the screen. What was
   * locked and marked of it goes to the open one, if that came in its place.
   */
  async function dropUnused(source: Source): Promise<void> {
    const sources = await householdSources()
    const { source: shown } = current()
    if (!sources) return
    const used = shown ? [...sources, shown] : sources
    if (used.some(other => sameSource(other, source))) return
    const left = { source, view: (await catalogs.kept(source))?.view ?? null }
    if (left.view) givenUp = [left, ...givenUp.filter(other => !sameSource(other.source, source))]
    await handOn(left).catch(ignored)
    // A login with a new password goes on with the guide of the old one.
    const hasHeir = used.some(other => favoriteSourceKey(other) === favoriteSourceKey(source))
    await Promise.all([catalogs.drop(source), hasHeir ? undefined : guide.drop(source).catch(ignored)])
  }

  return {
    dropUnused,

    /** For the last one watched: what is opened next may come in its place, be it after days and more starts. */
    async noteGivenUp(source: Source): Promise<void> {
      givenUp = [{ source, view: (await catalogs.kept(source))?.view ?? null }]
    },

    /** Hands the locks on. It has to be over before anything of the source shows: a child may sit there. */
    async prepare(source: Source, view: CatalogView): Promise<void> {
      heir = null
      const { source: open, view: shown } = current()
      for (const left of open ? [{ source: open, view: shown }, ...givenUp] : givenUp) {
        if (sameSource(left.source, source)) return
        if (!(await isReplaced(left, source, view))) continue
        if (await inherit(left, source, view)) heir = { source, former: left.source }
        return
      }
    },

    /** Hands hearts and timers on, right before the source shows, which brings both up to date. */
    complete(source: Source): void {
      if (heir?.source === source) move(heir.former, source)
      heir = null
      // They waited for this one, through whole starts.
      if (!current().source) for (const left of givenUp) void dropUnused(left.source)
    },

    /** Notices what the household took away from this television. */
    followHousehold(): void {
      const { bootstrap } = current()
      if (bootstrap?.status !== 'active') return
      const gone = assigned.filter(source => !bootstrap.assignedSources.some(other => sameSource(other, source)))
      assigned = bootstrap.assignedSources
      for (const source of gone) void dropUnused(source)
    },

    forget(): void {
      givenUp = []
      assigned = []
    },
  }
}

export const FOLLOW_HOUSEHOLD = step(
  'notice which sources the household took away',
  state => [state.bootstrap],
  ({ formerSources }) => formerSources.followHousehold(),
)

/** Whether most categories of either are those of the other. */
function agrees(former: CatalogView, view: CatalogView): boolean {
  const [before, now] = [namesOf(former), namesOf(view)]
  const common = [...before].filter(name => now.has(name)).length
  return 2 * common > Math.max(before.size, now.size)
}

function namesOf(view: CatalogView): Set<string> {
  return new Set(CATALOG_KINDS.flatMap(kind => view.categories(kind).map(({ name }) => `${kind} ${name}`)))
}

function ignored(): void {}
