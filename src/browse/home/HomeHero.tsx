/*
 * Draws the large title at the top of Home with its kicker, a line about it, a play button and,
 * where it applies, a heart. The kind of the item and whether it is previewing choose the words,
 * while its address decides whether it can be a favorite. The play button registers under the
 * hero's key and reports its focus with that same key, so the caller can send the focus there and
 * follow it.
 */
import { memo, useMemo } from 'react'
import { StyleSheet, View } from 'react-native'
import { channelIdOf } from '../../channels/address'
import type { Favorite } from '../../household/favorites'
import type { Source } from '../../live/records'
import type { PlayItem } from '../../playback/playItem'
import { GlassPressable } from '../../ui/glass/GlassPressable'
import { Icon } from '../../ui/Icon'
import { useTheme } from '../../ui/theme/BrandContext'
import { BrandText } from '../../ui/theme/BrandText'
import { font } from '../../ui/theme/fonts'
import { u } from '../../ui/theme/layout'
import { themedStyles } from '../../ui/theme/themedStyles'
import { useRegistered } from '../focus/context'
import { contentKey } from '../keys'
import { heroTitleSize } from '../titles/facts'
import { HeartButton } from '../titles/HeartButton'
import { HOME_HERO_KEY, heroFavorite } from './homeRows'

/**
 * The parent chooses the hero and looks up what is on; this component just words and draws them.
 */
type Props = {
  hero: PlayItem
  source: Source
  /** What is on, where it is a channel. */
  now: string | null
  /** It plays in the small picture beside these words. */
  previewing: boolean
  favorites: readonly Favorite[]
  onFocusItem(key: string): void
  onPlay(item: PlayItem): void
  onToggleFavorite(favorite: Favorite): void
}

/**
 * Has an entry for each kind of PlayItem, since the kicker looks the word up without a fallback. A
 * film in the preview reads "NOW PLAYING  ·  FILM".
 */
const SORTS = { live: 'LIVE CHANNEL', series: 'SERIES', vod: 'FILM' }

/**
 * memo pays off only while the handlers keep their identity, which HomeView sees to with its
 * stable callbacks.
 */
export const HomeHero = memo(function HomeHero(props: Props) {
  const { hero, source, now, previewing, favorites, onFocusItem, onPlay, onToggleFavorite } = props
  const styles = useStyles()
  const { ink } = useTheme()
  // An address that yields a channel id marks one of the household's own channels. Those get no
  // favorite, and so no heart.
  const isOwnChannel = channelIdOf(hero.descriptor.url) !== null
  // The memo gives HeartButton the same favorite object until the source or the hero changes.
  const favorite = useMemo(() => (isOwnChannel ? null : heroFavorite(source, hero)), [isOwnChannel, source, hero])
  // The size depends on the name, and line height and bottom padding scale with it: a size of 100
  // gives a line height of 104 and a padding of 9.
  const size = heroTitleSize(hero.name)
  return (
    <View style={[styles.hero, previewing && styles.beside]}>
      <BrandText style={styles.kicker}>
        {`${previewing ? 'NOW PLAYING' : 'LAST WATCHED'}  ·  ${SORTS[hero.kind]}`}
      </BrandText>
      <BrandText
        numberOfLines={2}
        style={[styles.name, { fontSize: size, lineHeight: size * 1.04, paddingBottom: size * 0.09 }]}
      >
        {hero.name}
      </BrandText>
      <BrandText numberOfLines={1} style={styles.line}>
        {lineOf(hero, now, previewing)}
      </BrandText>
      <View style={styles.actions}>
        <GlassPressable
          ref={useRegistered(contentKey(HOME_HERO_KEY))}
          accessibilityLabel="Play"
          style={styles.play}
          onFocus={() => onFocusItem(HOME_HERO_KEY)}
          onPress={() => onPlay(hero)}
        >
          <Icon name="play" size={u(30)} color={ink} filled />
        </GlassPressable>
        {favorite && <HeartButton favorite={favorite} favorites={favorites} onToggle={onToggleFavorite} />}
      </View>
    </View>
  )
})

/**
 * The preview flag affects films and series alone; a live channel reads the same with or without
 * it.
 */
function lineOf({ kind }: PlayItem, now: string | null, previewing: boolean): string {
  // A programme called News gives "On now  ·  News", and null gives "Live now".
  if (kind === 'live') return now === null ? 'Live now' : `On now  ·  ${now}`
  return previewing ? 'Press play for full screen' : 'Pick up where you left off'
}

/**
 * The beside style comes after hero in the list, so its width of 1020 replaces 1100 while the
 * preview shows. The play button is a circle: 72 wide with a radius of 36.
 */
const useStyles = themedStyles(palette =>
  StyleSheet.create({
    hero: { width: u(1100), paddingTop: u(80), paddingBottom: u(40) },
    beside: { width: u(1020) },
    kicker: { color: palette.text, fontFamily: font.semi, fontSize: u(20), lineHeight: u(28), letterSpacing: u(4.8) },
    name: { color: palette.ivory, fontFamily: font.display, marginTop: u(14) },
    line: { color: palette.text, fontFamily: font.medium, fontSize: u(25), lineHeight: u(36), marginTop: u(6) },
    actions: { flexDirection: 'row', gap: u(32), marginTop: u(34) },
    play: {
      width: u(72),
      height: u(72),
      borderRadius: u(36),
      borderWidth: u(3),
      borderColor: 'transparent',
      alignItems: 'center',
      justifyContent: 'center',
      backgroundColor: palette.ivory,
    },
  }),
)
