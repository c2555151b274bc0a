// Movies and Series change once, when all of their shelves are known, and the viewer stays at the same title.

import { useContext, useEffect, useLayoutEffect, useMemo, useRef, useState } from 'react'
import { ReadFailureContext } from '../../catalog/useAnswer'
import type { CatalogView } from '../../catalog/view'
import type { BrowseFocus } from '../focus/context'
import { type ContentKey, contentKey, contentKeyOf, posterKey, shelfPlaceOf } from '../keys'
import { composeShelves, type ShelfWishes } from './composeShelves'
import { composedLibrary, keysAfterChange, kindOf, type Library, plainLibrary } from './library'

type Inputs = ShelfWishes & {
  catalog: CatalogView
  /** Whose catalogue this is. Another one's titles don't stay on screen for a moment. */
  owner: string
  covered: boolean
  /** The tiles that open pages lead back to. */
  returnKeys: readonly ContentKey[]
  /** Those whose place is another one now. */
  onMoved(keys: ReadonlyMap<ContentKey, ContentKey>): void
}

export function useLibrary(inputs: Inputs, { mirror, model, memory }: BrowseFocus): Library {
  const { catalog, owner, season, titles, day, variant } = inputs
  const readFailed = useContext(ReadFailureContext)
  const [held, setHeld] = useState(() => ({ owner, library: plainLibrary(catalog) }))
  const fresh = useMemo(() => plainLibrary(catalog), [catalog])
  const library = held.owner === owner ? held.library : fresh
  const latest = useRef({ ...inputs, library })
  useLayoutEffect(() => {
    latest.current = { ...inputs, library }
  })

  const moved = useRef<ReadonlyMap<ContentKey, ContentKey>>(undefined)

  useEffect(() => {
    let current = true
    async function compose(): Promise<void> {
      const next = composedLibrary(
        catalog,
        await composeShelves(catalog, { season, titles, day, variant }, error => current && readFailed(error)),
      )
      while (current) {
        const keys = keysNow()
        const places = await keysAfterChange(latest.current.library, next, keys)
        // The viewer moved on while the places were looked up.
        if (!current || keysNow().join('\n') !== keys.join('\n')) continue
        moved.current = new Map(keys.map((key, index) => [key, places[index] ?? firstKey(next, key)]))
        setHeld({ owner, library: next })
        return
      }
    }
    const keysNow = () => {
      const focused = contentKeyOf(model.armed() ?? mirror.get())
      const keys = [focused, memory.lastContent, ...latest.current.returnKeys]
      return [...new Set(keys.filter(key => key !== null && shelfPlaceOf(key) !== null))] as ContentKey[]
    }
    // The screen comes first.
    const frame = requestAnimationFrame(() => void compose().catch(readFailed))
    return () => {
      current = false
      cancelAnimationFrame(frame)
    }
  }, [catalog, owner, season, titles, day, variant, readFailed, mirror, model, memory])

  // biome-ignore lint/correctness/useExhaustiveDependencies: in the same frame in which the tiles changed their places.
  useLayoutEffect(() => {
    const keys = moved.current
    moved.current = undefined
    if (!keys) return
    const { covered, onMoved } = latest.current
    onMoved(keys)
    memory.lastContent = (memory.lastContent && keys.get(memory.lastContent)) ?? memory.lastContent
    const focused = contentKeyOf(model.armed() ?? mirror.get())
    const key = focused && keys.get(focused)
    if (!key || key === focused) return
    if (covered) mirror.set(contentKey(key))
    else model.arm(contentKey(key))
  }, [library])
  return library
}

/** Where a category left, its destination's first title takes over. */
function firstKey({ view }: Library, key: ContentKey): ContentKey {
  const { destination = 'movies' } = shelfPlaceOf(key) ?? {}
  const row = view.categories(kindOf(destination)).findIndex(({ size }) => size > 0)
  return posterKey(destination, Math.max(0, row), 0)
}
