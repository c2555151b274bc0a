import { useMemo } from 'react'
import type { Root } from '../../root'

/** How a panel takes Back while it shows a page of its own. */
export function usePanelBack({ layerBacks }: Root): (back: (() => void) | null) => void {
  return useMemo(() => {
    const register = layerBacks.register('panel')
    return back =>
      register(
        back &&
          (() => {
            back()
            return true
          }),
      )
  }, [layerBacks])
}
