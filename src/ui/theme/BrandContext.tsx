import { createContext, type ReactNode, useContext, useMemo } from 'react'
import { type BrandLook, DEFAULT_LOOK } from './brandLook'
import { color, type Palette } from './palette'

const BrandContext = createContext(DEFAULT_LOOK)

export function BrandProvider({ look, children }: { look: BrandLook; children?: ReactNode }) {
  return <BrandContext value={look}>{children}</BrandContext>
}

export function useBrand(): BrandLook {
  return useContext(BrandContext)
}

/** The palette in force. */
export function useTheme(): Palette {
  return useBrand().color
}

/** For what lies over video: the operator's look, always on the dark palette. */
export function MediaBrandProvider({ children }: { children?: ReactNode }) {
  const look = useBrand()
  const overVideo = useMemo(() => (look.color === color ? look : { ...look, color }), [look])
  return <BrandContext value={overVideo}>{children}</BrandContext>
}
