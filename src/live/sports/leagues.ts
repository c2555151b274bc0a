/** The leagues whose games the app follows, in the order in which every list shows them. */
export const LEAGUES = [
  'nfl',
  'nba',
  'mlb',
  'nhl',
  'epl',
  'championship',
  'laliga',
  'league-one',
  'league-two',
] as const

export type League = (typeof LEAGUES)[number]
