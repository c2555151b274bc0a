/** The font family that a text style ends up with: in a list, the last entry that names one. */
export function familyOf(style: unknown): string | undefined {
  if (Array.isArray(style)) {
    for (let index = style.length - 1; index >= 0; index--) {
      const family = familyOf(style[index])
      if (family !== undefined) return family
    }
    return undefined
  }
  if (typeof style !== 'object' || style === null || !('fontFamily' in style)) return undefined
  return typeof style.fontFamily === 'string' ? style.fontFamily : undefined
}
