import { normalizeSearchText } from '../../catalog/search'

/** A title with its name as it is searched. */
export type SearchedTitle<Choice> = { choice: Choice; words: string }

/** The titles that hold all words of the query. Those that begin with it come first. */
export function matching<Choice>(titles: readonly SearchedTitle<Choice>[], query: string): Choice[] {
  const wanted = normalizeSearchText(query)
  if (!wanted) return titles.map(({ choice }) => choice)
  const words = wanted.split(' ')
  const found = titles.filter(title => words.every(word => title.words.includes(word)))
  const begins = ({ words }: SearchedTitle<Choice>) => words.startsWith(wanted)
  return [...found.filter(begins), ...found.filter(title => !begins(title))].map(({ choice }) => choice)
}
