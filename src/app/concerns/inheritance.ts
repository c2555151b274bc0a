// A provider that moved, or sent a new link, is another source to the television. What the household locked, hid and
// marked of the one that it gave up goes on with the one that came in its place, and so do its timers.

import type { CatalogView } from '../../catalog/view'
import { favoriteSourceKey } from '../../household/favorites'
import { sameSource } from '../../household/sources'
import { CATALOG_KINDS, type Source } from '../../live/records'
import type { ControlsConcern } from './controls'

/** Without a view where its catalogue can't be read. */
export type Former = { source: Source; view: CatalogView | null }

export type InheritancePorts = {
  /** What is open, then what was before it. */
  former(): readonly Former[]
  /** null while the household's sources can't be read. */
  household(): Promise<readonly Source[] | null>
  controls: Pick<ControlsConcern, 'inherit'>
  moveFavorites(former: Source, source: Source): Promise<void>
  moveTimers(former: Source, source: Source): Promise<void>
}

export function createInheritance({ former, household, controls, moveFavorites, moveTimers }: InheritancePorts) {
  /** Hearts and timers stay with what is on the screen until the new source is. */
  let heir: { source: Source; former: Source } | null = null

  async function isReplaced(left: Former, source: Source, view: CatalogView): Promise<boolean> {
    const key = favoriteSourceKey(left.source)
    if (key === favoriteSourceKey(source)) return true
    const sources = await household()
    // Where something can't be read, a lock too many is put right in a moment.
    return !sources?.some(other => favoriteSourceKey(other) === key) && (!left.view || agrees(left.view, view))
  }

  /** Answers whether hearts and timers may follow. They would be lost if the former source were still in use. */
  async function inherit(left: Former, source: Source, view: CatalogView): Promise<boolean> {
    const isFree = await controls.inherit(source, left.source, view)
    const isMoved = favoriteSourceKey(left.source) !== favoriteSourceKey(source)
    return isFree && isMoved && left.view !== null && (await household()) !== null
  }

  function move(left: Source, source: Source): void {
    for (const part of [moveFavorites, moveTimers]) part(left, source).catch(() => {})
  }

  return {
    /** Has to be over before anything of the source shows: a child may sit there. */
    async prepare(source: Source, view: CatalogView): Promise<void> {
      heir = null
      for (const left of former()) {
        if (sameSource(left.source, source)) return
        if (!(await isReplaced(left, source, view))) continue
        if (await inherit(left, source, view)) heir = { source, former: left.source }
        return
      }
    },

    /** Right before the source shows, which brings both up to date. */
    complete(source: Source): void {
      if (heir?.source === source) move(heir.former, source)
      heir = null
    },

    /** The household gave a source up only after it had opened the one that takes its place. */
    async follow(left: Former, source: Source, view: CatalogView): Promise<void> {
      if (!left.view || !(await isReplaced(left, source, view))) return
      if (await inherit(left, source, view)) move(left.source, source)
    },
  }
}

/** Whether most categories of either are those of the other. */
function agrees(former: CatalogView, view: CatalogView): boolean {
  const [before, now] = [namesOf(former), namesOf(view)]
  const common = [...before].filter(name => now.has(name)).length
  return 2 * common > Math.max(before.size, now.size)
}

function namesOf(view: CatalogView): Set<string> {
  return new Set(CATALOG_KINDS.flatMap(kind => view.categories(kind).map(({ name }) => `${kind} ${name}`)))
}
