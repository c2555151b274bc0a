/*
 * Draws the card of one game: an upper band split between the teams' colours, with texture and
 * logos over it, and a bar below with abbreviations, scores, status and broadcasters. Scores and
 * status are worked out once and serve both the bar and the spoken label, so a hidden score stays
 * out of both. The ground is a memoized SVG that depends on the game and the surface colour alone,
 * so a new time or a change of `hideScores` does not draw it again. Each logo keeps its own record
 * of addresses that failed.
 */
import { memo, useId, useState } from 'react'
import { Image, StyleSheet, View } from 'react-native'
import { Defs, LinearGradient, Path, Stop, Svg } from 'react-native-svg'
import { SCOREBOARD_IMAGE_URL } from '../../../platform/build'
import { logosOf } from '../../../sports/logos'
import { matchupPaint, matchupStatus, shownScore } from '../../../sports/matchup'
import type { Game, Team } from '../../../sports/scoreboard'
import { GlassPressable } from '../../../ui/glass/GlassPressable'
import { useTheme } from '../../../ui/theme/BrandContext'
import { BrandText } from '../../../ui/theme/BrandText'
import { font } from '../../../ui/theme/fonts'
import { u } from '../../../ui/theme/layout'
import type { HexColor } from '../../../ui/theme/mix'
import { color, teamGradient } from '../../../ui/theme/palette'
import { image } from '../../../ui/theme/pictures'
import { themedStyles } from '../../../ui/theme/themedStyles'
import { useRegistered } from '../../focus/context'
import { contentKey } from '../../keys'

/**
 * Card and band are measured in the units of the SVG's view box. The styles pass width and height
 * through `u` and take the band as a share, 157 / 225 or about 69.8 %, so that texture, logos and
 * painted band end at the same height. Change them here and not in the styles.
 */
const WIDTH = 400
const HEIGHT = 225
const BAND = 157
/** Where the line between the teams meets the band's edges. */
const CUT = { top: 232, bottom: 168 }

type Props = {
  /**
   * Becomes the `ContentKey` under which the card's view is registered for focus, so it has to be
   * unique among the cards on screen.
   */
  cardKey: string
  game: Game
  hideScores: boolean
  nowMs: number
  /** The household's source has a channel for it. Without one the card tells who broadcasts the game. */
  onSource: boolean
  onFocus(): void
  /**
   * Absent where there is nothing to play; the pressable then gets a focus handler but no press
   * handler.
   */
  onPress?(): void
}

/** A game: two teams, told apart by colour from three metres, and how it stands. */
export const MatchupCard = memo(function MatchupCard(props: Props) {
  const { cardKey, game, hideScores, nowMs, onSource, onFocus, onPress } = props
  const { away, home, state, networks } = game
  const styles = useStyles()
  // One colour serves twice: as the fill in focus and as the ground of the bar under the band.
  const { surface } = useTheme()
  const status = matchupStatus(game, nowMs)
  // Null when the source has a channel and also when no network is known, so the bar then has no
  // second line. Networks A and B are shown as "A · B".
  const broadcasters = !onSource && networks.length > 0 ? networks.join(' · ') : null
  // Null stands for a score that is not to be shown. The bar compares with null instead of testing
  // for truth, since a score of 0 must still appear.
  const scores = { away: shownScore(game, away, hideScores), home: shownScore(game, home, hideScores) }
  const named = ({ name }: Team, score: number | null) => (score === null ? name : `${name} ${score}`)
  // Read out in this order, with empty parts dropped before joining. Teams A and B at 3 to 0 give
  // "A 3, at B 0" and then the status; broadcasters follow only where the bar names them.
  const label = [named(away, scores.away), `at ${named(home, scores.home)}`, status, broadcasters]
  return (
    <GlassPressable
      ref={useRegistered(contentKey(cardKey))}
      accessibilityLabel={label.filter(Boolean).join(', ')}
      focusFill={surface}
      style={styles.card}
      onFocus={onFocus}
      {...(onPress && { onPress })}
    >
      <View style={styles.picture}>
        <Ground game={game} surface={surface} />
        <Image source={image.matchupTexture} resizeMode="stretch" style={styles.texture} />
        <View style={styles.logos}>
          <TeamLogo team={away} />
          <TeamLogo team={home} />
        </View>
        {state === 'in' && (
          <View style={styles.live}>
            <BrandText style={styles.liveText}>LIVE</BrandText>
          </View>
        )}
        <View style={styles.bar}>
          <View style={styles.side}>
            <BrandText style={styles.team}>{away.abbreviation}</BrandText>
            {scores.away !== null && <BrandText style={styles.score}>{scores.away}</BrandText>}
          </View>
          <View style={styles.middle}>
            <BrandText numberOfLines={1} style={styles.status}>
              {status}
            </BrandText>
            {broadcasters !== null && (
              <BrandText numberOfLines={1} style={styles.networks}>
                {broadcasters}
              </BrandText>
            )}
          </View>
          <View style={[styles.side, styles.homeSide]}>
            {scores.home !== null && <BrandText style={styles.score}>{scores.home}</BrandText>}
            <BrandText style={styles.team}>{home.abbreviation}</BrandText>
          </View>
        </View>
      </View>
    </GlassPressable>
  )
})

