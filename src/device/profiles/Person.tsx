/*
 * Draws the round tiles for choosing who watches: one for a profile, and one that adds a profile.
 * Both share the same styles, so they line up in a row, and both hand their ref to the pressable
 * part, so that a caller can reach what takes the focus.
 */
import type { Ref } from 'react'
import { StyleSheet, View } from 'react-native'
import { GlassPressable } from '../../ui/glass/GlassPressable'
import { ProfileAvatar } from '../../ui/ProfileAvatar'
import { BrandText } from '../../ui/theme/BrandText'
import { font } from '../../ui/theme/fonts'
import { u } from '../../ui/theme/layout'
import { themedStyles } from '../../ui/theme/themedStyles'
import type { Profile } from '../client'

/**
 * The tile, the ring and the empty circle are all sized from this.
 */
export const AVATAR = u(220)

type PersonProps = { profile: Profile; current: boolean; tileRef?: Ref<View>; onChoose(profile: Profile): void }

/**
 * The name is spoken as the button's label, while the facts below stand outside the button.
 * Several can show at once: a current kids profile with a PIN gets three lines.
 */
export function Person({ profile, current, tileRef, onChoose }: PersonProps) {
  const styles = useStyles()
  const { name, colour, kids, pinSet } = profile
  return (
    <View style={styles.tile}>
      <GlassPressable
        ref={tileRef}
        accessibilityLabel={name}
        accessibilityRole="button"
        style={styles.ring}
        onPress={() => onChoose(profile)}
      >
        <ProfileAvatar name={name} colour={colour} size={AVATAR} />
      </GlassPressable>
      <BrandText numberOfLines={1} style={current ? styles.currentName : styles.name}>
        {name}
      </BrandText>
      {current && <BrandText style={styles.fact}>Watching now</BrandText>}
      {kids && <BrandText style={styles.fact}>Kids profile</BrandText>}
      {pinSet && <BrandText style={styles.fact}>PIN protected</BrandText>}
    </View>
  )
}

/**
 * Has the shape of a person's tile, with a dashed circle of the avatar's size in its place.
 */
export function AddPerson({ tileRef, onPress }: { tileRef?: Ref<View>; onPress(): void }) {
  const styles = useStyles()
  return (
    <View style={styles.tile}>
      <GlassPressable
        ref={tileRef}
        accessibilityLabel="Add profile"
        accessibilityRole="button"
        style={styles.ring}
        onPress={onPress}
      >
        <View style={styles.empty}>
          <BrandText style={styles.plus}>+</BrandText>
        </View>
      </GlassPressable>
      <BrandText style={styles.name}>Add profile</BrandText>
    </View>
  )
}

const useStyles = themedStyles(color => {
  // Without `as const`, '100%' would widen to a plain string, which is no valid maxWidth. Together
  // with the single line, it cuts a long name at the tile's width.
  const name = {
    maxWidth: '100%',
    marginTop: u(10),
    color: color.text,
    fontFamily: font.medium,
    fontSize: u(30),
    lineHeight: u(40),
  } as const
  // The ring adds 6 of padding and 4 of border on both sides: 220 + 20 = 240, inside a tile of
  // 260. Its border is transparent but still takes up room.
  return StyleSheet.create({
    tile: { width: AVATAR + u(40), alignItems: 'center' },
    ring: { padding: u(6), borderRadius: AVATAR, borderWidth: u(4), borderColor: 'transparent' },
    name,
    currentName: { ...name, color: color.ivory, fontFamily: font.semi },
    fact: { color: color.muted, fontFamily: font.body, fontSize: u(22), lineHeight: u(30) },
    empty: {
      width: AVATAR,
      height: AVATAR,
      alignItems: 'center',
      justifyContent: 'center',
      borderRadius: AVATAR / 2,
      borderWidth: u(3),
      borderStyle: 'dashed',
      borderColor: color.outline,
    },
    plus: { color: color.text, fontFamily: font.body, fontSize: u(88), lineHeight: u(100) },
  })
})
