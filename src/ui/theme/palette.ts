import { type HexColor, mix } from './mix'

/** The colour tokens every screen draws with. There are exactly two: `color` and `lightColor`. */
export type Palette = {
  /** Screen backgrounds; tint of the backdrop scrims. */
  readonly stage: HexColor
  /** Tint of card and player scrims; shading over artwork; labels on ivory buttons. */
  readonly carbon: HexColor
  /** Resting fill of panels and glass controls. */
  readonly surface: HexColor
  /** Placeholder fills, small progress tracks, the held fill. */
  readonly raised: HexColor
  /** Titles, icons, initials. */
  readonly ivory: HexColor
  /** Text and icons on an ivory fill. */
  readonly ink: HexColor
  /** Body text. */
  readonly text: string
  /** Secondary text. */
  readonly muted: string
  /** Thin borders. */
  readonly hairline: string
  /** Progress and seek tracks, always over dark artwork. */
  readonly track: string
  /** Dashed and quiet borders. */
  readonly outline: string
  /** Dark backing of logo tiles. */
  readonly shade: string
  /** Dimming layers over pictures. */
  readonly dim: string
  /** The default accent. */
  readonly ember: HexColor
  readonly emberDeep: HexColor
  readonly emberLight: HexColor
  /** Live dots and badges, recording dots. */
  readonly live: HexColor
  readonly notice: HexColor
}

/** The dark palette. Controls that always lie over video or artwork take it directly. */
export const color: Palette = {
  stage: '#0C0A09',
  carbon: '#0C0A09',
  surface: '#171312',
  raised: '#211B19',
  ivory: '#F4F2EE',
  ink: '#0C0A09',
  text: ivoryAt(0.7),
  muted: ivoryAt(0.58),
  hairline: ivoryAt(0.1),
  track: ivoryAt(0.22),
  outline: ivoryAt(0.4),
  shade: 'rgba(12,10,9,0.7)',
  dim: 'rgba(12,10,9,0.45)',
  ember: '#E8785A',
  emberDeep: '#A9432C',
  emberLight: '#FFD2BC',
  live: '#ff5a4f',
  notice: '#F2C46D',
}

export const lightColor: Palette = {
  ...color,
  stage: '#F4F2EE',
  carbon: '#F4F2EE',
  surface: '#FFFFFF',
  raised: '#E8E3DC',
  ivory: '#211B19',
  ink: '#F4F2EE',
  text: 'rgba(33,27,25,0.78)',
  muted: 'rgba(33,27,25,0.64)',
  hairline: 'rgba(33,27,25,0.14)',
  outline: 'rgba(33,27,25,0.4)',
  notice: '#805700',
}

export function paletteFor(mode: unknown): Palette {
  return mode === 'light' ? lightColor : color
}

function ivoryAt(alpha: number): string {
  return `rgba(244,242,238,${alpha})`
}

/** The colours a viewing profile can choose from. */
export const profilePaint = {
  sage: '#5E7A62',
  ocean: '#2F5F7A',
  plum: '#6A4A72',
  sand: '#8A7552',
  slate: '#4B5563',
  rose: '#8A4F5E',
} as const satisfies Record<string, HexColor>

/** The colour of each media server's mark. */
export const mediaBrand = {
  plex: '#EBAF00',
  jellyfin: '#00A4DC',
  emby: '#52B54B',
} as const satisfies Record<string, HexColor>

/** The fill of a focused glass control. */
export function accentTint(accent: HexColor, palette: Palette = color): HexColor {
  return mix(palette.raised, accent, 0.3)
}

export type ThreeStops = readonly [HexColor, HexColor, HexColor]

/** Light, middle and dark stop of a profile's avatar. */
export function avatarGradient(colour: HexColor): ThreeStops {
  return [mix(colour, color.ivory, 0.35), colour, mix(colour, color.carbon, 0.55)]
}

/** Light, middle and dark stop of a team's colour on a matchup card. */
export function teamGradient(colour: HexColor): ThreeStops {
  return [mix(colour, color.ivory, 0.14), colour, mix(colour, color.carbon, 0.5)]
}

// The order decides which name gets which tint: another order would repaint every poster a viewer knows.
const TINTS = ['#1b2328', '#1a2622', '#231e2b', '#1c2131', '#2a2522', '#202826', '#28232a'] as const

/** A dark colour for a thing without artwork: the same name always gets the same one. */
export function tintFor(text: string): HexColor {
  let hash = 0
  for (let index = 0; index < text.length; index++) hash = (Math.imul(hash, 31) + text.charCodeAt(index)) | 0
  return TINTS[Math.abs(hash) % TINTS.length] ?? TINTS[0]
}
