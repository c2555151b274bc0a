import { ScrollView, StyleSheet, View } from 'react-native'
import type { PlayItem } from '../../../playback/playItem'
import { matchupStatus, shownScore } from '../../../sports/matchup'
import type { Game, Team } from '../../../sports/scoreboard'
import { GlassPressable } from '../../../ui/glass/GlassPressable'
import { GlassPanel, GlassScrim } from '../../../ui/glass/layers'
import { LogoTile } from '../../../ui/LogoTile'
import { SheetClose } from '../../../ui/SheetClose'
import { useTheme } from '../../../ui/theme/BrandContext'
import { BrandText } from '../../../ui/theme/BrandText'
import { font } from '../../../ui/theme/fonts'
import { u } from '../../../ui/theme/layout'
import { themedStyles } from '../../../ui/theme/themedStyles'
import type { GameOption } from './gameOption'

type Props = {
  game: Game
  options: readonly GameOption[]
  hideScores: boolean
  nowMs: number
  onChoose(item: PlayItem): void
  onClose(): void
}

/** Several channels show the game: which one? */
export function GameChannelSheet({ game, options, hideScores, nowMs, onChoose, onClose }: Props) {
  const styles = useStyles()
  const { carbon } = useTheme()
  const named = (team: Team) => [team.shortName, shownScore(game, team, hideScores)].filter(part => part !== null)
  return (
    <View style={styles.layer}>
      <GlassScrim color={carbon} dim={0.7} />
      <View style={styles.panel}>
        <GlassPanel radius={u(28)} />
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
      </View>
    </View>
  )
}

const useStyles = themedStyles((palette, shadow) =>
  StyleSheet.create({
    layer: { ...StyleSheet.absoluteFill, alignItems: 'center', justifyContent: 'center' },
    panel: { width: u(960), maxHeight: u(860), padding: u(48), borderRadius: u(28), boxShadow: shadow },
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