/** The two colours, cut by a slanted line. */
const Ground = memo(function Ground({ game, surface }: { game: Game; surface: HexColor }) {
  const paint = matchupPaint(game)
  // Several cards are drawn into one document, where names of gradients are shared.
  const name = useId()
  // The view box is stretched without keeping its proportions, because the card's border leaves
  // the picture a slightly different shape. The cut runs from 232 at the top to 168 at the bottom,
  // so its middle lies at 200, half the width, and both teams get equal areas. The dark line is
  // painted after the two halves to cover their seam.
  return (
    <Svg
      width="100%"
      height="100%"
      viewBox={`0 0 ${WIDTH} ${HEIGHT}`}
      preserveAspectRatio="none"
      style={StyleSheet.absoluteFill}
    >
      <Defs>
        <TeamPaint id={`${name}away`} paint={paint.away} from={0} to={0.75} />
        <TeamPaint id={`${name}home`} paint={paint.home} from={1} to={0.25} />
      </Defs>
      <Path d={`M0 0H${CUT.top}L${CUT.bottom} ${BAND}H0Z`} fill={`url(#${name}away)`} />
      <Path d={`M${CUT.top} 0H${WIDTH}V${BAND}H${CUT.bottom}Z`} fill={`url(#${name}home)`} />
      <Path d={`M${CUT.top} 0L${CUT.bottom} ${BAND}`} stroke={color.carbon} strokeOpacity={0.55} strokeWidth={3} />
      <Path d={`M0 ${BAND}H${WIDTH}V${HEIGHT}H0Z`} fill={surface} />
    </Svg>
  )
})

/**
 * The points are fractions of the shape being filled. Away runs from its left edge down to 0.75 of
 * its width and home mirrors that from 1 to 0.25, so both gradients lean towards the middle of the
 * card.
 */
function TeamPaint({ id, paint, from, to }: { id: string; paint: HexColor; from: number; to: number }) {
  const [light, middle, dark] = teamGradient(paint)
  return (
    <LinearGradient id={id} x1={from} y1={0} x2={to} y2={1}>
      <Stop offset={0} stopColor={light} />
      <Stop offset={0.45} stopColor={middle} />
      <Stop offset={1} stopColor={dark} />
    </LinearGradient>
  )
}

/**
 * Shows the first logo address that has not failed, and the abbreviation once none is left. With
 * addresses A and B, an error on A makes the next draw pick B, and an error on B leads to the
 * text.
 */
function TeamLogo({ team }: { team: Team }) {
  const styles = useStyles()
  // Holds addresses and not a position, so it stays right when the team's list of logos changes.
  // An address that failed is not tried again while this component stays mounted.
  const [failed, setFailed] = useState<readonly string[]>([])
  // The address is also the image's key, so the next candidate gets a fresh image instead of
  // reusing the one that failed.
  const url = logosOf(team, SCOREBOARD_IMAGE_URL).find(candidate => !failed.includes(candidate))
  return (
    <View style={styles.logoCell}>
      {url === undefined ? (
        <BrandText style={styles.initials}>{team.abbreviation}</BrandText>
      ) : (
        <Image
          key={url}
          source={{ uri: url }}
          resizeMode="contain"
          fadeDuration={0}
          accessible={false}
          importantForAccessibility="no"
          style={styles.logo}
          onError={() => setFailed(known => [...known, url])}
        />
      )}
    </View>
  )
}

/**
 * Text in the bar takes its colours from the theme's palette, as the bar is painted in the theme's
 * surface. What lies on the teams' colours, the initials and the live badge, uses fixed colours
 * instead.
 */
const useStyles = themedStyles(palette =>
  StyleSheet.create({
    card: {
      width: u(WIDTH),
      height: u(HEIGHT),
      marginRight: u(32),
      borderRadius: u(14),
      borderWidth: u(4),
      borderColor: 'transparent',
    },
    picture: { flex: 1, borderRadius: u(10), overflow: 'hidden' },
    texture: { position: 'absolute', left: 0, top: 0, width: '100%', height: `${(BAND / HEIGHT) * 100}%` },
    logos: { height: `${(BAND / HEIGHT) * 100}%`, flexDirection: 'row' },
    logoCell: { flex: 1, alignItems: 'center', justifyContent: 'center' },
    logo: { width: u(100), height: u(100) },
    initials: {
      color: color.ivory,
      fontFamily: font.bold,
      fontSize: u(40),
      letterSpacing: u(2),
      // Some teams play in white.
      textShadowColor: color.carbon,
      textShadowRadius: u(10),
    },
    live: {
      position: 'absolute',
      left: u(12),
      top: u(12),
      paddingHorizontal: u(10),
      paddingVertical: u(4),
      borderRadius: u(6),
      backgroundColor: color.shade,
    },
    liveText: { color: color.ivory, fontFamily: font.semi, fontSize: u(16) },
    bar: { flex: 1, flexDirection: 'row', alignItems: 'center', paddingHorizontal: u(18), gap: u(10) },
    side: { flexDirection: 'row', alignItems: 'baseline', gap: u(10) },
    homeSide: { justifyContent: 'flex-end' },
    team: { color: palette.text, fontFamily: font.semi, fontSize: u(18) },
    score: { color: palette.ivory, fontFamily: font.bold, fontSize: u(30), fontVariant: ['tabular-nums'] },
    middle: { flex: 1, alignItems: 'center' },
    status: { color: palette.ivory, fontFamily: font.medium, fontSize: u(19) },
    networks: { color: palette.muted, fontFamily: font.body, fontSize: u(17) },
  }),
)
