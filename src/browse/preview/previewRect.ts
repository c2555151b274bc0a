/*
 * Works out the preview's 16:9 rectangle and corner radius from the window size alone, holding it
 * to the right edge and near the top or the bottom.
 */
import { u } from '../../ui/theme/layout'
import type { PreviewRect } from '../types'

export const PREVIEW_RIGHT = u(48)
const TOP = u(124)
export const PREVIEW_BOTTOM = u(40)

export type PreviewPlacement = 'bottom-right' | 'hero-right'

/** Where the small picture stands in a window of this size. */
export function previewRectFor(placement: PreviewPlacement, windowWidth: number, windowHeight: number): PreviewRect {
  const isHero = placement === 'hero-right'
  const widest = isHero ? u(688) : u(480)
  // A share of the window up to a fixed limit: 32% of 1000 is 320, and the height then 180.
  const width = Math.max(1, Math.min(widest, Math.round(windowWidth * (isHero ? 0.42 : 0.32))))
  // At least 1, like the width, because the glide divides by both.
  const height = Math.max(1, Math.round((width * 9) / 16))
  return {
    x: Math.max(0, windowWidth - PREVIEW_RIGHT - width),
    y: isHero ? TOP : Math.max(TOP, windowHeight - PREVIEW_BOTTOM - height),
    width,
    height,
  }
}

export function previewRadiusFor(width: number): number {
  // The radius grows with the width: 22 at 560, 13 at 320.
  return Math.round((width * 22) / 560)
}
