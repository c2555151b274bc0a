/*
 * Offers a single pressable card where shelves would be, and takes care of the focus when that
 * card goes. The card is registered with the focus model under its full key, while focusItem gets
 * the same key without "item:". A press only calls onPress; what follows is up to the parent. On
 * unmounting, focus that still belongs to the card is sent to the destination's rail entry.
 */
import { useEffect } from 'react'
import { StyleSheet } from 'react-native'
import { GlassPressable } from '../../ui/glass/GlassPressable'
import { BrandText } from '../../ui/theme/BrandText'
import { font } from '../../ui/theme/fonts'
import { u } from '../../ui/theme/layout'
import { themedStyles } from '../../ui/theme/themedStyles'
import { useBrowseFocus, useRegistered } from '../focus/context'
import { contentKey, type LibraryTab, railKey } from '../keys'

/** What an empty library offers instead. */
export function AddMediaServerCard({ destination, onPress }: { destination: LibraryTab; onPress(): void }) {
  const styles = useStyles()
  const { focusItem, model, mirror } = useBrowseFocus()
  // Has no row number, so shelfPlaceOf gives null for it and the card is not taken for a poster.
  const key = `${destination}-add-media-server`
  // It goes once a server is added, while that still covers the screen and the focus is to come back here.
  useEffect(
    () => () => {
      // The mirror holds keys with "item:", hence contentKey. Focus that is elsewhere by now stays
      // untouched.
      if (mirror.get() !== contentKey(key)) return
      mirror.set(railKey(destination))
      model.arm(railKey(destination))
    },
    [model, mirror, key, destination],
  )
  const title = 'Add your Plex, Jellyfin or Emby'
  return (
    <GlassPressable
      pane
      ref={useRegistered(contentKey(key))}
      accessibilityLabel={title}
      style={styles.card}
      onFocus={() => focusItem(key)}
      onPress={onPress}
    >
      <BrandText style={styles.title}>{title}</BrandText>
      <BrandText style={styles.hint}>Your own movies and shows, here beside your channels.</BrandText>
    </GlassPressable>
  )
}

const useStyles = themedStyles(palette =>
  StyleSheet.create({
    card: {
      width: u(720),
      marginTop: u(48),
      alignSelf: 'flex-start',
      padding: u(36),
      gap: u(10),
      borderRadius: u(26),
      borderWidth: u(3),
      borderColor: 'transparent',
    },
    title: { color: palette.ivory, fontFamily: font.semi, fontSize: u(32), lineHeight: u(40) },
    hint: { color: palette.text, fontFamily: font.body, fontSize: u(24), lineHeight: u(32) },
  }),
)
