// Layers with steps of their own, such as a list inside a sheet, take Back before they are closed by it.

export type LayerName =
  'tracks' | 'panel' | 'recording' | 'storage' | 'setup-code' | 'add-server' | 'lineup' | 'multiview'

type Back = () => boolean

export function createLayerBacks() {
  const backs = new Map<LayerName, Back>()
  const registers = new Map<LayerName, (back: Back | null) => void>()
  return {
    /** What a layer registers its Back with. The same function each time, so that nothing is drawn again for it. */
    register(layer: LayerName): (back: Back | null) => void {
      let register = registers.get(layer)
      if (!register) {
        register = back => {
          if (back) backs.set(layer, back)
          else backs.delete(layer)
        }
        registers.set(layer, register)
      }
      return register
    },

    /** Answers whether the layer took the press. */
    press: (layer: LayerName): boolean => backs.get(layer)?.() === true,
  }
}
