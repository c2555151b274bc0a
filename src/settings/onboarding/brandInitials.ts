/** The first letters of an operator's first two words. */
export function brandInitials(name: string): string {
  const words = name.split(/\s+/).filter(Boolean).slice(0, 2)
  // Whole characters: a name may begin with an emoji.
  return words.map(word => (Array.from(word)[0] ?? '').toUpperCase()).join('')
}
