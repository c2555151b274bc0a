/*
 * Draws the heart that marks a title as a favorite, either as a round button or, when labelled, as
 * one with words beside it. It holds no state: whether the heart is filled comes from the
 * favorites list passed in, and a press only hands the favorite to onToggle. Both shapes share one
 * set of props, so they behave alike.
 */
import { StyleSheet } from 'react-native'
import { type Favorite, favoriteSaved } from '../../household/favorites'
import { GlassButton } from '../../ui/glass/GlassButton'
import { GlassPressable } from '../../ui/glass/GlassPressable'
import { HeartMark } from '../../ui/HeartMark'
import { BrandText } from '../../ui/theme/BrandText'
import { u } from '../../ui/theme/layout'
import { useRegistered } from '../focus/context'
import { type ContentKey, contentKey } from '../keys'
import { useStyles } from './TitleButton'

type Props = {
  /** Absent beside Home's hero, whose Play button stands for both. */
  itemKey?: ContentKey
  favorite: Favorite
  favorites: readonly Favorite[]
  onToggle(favorite: Favorite): void
  /** With its words beside it; otherwise a round button. */
  labelled?: boolean
  onFocus?(): void
}

export function HeartButton({ itemKey, favorite, favorites, onToggle, labelled = false, onFocus }: Props) {
  const sheet = useStyles()
  const saved = favoriteSaved(favorites, favorite)
  const label = saved ? 'In Favorites' : 'Add to Favorites'
  // Hooks must run on every render, so this one is called even without an itemKey; the ref below
  // is then left undefined.
  const registered = useRegistered(contentKey(itemKey ?? ''))
  const button = {
    ref: itemKey === undefined ? undefined : registered,
    accessibilityLabel: label,
    accessibilityState: { selected: saved },
    ...(onFocus && { onFocus }),
    onPress: () => onToggle(favorite),
  }
  if (!labelled) {
    return (
      <GlassPressable pane tone="fill" style={styles.round} {...button}>
        <HeartMark filled={saved} />
      </GlassPressable>
    )
  }
  return (
    <GlassButton style={sheet.button} {...button}>
      <HeartMark filled={saved} />
      <BrandText style={sheet.label}>{label}</BrandText>
    </GlassButton>
  )
}

/**
 * Half of 72 is 36, which makes the square a full circle.
 */
const styles = StyleSheet.create({
  round: {
    width: u(72),
    height: u(72),
    borderRadius: u(36),
    borderWidth: u(3),
    borderColor: 'transparent',
    alignItems: 'center',
    justifyContent: 'center',
  },
})
