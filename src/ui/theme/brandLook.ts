import { type FontSet, font, fontSetFor } from './fonts'
import type { HexColor } from './mix'
import { color, type Palette, paletteFor } from './palette'

/** The look that the operator of this TV gave the app. */
export type BrandLook = {
  readonly themeMode: 'dark' | 'light'
  /** Always one of the two palette objects: style sheets are kept by its identity. */
  readonly color: Palette
  /** Empty for the app's own look. */
  readonly name: string
  readonly logoUrl: string | null
  readonly accent: HexColor
  readonly glow: HexColor | null
  readonly font: FontSet
}

/** What the control plane says about an operator's look. It is outside input: any field may be missing or odd. */
export type Branding = {
  readonly themeMode?: unknown
  readonly name?: unknown
  readonly logoUrl?: unknown
  readonly color?: unknown
  readonly secondaryColor?: unknown
  readonly fontSet?: unknown
}

export const DEFAULT_LOOK: BrandLook = {
  themeMode: 'dark',
  color,
  name: '',
  logoUrl: null,
  accent: color.ember,
  glow: null,
  font,
}

export function brandLook(branding: Branding | null | undefined): BrandLook {
  if (!branding) return DEFAULT_LOOK
  const themeMode = branding.themeMode === 'light' ? 'light' : 'dark'
  return {
    themeMode,
    color: paletteFor(themeMode),
    name: typeof branding.name === 'string' ? branding.name : '',
    logoUrl: typeof branding.logoUrl === 'string' && branding.logoUrl ? branding.logoUrl : null,
    accent: hexColor(branding.color) ?? color.ember,
    glow: hexColor(branding.secondaryColor),
    font: fontSetFor(branding.fontSet),
  }
}

function hexColor(value: unknown): HexColor | null {
  return typeof value === 'string' && /^#[0-9a-f]{6}$/i.test(value) ? (value as HexColor) : null
}
