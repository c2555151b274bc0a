import type { Choice } from '../../ui/glass/LensChoice'

export type AudioSection = {
  /** Null leaves it to the stream. */
  language: string | null
  onChoose(language: string | null): void
}

const LANGUAGES: readonly (readonly [code: string, name: string])[] = [
  ['en', 'English'],
  ['es', 'Spanish'],
  ['fr', 'French'],
  ['de', 'German'],
  ['it', 'Italian'],
  ['pt', 'Portuguese'],
  ['nl', 'Dutch'],
  ['sv', 'Swedish'],
  ['ja', 'Japanese'],
  ['ko', 'Korean'],
  ['zh', 'Chinese'],
  ['hi', 'Hindi'],
  ['ar', 'Arabic'],
  ['ru', 'Russian'],
  ['pl', 'Polish'],
  ['tr', 'Turkish'],
]

export const AUTO = 'auto'
const BAR_LENGTH = 6

export function audioLanguageLabel(language: string | null): string {
  if (language === null) return 'Auto'
  return LANGUAGES.find(([code]) => code === language)?.[1] ?? language
}

/** The choices in bars as wide as the screen. A language that only a stream has offered comes last, by its code. */
export function audioBars(language: string | null): Choice<string>[][] {
  const codes = LANGUAGES.map(([code]) => code)
  if (language !== null && !codes.includes(language)) codes.push(language)
  const choices = [{ id: AUTO, label: 'Auto' }, ...codes.map(id => ({ id, label: audioLanguageLabel(id) }))]
  const bars: Choice<string>[][] = []
  for (let at = 0; at < choices.length; at += BAR_LENGTH) bars.push(choices.slice(at, at + BAR_LENGTH))
  return bars
}
