/*
 * Draws the outline glyph that stands for one kind of stream badge. The kind picks a single SVG
 * path from a table, and a kind without an entry there falls back to the captions path.
 */
import { Path, Svg } from 'react-native-svg'
import { u } from '../../ui/theme/layout'
import { color } from '../../ui/theme/palette'
import type { StreamBadge } from '../badges'

/**
 * Partial lets a kind be absent, so a new badge kind compiles without a path here and shows the
 * CAPTIONS glyph. The coordinates belong to the 24 by 24 viewBox below and are stroked without a
 * fill, so a new path has to be an outline on that same grid.
 */
const GLYPHS: Partial<Record<StreamBadge['kind'], string>> = {
  resolution:
    'M4 5h16a1.5 1.5 0 0 1 1.5 1.5v9A1.5 1.5 0 0 1 20 17H4a1.5 1.5 0 0 1-1.5-1.5v-9A1.5 1.5 0 0 1 4 5M9 20.5h6',
  frameRate:
    'M5 3.5h14A1.5 1.5 0 0 1 20.5 5v14a1.5 1.5 0 0 1-1.5 1.500H5A1.5 1.5 0 0 1 3.5 19V5A1.5 1.5 0 0 1 5 3.500M8 3.500v17M16 3.500v17M3.5 12H8M16 12h4.5',
  dynamicRange:
    'M16 12a4 4 0 1 1-8 0a4 4 0 0 1 8 0M12 2.500v2M12 19.500v2M2.5 12h2M19.5 12h2M5.3 5.300l1.4 1.400M17.3 17.300l1.4 1.400M18.7 5.300l-1.4 1.400M6.7 17.300l-1.4 1.4',
  videoCodec:
    'M8 6.500h8A1.5 1.5 0 0 1 17.5 8v8a1.5 1.5 0 0 1-1.5 1.500H8A1.5 1.5 0 0 1 6.5 16V8A1.5 1.5 0 0 1 8 6.500M10 6.500v-4M14 6.500v-4M10 21.500v-4M14 21.500v-4M2.5 10h4M2.5 14h4M17.5 10h4M17.5 14h4',
  audioChannels: 'M4 9.500h3.500L12 5.500v13l-4.5-4H4zM15.5 9.300a4 4 0 0 1 0 5.400M18.3 6.500a8 8 0 0 1 0 11',
  audioCodec: 'M4 10.500v3M8 7.500v9M12 4v16M16 7.500v9M20 10.500v3',
}
const CAPTIONS =
  'M4 5.500h16A1.5 1.5 0 0 1 21.5 7v10a1.5 1.5 0 0 1-1.5 1.500H4A1.5 1.5 0 0 1 2.5 17V7A1.5 1.5 0 0 1 4 5.500M6.5 11.500h4M13 11.500h4.500M6.5 15h2.500M11.5 15h6'

/** The small glyph before a stream badge. */
export function BadgeIcon({ kind }: { kind: StreamBadge['kind'] }) {
  return (
    <Svg width={u(18)} height={u(18)} viewBox="0 0 24 24">
      <Path
        d={GLYPHS[kind] ?? CAPTIONS}
        fill="none"
        stroke={color.ivory}
        strokeWidth={1.8}
        strokeLinecap="round"
        strokeLinejoin="round"
      />
    </Svg>
  )
}
