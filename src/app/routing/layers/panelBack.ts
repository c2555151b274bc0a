import { useMemo } from 'react'
import type { LayerName } from '../../input/layerBacks'
import type { Root } from '../../root'

type RegisterBack = (back: (() => void) | null) => void

/** How a layer takes Back while it shows a page of its own. */
export function useLayerBack({ layerBacks }: Root, layer: LayerName): RegisterBack {
  return useMemo(() => {
    const register = layerBacks.register(layer)
    return back =>
      register(
        back &&
          (() => {
            back()
            return true
          }),
      )
  }, [layerBacks, layer])
}

export const usePanelBack = (root: Root) => useLayerBack(root, 'panel')
