/*
 * Draws the header button for the current profile: an avatar when there is a name, a plain figure
 * when there is none.
 */
import { StyleSheet, View } from 'react-native'
import { ProfileAvatar } from '../../ui/ProfileAvatar'
import { useTheme } from '../../ui/theme/BrandContext'
import { u } from '../../ui/theme/layout'
import { HeaderButton } from './HeaderButton'

type ProfileButtonProps = { name: string | null; colour: string | null; onPress(): void }

/** Whose television this is, and the way to another viewer's. */
export function ProfileButton({ name, colour, onPress }: ProfileButtonProps) {
  // The name alone picks the label, the pane and the picture, so the three change together; colour
  // matters just for the avatar.
  return (
    <HeaderButton name="profile" label={name ? `Profile ${name}` : "Who's watching"} pane={!name} onPress={onPress}>
      {name ? <ProfileAvatar name={name} colour={colour} size={u(56)} letters={2} /> : <Somebody />}
    </HeaderButton>
  )
}

/**
 * A circle, 18 wide with a radius of 9, sits above shoulders rounded at the top, both in the
 * theme's ivory.
 */
function Somebody() {
  const fill = { backgroundColor: useTheme().ivory }
  return (
    <View style={styles.somebody}>
      <View style={[styles.head, fill]} />
      <View style={[styles.body, fill]} />
    </View>
  )
}

const styles = StyleSheet.create({
  somebody: { alignItems: 'center' },
  head: { width: u(18), height: u(18), borderRadius: u(9) },
  body: { width: u(32), height: u(14), marginTop: u(3), borderTopLeftRadius: u(14), borderTopRightRadius: u(14) },
})
