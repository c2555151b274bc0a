import { folded } from './folded'

/** Whether a category's name says that what it lists is for adults, in any script and case. */
export function isAdultCategoryName(name: string): boolean {
  if (name.includes('18') && name.includes('+') && hasAgeMark(name)) return true
  // The cartoon block is not adult; the same name may still say so elsewhere.
  const words = folded(name).replace(/ adult swim(?= )/g, '')
  return ADULT_WORDS.some(word => words.includes(word))
}

const ADULT_WORDS = [' xxx ', ' adult ', ' adults ', ' porn ']

// "18+" or "+18", not as part of a longer word or number: "U18+" is a youth league and "18+5" a sum.
function hasAgeMark(name: string): boolean {
  return /(?<![\p{L}\p{N}])(?:18\s*\+(?!\s*\p{N})|\+\s*18(?![\p{L}\p{N}]))/u.test(name)
}
