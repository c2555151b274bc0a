/*
 * Confirms that the server is connected. Its one button calls session.close directly instead of
 * sending an event, and holds the landing ref, as there is no other control to focus.
 */
import { StyleSheet, View } from 'react-native'
import { TextButton } from '../../ui/glass/TextButton'
import { BrandText } from '../../ui/theme/BrandText'
import { font } from '../../ui/theme/fonts'
import { u } from '../../ui/theme/layout'
import { themedStyles } from '../../ui/theme/themedStyles'
import type { StepProps } from './step'

/**
 * The title is held to one line, so a long server name is cut short and doesn't push the button
 * down.
 */
export function ConnectedStep({ session, step, landing }: StepProps<'connected'>) {
  const styles = useStyles()
  return (
    <View style={styles.centre}>
      <View style={styles.circle}>
        <BrandText style={styles.tick}>✓</BrandText>
      </View>
      <BrandText numberOfLines={1} style={styles.title}>{`${step.server.name} is connected.`}</BrandText>
      <BrandText style={styles.lede}>The libraries you picked are in Movies and Series.</BrandText>
      <TextButton ref={landing} primary label="Done" style={styles.done} onPress={session.close} />
    </View>
  )
}

/**
 * Unlike the steps built from Block or Columns, this one fills the whole screen and centres itself
 * in it. The circle's radius of 60 is half its sides of 120, so they have to change together.
 */
const useStyles = themedStyles(color =>
  StyleSheet.create({
    centre: { ...StyleSheet.absoluteFill, alignItems: 'center', justifyContent: 'center', paddingHorizontal: u(120) },
    circle: {
      width: u(120),
      height: u(120),
      alignItems: 'center',
      justifyContent: 'center',
      borderRadius: u(60),
      borderWidth: u(3),
      borderColor: color.outline,
    },
    tick: { color: color.ivory, fontFamily: font.semi, fontSize: u(56), lineHeight: u(72) },
    title: { marginTop: u(32), color: color.ivory, fontFamily: font.display, fontSize: u(84), lineHeight: u(100) },
    lede: { marginTop: u(8), color: color.text, fontFamily: font.body, fontSize: u(30), lineHeight: u(42) },
    done: { marginTop: u(44) },
  }),
)
