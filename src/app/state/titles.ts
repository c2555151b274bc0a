import type { WatchMarks } from '../../media/records'

export type TitlesState = {
  /** What was marked or played since the libraries were loaded. It counts before what they say. */
  watchMarks: WatchMarks
  /** When the last of them was made, by the wall clock. */
  watchMarkedAtMs: number
}

export const FIRST_TITLES: TitlesState = { watchMarks: new Map(), watchMarkedAtMs: 0 }
