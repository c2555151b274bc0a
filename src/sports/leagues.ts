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

/** As Home's shelves and the settings name them. */
export const LEAGUE_LABELS: Record<League, string> = {
  nfl: 'NFL',
  nba: 'NBA',
  mlb: 'MLB',
  nhl: 'NHL',
  epl: 'EPL',
  championship: 'EFL Championship',
  laliga: 'LaLiga',
  'league-one': 'League One',
  'league-two': 'League Two',
}
