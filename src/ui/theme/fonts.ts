/** A packaged font family for each role that text can have. */
export type FontSet = {
  /** Large titles, initials. */
  readonly display: string
  readonly displaySemi: string
  /** The operator's name in the brand mark. */
  readonly brand: string
  readonly italic: string
  /** Running text. */
  readonly body: string
  readonly medium: string
  readonly semi: string
  readonly bold: string
}

/** The cinematic set. Screens style their text with it, and `BrandText` carries that over to the operator's set. */
export const font: FontSet = {
  display: 'CormorantGaramondLight-Medium',
  displaySemi: 'CormorantGaramondLight-Medium',
  brand: 'CormorantGaramondLight-MediumItalic',
  italic: 'CormorantGaramondLight-MediumItalic',
  body: 'FigtreeLight-Regular',
  medium: 'FigtreeLight-Medium',
  semi: 'FigtreeLight-SemiBold',
  bold: 'FigtreeLight-SemiBold',
}

const modern: FontSet = {
  display: 'Outfit-Medium',
  displaySemi: 'Outfit-SemiBold',
  brand: 'Outfit-SemiBold',
  italic: 'Outfit-Medium',
  body: 'Inter-Regular',
  medium: 'Inter-Medium',
  semi: 'Inter-SemiBold',
  bold: 'Inter-Bold',
}

const classic: FontSet = {
  display: 'PlayfairDisplay-Medium',
  displaySemi: 'PlayfairDisplay-SemiBold',
  brand: 'PlayfairDisplay-SemiBoldItalic',
  italic: 'PlayfairDisplay-MediumItalic',
  body: 'SourceSans3-Regular',
  medium: 'SourceSans3-Medium',
  semi: 'SourceSans3-SemiBold',
  bold: 'SourceSans3-Bold',
}

/** The set an operator chose by name; the cinematic one for any other value. */
export function fontSetFor(name: unknown): FontSet {
  if (name === 'modern') return modern
  if (name === 'classic') return classic
  return font
}

const roleOf = cinematicRoles()

/** The family of `look` that has the role of this cinematic `family`; undefined for a family of another set. */
export function familyIn(look: FontSet, family: string): string | undefined {
  const role = roleOf.get(family)
  return role && look[role]
}

function cinematicRoles(): ReadonlyMap<string, keyof FontSet> {
  // Several cinematic roles share a family, so a family alone can't tell them apart: the plainer role stands for both.
  const roles: (keyof FontSet)[] = ['display', 'italic', 'body', 'medium', 'semi']
  return new Map(roles.map(role => [font[role], role]))
}
