/*
 * Asks the viewer which of several channels should play one game. The heading is built from the
 * two teams, and each option becomes a pressable row with the channel's name and the reason it was
 * matched. A press hands that row's whole item to `onChoose`, and the close button calls
 * `onClose`. The sheet keeps no state of its own and closes nothing itself, so its owner has to
 * take it away after either call.
 */
import { ScrollView, StyleSheet, View } from 'react-native'
import type { PlayItem } from '../../../playback/playItem'
import { matchupStatus, shownScore } from '../../../sports/matchup'
import type { Game, Team } from '../../../sports/scoreboard'
import { Dialog } from '../../../ui/glass/Dialog'
import { GlassPressable } from '../../../ui/glass/GlassPressable'
import { LogoTile } from '../../../ui/LogoTile'
import { SheetClose } from '../../../ui/SheetClose'
import { BrandText } from '../../../ui/theme/BrandText'
import { font } from '../../../ui/theme/fonts'
import { u } from '../../../ui/theme/layout'
import { themedStyles } from '../../../ui/theme/themedStyles'
import type { GameOption } from './gameOption'

type Props = {
  game: Game
  /**
   * The order matters: the first option gets the preferred focus. Rows are keyed by
   * `item.descriptor.url`, so two options must not share an address.
   */
  options: readonly GameOption[]
  hideScores: boolean
  /**
   * Feeds the status line alone. The sheet runs no clock, so the owner has to pass a new value for
   * the line to move on with time.
   */
  nowMs: number
  onChoose(item: PlayItem): void
  onClose(): void
}

/** Several channels show the game: which one? */
export function GameChannelSheet({ game, options, hideScores, nowMs, onChoose, onClose }: Props) {
  const styles = useStyles()
  // Only null is dropped, so a score of 0 stays. Short names A and B with scores 3 and 0 give "A 3
  // at B 0"; with both scores null the title is "A at B".
  const named = (team: Team) => [team.shortName, shownScore(game, team, hideScores)].filter(part => part !== null)
  return (
    <Dialog style={styles.panel}>
      <SheetClose onPress={onClose} />
      <BrandText style={styles.kicker}>Choose a channel</BrandText>
      <BrandText numberOfLines={1} style={styles.title}>
        {[...named(game.away), 'at', ...named(game.home)].join(' ')}
      </BrandText>
      <BrandText style={styles.status}>{matchupStatus(game, nowMs)}</BrandText>
      <ScrollView showsVerticalScrollIndicator={false} contentContainerStyle={styles.list}>
        {options.map(({ item, why }, index) => (
          <GlassPressable
            key={item.descriptor.url}
            tone="wash"
            hasTVPreferredFocus={index === 0}
            accessibilityLabel={`${item.name}, ${why}`}
            style={styles.row}
            onPress={() => onChoose(item)}
          >
            <LogoTile size="row" label={item.name} uri={item.artworkUrl} />
            <View style={styles.words}>
              <BrandText numberOfLines={1} style={styles.name}>
                {item.name}
              </BrandText>
              <BrandText numberOfLines={1} style={styles.why}>
                {why}
              </BrandText>
            </View>
          </GlassPressable>
        ))}
      </ScrollView>
    </Dialog>
  )
}

const useStyles = themedStyles(palette =>
  StyleSheet.create({
    panel: { width: u(960), maxHeight: u(860), padding: u(48) },
    kicker: { color: palette.text, fontFamily: font.semi, fontSize: u(22) },
    title: { color: palette.ivory, fontFamily: font.display, fontSize: u(56), lineHeight: u(68) },
    status: { color: palette.muted, fontFamily: font.body, fontSize: u(22), marginBottom: u(24) },
    list: { gap: u(8) },
    row: {
      minHeight: u(96),
      flexDirection: 'row',
      alignItems: 'center',
      gap: u(20),
      paddingHorizontal: u(20),
      borderRadius: u(18),
    },
    words: { flex: 1 },
    name: { color: palette.ivory, fontFamily: font.medium, fontSize: u(26) },
    why: { color: palette.text, fontFamily: font.body, fontSize: u(20) },
  }),
)
