/*
 * Sums up the sports settings on one line: "Off", or the followed leagues and whether scores are
 * hidden.
 */
import { LEAGUE_LABELS, LEAGUES } from '../../sports/leagues'
import type { SportsSettings } from '../../sports/settings'
import { joined } from './words'

export type SportsSection = { settings: SportsSettings; onChange(settings: SportsSettings): void }

export function sportsSummary({ settings }: Pick<SportsSection, 'settings'>): string {
  const { enabled, leagues, hideScores } = settings
  if (!enabled) return 'Off'
  // Filtering `LEAGUES` keeps its order, whatever the order of the keys in the settings.
  const followed = LEAGUES.filter(league => leagues[league]).map(league => LEAGUE_LABELS[league])
  return joined(joined(...followed) || 'No leagues', hideScores && 'scores hidden')
}
