/*
 * Draws the switches for sports on Home: the main one, one per league in the order of `LEAGUES`,
 * and one for scores. Each press hands `onChange` a full copy of the settings with a single value
 * flipped.
 */
import { LEAGUE_LABELS, LEAGUES } from '../../sports/leagues'
import { Panel } from '../../ui/rows/Panel'
import { SwitchRow } from '../../ui/rows/SwitchRow'
import type { PaneProps } from './pane'
import type { SportsSection } from './sports'

export function SportsPane({ settings, onChange, firstRef }: SportsSection & PaneProps) {
  // Turning sports off leaves `leagues` as it was, so the same leagues come back when sports are
  // turned on again.
  const { enabled, leagues, hideScores } = settings
  return (
    <Panel>
      <SwitchRow
        ref={firstRef}
        label="Sports on Home"
        on={enabled}
        onPress={() => onChange({ ...settings, enabled: !enabled })}
      />
      {LEAGUES.map(league => (
        <SwitchRow
          key={league}
          label={LEAGUE_LABELS[league]}
          on={leagues[league]}
          off={!enabled}
          onPress={() => onChange({ ...settings, leagues: { ...leagues, [league]: !leagues[league] } })}
        />
      ))}
      <SwitchRow
        label="Hide scores"
        hint="Hide results so games aren't spoiled"
        on={hideScores}
        onPress={() => onChange({ ...settings, hideScores: !hideScores })}
      />
    </Panel>
  )
}
