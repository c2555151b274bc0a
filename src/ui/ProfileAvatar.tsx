import { useId } from 'react'
import { StyleSheet, View } from 'react-native'
import { Circle, Defs, RadialGradient, Stop, Svg } from 'react-native-svg'
import { BrandText } from './theme/BrandText'
import { font } from './theme/fonts'
import { characters, initials } from './theme/initials'
import { avatarGradient, color as dark, profilePaint, tintFor } from './theme/palette'

export type ProfileAvatarProps = {
  name: string
  /** One of the profile colours; without it the name gives a colour. */
  colour?: string | null
  /** Side in layout units. */
  size: number
  letters?: number
}

/** A profile's disc, lit from the upper left. */
export function ProfileAvatar({ name, colour, size, letters = 1 }: ProfileAvatarProps) {
  // A gradient is found by its id over the whole screen: a shared one would paint every avatar alike.
  const light = useId()
  const [bright, base, deep] = avatarGradient(paintOf(colour) ?? tintFor(name))
  const fontSize = Math.round(size * (letters === 1 ? 0.44 : 0.4))
  return (
    <View style={[styles.avatar, { width: size, height: size }]}>
      <Svg width={size} height={size} viewBox="0 0 100 100" style={styles.disc}>
        <Defs>
          <RadialGradient id={light} gradientUnits="userSpaceOnUse" cx={32} cy={28} fx={32} fy={28} r={80}>
            <Stop offset={0} stopColor={bright} />
            <Stop offset={0.45} stopColor={base} />
            <Stop offset={1} stopColor={deep} />
          </RadialGradient>
        </Defs>
        <Circle cx={50} cy={50} r={50} fill={`url(#${light})`} />
      </Svg>
      <BrandText style={[styles.letters, { fontSize }]}>
        {characters(initials(name)).slice(0, letters).join('')}
      </BrandText>
    </View>
  )
}

function paintOf(colour: string | null | undefined) {
  return Object.entries(profilePaint).find(([name]) => name === colour)?.[1]
}

const styles = StyleSheet.create({
  avatar: { alignItems: 'center', justifyContent: 'center' },
  disc: { position: 'absolute', top: 0, left: 0 },
  letters: { color: dark.ivory, fontFamily: font.display },
})
