// Movies and Series change once, when all of their shelves are known, and the viewer stays at the same title.

import { useContext, useEffect, useLayoutEffect, useMemo, useRef, useState } from 'react'
import { ReadFailureContext } from '../../catalog/useAnswer'
import type { CatalogView } from '../../catalog/view'
import type { Source } from '../../live/records'
import type { BrowseFocus } from '../focus/context'
import { type ContentKey, contentKey, contentKeyOf, pageTileOf, shelfPlaceOf } from '../keys'
import { composeShelves, type ShelfWishes } from './composeShelves'
import { composedLibrary, type Library, plainLibrary } from './library'
import { type LibraryMoves, movesOf, type OpenShelf, shelfAfterChange } from './openShelf'

type Inputs = ShelfWishes & {
  catalog: CatalogView
  source: Source
  /** Whose catalogue this is. Another one's titles don't stay on screen for a moment. */
  owner: string
  covered: boolean
  /** The tiles that open pages lead back to. */
  returnKeys: readonly ContentKey[]
  /** The page behind "Show more", while it lies open. */
  shelf: OpenShelf | null
  onMoved(moves: LibraryMoves): void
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

  const moved = useRef<LibraryMoves>(undefined)
  const read = inputs.shelf?.library.view
  useEffect(() => read?.keep?.(), [read])

  useEffect(() => {
    let current = true
    async function compose(): Promise<void> {
      const next = composedLibrary(
        catalog,
        await composeShelves(catalog, { season, titles, day, variant }, error => current && readFailed(error)),
      )
      while (current) {
        const { library: before, shelf, source } = latest.current
        const shelfNow = shelf && shelfAfterChange(shelf, next, source)
        const keys = keysNow(shelf !== shelfNow)
        const moves = await movesOf(keys, { before, next, shelf, shelfNow })
        // The viewer moved on while the places were looked up.
        const isCurrent = latest.current.shelf === shelf && keysNow(shelf !== shelfNow).join('\n') === keys.join('\n')
        if (!current || !isCurrent) continue
        moved.current = moves
        setHeld({ owner, library: next })
        return
      }
    }
    /** Tiles of the page behind "Show more" only count when it changes. */
    const keysNow = (ofPage: boolean) => {
      const focused = contentKeyOf(model.armed() ?? mirror.get())
      const keys = [focused, memory.lastContent, ...latest.current.returnKeys]
      const isPlace = (key: ContentKey | null): key is ContentKey =>
        shelfPlaceOf(key) !== null || (ofPage && pageTileOf(key) !== null)
      return [...new Set(keys.filter(isPlace))]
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
    const moves = moved.current
    moved.current = undefined
    if (!moves) return
    const { keys } = moves
    const { covered, onMoved } = latest.current
    onMoved(moves)
    memory.lastContent = (memory.lastContent && keys.get(memory.lastContent)) ?? memory.lastContent
    const focused = contentKeyOf(model.armed() ?? mirror.get())
    const key = focused && keys.get(focused)
    if (!key || key === focused) return
    if (covered) mirror.set(contentKey(key))
    else model.arm(contentKey(key))
  }, [library])
  return library
}
