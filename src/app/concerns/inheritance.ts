// A provider that moved, or sent a new link, is another source to the television. What the household locked, hid and
// marked of the one that it gave up goes on with the one that came in its place, and so do its timers.

import type { CatalogView } from '../../catalog/view'
import { favoriteSourceKey } from '../../household/favorites'
import { sameSource } from '../../household/sources'
import type { CatalogKind, Source } from '../../live/records'
import type { ControlsConcern } from './controls'

const KINDS: CatalogKind[] = ['live', 'vod', 'series']

/** Without a view where its catalogue can't be read. */
export type Former = { source: Source; view: CatalogView | null }

export type InheritancePorts = {
  /** What is open, or was when the television went off. */
  former(): Former | null
  /** null while the household's sources can't be read. */
  household(): Promise<readonly Source[] | null>
  controls: Pick<ControlsConcern, 'inherit'>
  moveFavorites(former: Source, source: Source): Promise<void>
  moveTimers(former: Source, source: Source): Promise<void>
}

export function createInheritance({ former, household, controls, moveFavorites, moveTimers }: InheritancePorts) {
  /** Hearts stay with what is on the screen until the new source is. */
  let heir: { source: Source; former: Source } | null = null

  return {
    /** Has to be over before anything of the source shows: a child may sit there. */
    async prepare(source: Source, view: CatalogView): Promise<void> {
      heir = null
      const left = former()
      if (!left || sameSource(left.source, source)) return
      const key = favoriteSourceKey(left.source)
      if (key === favoriteSourceKey(source)) {
        await controls.inherit(source, left.source, view)
        return
      }
      const sources = await household()
      if (sources?.some(other => favoriteSourceKey(other) === key)) return
      if (left.view && !agrees(left.view, view)) return
      const isFree = await controls.inherit(source, left.source, view)
      // Where something couldn't be read, a lock too many is put right in a moment. Hearts would be lost.
      if (isFree && sources && left.view) heir = { source, former: left.source }
    },

    /** Right before the source shows, which brings the hearts up to date. */
    complete(source: Source): void {
      if (heir?.source === source) {
        for (const move of [moveFavorites, moveTimers]) move(heir.former, source).catch(() => {})
      }
      heir = null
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
  return new Set(KINDS.flatMap(kind => view.categories(kind).map(({ name }) => `${kind} ${name}`)))
}
