import { useLayoutEffect, useRef } from 'react'
import { type ContentKey, contentKey, contentKeyOf } from '../keys'
import { useBrowseFocus } from './context'

/**
 * Some providers send new numbers or addresses with a refresh, by which tiles are known. The focus then stays on the one of
 * the same name. Where the focused one is gone, as with its heart, the focus goes to the one in its place.
 */
export function useFocusedTile(names: ReadonlyMap<ContentKey, string>): void {
  const { model, mirror } = useBrowseFocus()
  const shown = useRef(names)
  useLayoutEffect(() => {
    const before = shown.current
    shown.current = names
    const focused = contentKeyOf(mirror.get())
    if (focused === null || names.has(focused) || !before.has(focused)) return
    const [same] = [...names].find(([, name]) => name === before.get(focused)) ?? []
    const place = Math.min([...before.keys()].indexOf(focused), names.size - 1)
    const next = same ?? [...names.keys()][place]
    const key = next === undefined ? mirror.entries().content : contentKey(next)
    if (key === null) return
    // Something may cover the screen, which asks for the focus to come back here.
    mirror.set(key)
    model.arm(key)
  }, [names, model, mirror])
}
