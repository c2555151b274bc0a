/*
 * Asks what to do with a picked channel that would go over the connection limit of its source. It
 * changes nothing itself: each button calls one callback, and MultiviewScreen closes the sheet and
 * changes the tiles.
 */
import { StyleSheet, View } from 'react-native'
import { TextButton } from '../../ui/glass/TextButton'
import { BrandText } from '../../ui/theme/BrandText'
import { font } from '../../ui/theme/fonts'
import { u } from '../../ui/theme/layout'
import { color } from '../../ui/theme/palette'
import { useFirstFocus } from '../../ui/useFirstFocus'
import { connectionLimitWords } from './connectionLimitWords'
import type { MultiviewChannel } from './model'
import { Sheet } from './Sheet'

type Props = {
  /**
   * Picked but not opened yet. Here it only lends its name to the text.
   */
  channel: MultiviewChannel
  /** How many streams of the source are open, without one that would make room. */
  used: number
  limit: number
  onSwapActive(): void
  /**
   * Opens the channel in spite of the limit: with 2 used of 2, an added one makes 3.
   */
  onTryAnyway(): void
  onCancel(): void
}

/** The provider may refuse one more stream, or cut another one for it. */
export function ConnectionLimitModal({ channel, used, limit, onSwapActive, onTryAnyway, onCancel }: Props) {
  // The ref sits on the swap button, which makes that one, not the riskier choice beside it, the
  // place for the first focus.
  const { first, onFocus } = useFirstFocus()
  return (
    <Sheet title="Connection limit reached" width={u(660)} onFocus={onFocus}>
      <BrandText style={styles.body}>{connectionLimitWords(channel.name, used, limit)}</BrandText>
      <View style={styles.buttons}>
        <TextButton ref={first} small primary style={styles.button} label="Swap active screen" onPress={onSwapActive} />
        <TextButton small style={styles.button} label="Try anyway" onPress={onTryAnyway} />
        <TextButton small style={styles.button} label="Cancel" onPress={onCancel} />
      </View>
    </Sheet>
  )
}

const styles = StyleSheet.create({
  body: { marginTop: u(16), color: color.text, fontFamily: font.body, fontSize: u(24), lineHeight: u(34) },
  buttons: { flexDirection: 'row', gap: u(12), marginTop: u(32) },
  button: { paddingHorizontal: u(20) },
})
