/*
 * Draws one source as a wide button, with a separate Remove button beside it when there is an id
 * to remove. The row holds no state and reports presses through `onOpen` and `onRemove`, which
 * take the source or the id as an argument. One pair of functions can thus serve all rows, and
 * `memo` can skip a row whose props are the same. That works only while the caller passes the same
 * functions on each render.
 */
import { memo, type Ref } from 'react'
import { StyleSheet, View } from 'react-native'
import type { Source } from '../../live/records'
import { GlassPressable } from '../../ui/glass/GlassPressable'
import { TextButton } from '../../ui/glass/TextButton'
import { Chip } from '../../ui/rows/ActionRow'
import { Monogram } from '../../ui/rows/Monogram'
import { BrandText } from '../../ui/theme/BrandText'
import { font } from '../../ui/theme/fonts'
import { u } from '../../ui/theme/layout'
import { themedStyles } from '../../ui/theme/themedStyles'
import { kindLabel, type SourceRowState } from './sources'

/**
 * `key` is left out because React keeps it for itself and doesn't pass it on to the component.
 */
type Props = Omit<SourceRowState, 'key'> & {
  rowRef?: Ref<View>
  onOpen(source: Source): void
  onRemove(id: string): void
}

/** A source to switch to, and the button that takes one of the household's own away. */
export const SourceRow = memo(function SourceRow(props: Props) {
  // `rowRef` goes to the button and not to the outer view, so that a focus request lands on
  // something that can be pressed. A watched source shows its state all the time, while another
  // says "Switch to" only when focused.
  const { rowRef, source, title, tag, watched, removeId, onOpen, onRemove } = props
  const styles = useStyles()
  return (
    <View style={styles.line}>
      <GlassPressable
        ref={rowRef}
        tone="wash"
        accessibilityLabel={title}
        style={styles.row}
        onPress={() => onOpen(source)}
      >
        {({ focused }) => (
          <>
            <Monogram name={title} />
            <View style={styles.words}>
              <BrandText numberOfLines={1} style={styles.title}>
                {title}
              </BrandText>
              <BrandText numberOfLines={1} style={styles.kind}>
                {kindLabel(source)}
              </BrandText>
            </View>
            {(watched || focused) && (
              <BrandText style={styles.state}>{watched ? '✓  Watching now' : 'Switch to'}</BrandText>
            )}
            <Chip label={tag} />
          </>
        )}
      </GlassPressable>
      {removeId !== undefined && (
        <TextButton
          label={`Remove ${title}`}
          small
          text="Remove"
          style={styles.remove}
          onPress={() => onRemove(removeId)}
        />
      )}
    </View>
  )
})

/**
 * `row` takes the width that the Remove button leaves, or all of it when there is none. Inside it
 * `words` does the same, which pushes the state and the chip to the far end.
 */
const useStyles = themedStyles(color =>
  StyleSheet.create({
    line: { flexDirection: 'row', alignItems: 'center' },
    row: {
      flex: 1,
      minHeight: u(124),
      paddingHorizontal: u(28),
      paddingVertical: u(18),
      flexDirection: 'row',
      alignItems: 'center',
      gap: u(28),
      borderRadius: u(18),
    },
    words: { flex: 1, gap: u(2) },
    title: { color: color.ivory, fontFamily: font.semi, fontSize: u(28), lineHeight: u(36) },
    kind: { color: color.text, fontFamily: font.body, fontSize: u(21), lineHeight: u(29) },
    state: { color: color.ivory, fontFamily: font.medium, fontSize: u(22) },
    remove: { marginHorizontal: u(20) },
  }),
)
