import { useLayoutEffect, useRef } from 'react'
import { type ContentKey, contentKey, contentKeyOf } from '../keys'
import { useBrowseFocus } from './context'

/**
 * Some providers send new numbers or addresses with a refresh, by which tiles are known. The focus then stays on the one of
 * the same name.
 */
export function useSameName(names: ReadonlyMap<ContentKey, string>): void {
  const { model, mirror } = useBrowseFocus()
  const shown = useRef(names)
  useLayoutEffect(() => {
    const before = shown.current
    shown.current = names
    const focused = contentKeyOf(mirror.get())
    if (focused === null || names.has(focused) || !before.has(focused)) return
    const [same] = [...names].find(([, name]) => name === before.get(focused)) ?? []
    if (same !== undefined) model.arm(contentKey(same))
  }, [names, model, mirror])
}
