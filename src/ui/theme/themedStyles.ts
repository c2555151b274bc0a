import { useTheme } from './BrandContext'
import type { Palette } from './palette'
import { shadowFor } from './tokens'

/**
 * Builds a screen's style sheet once for each palette. The answer is a hook that gives the sheet of the palette in force:
 * `const useStyles = themedStyles((palette, windowShadow) => StyleSheet.create({ … }))`.
 */
export function themedStyles<Sheet>(factory: (palette: Palette, windowShadow: string) => Sheet): () => Sheet {
  const sheets = new WeakMap<Palette, Sheet>()
  // biome-ignore lint/correctness/noComponentHookFactories: screens call this once, while their module loads.
  return function useSheet() {
    const palette = useTheme()
    const kept = sheets.get(palette)
    if (kept !== undefined) return kept
    const sheet = factory(palette, shadowFor(palette))
    sheets.set(palette, sheet)
    return sheet
  }
}
