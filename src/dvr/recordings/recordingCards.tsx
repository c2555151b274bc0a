// What is being recorded, and what there is to watch.

import { memo } from 'react'
import { StyleSheet, View } from 'react-native'
import { GlassPressable } from '../../ui/glass/GlassPressable'
import { u } from '../../ui/theme/layout'
import { themedStyles } from '../../ui/theme/themedStyles'
import { formatDayTime } from '../controls/choices'
import type { DvrRecording } from '../records'
import { formatBytes, formatDurationMs } from '../words'
import type { RecordingActions } from './actions'
import { Card, CardWords, ItemButton, useItem } from './cards'

/**
 * Takes all the actions, so the parent can hand every card the same set, and each card picks what
 * it needs.
 */
type RecordingProps = RecordingActions & { recording: DvrRecording }

/**
 * The prefix of the Watch key matters to the held focus: when the recording ends, `rec-watch:`
 * leads to the first control of the same row, which is playing it, while other keys skip
 * `rec-play:`. Both cards therefore have to build their keys from the same recording id.
 */
export function RunningCard({ recording, onPlayRecording, onStopRecording }: RecordingProps) {
  const { id, title, channelName, durationMs, bytes } = recording
  // When there is no size to show yet, the line says that the recording is starting.
  const facts = [channelName, formatDurationMs(durationMs), formatBytes(bytes) || 'Starting…']
  return (
    <Card channel={recording} title={title} lines={[facts.join('  ·  ')]}>
      <ItemButton item={`rec-watch:${id}`} primary label="Watch" onPress={() => onPlayRecording(recording)} />
      <ItemButton item={`rec-stop:${id}`} label="Stop" onPress={() => onStopRecording(id)} />
    </Card>
  )
}

type RecordedProps = {
  recording: DvrRecording
  /**
   * While this is true, Keep and Confirm delete stand in place of Delete. Keep is drawn first and
   * so registers first, which makes it the one that the focus moves to once the pressed Delete
   * button is gone. A second press by mistake then keeps the recording.
   */
  isConfirming: boolean
  /** null keeps the recording. */
  onConfirm(recordingId: string | null): void
  /**
   * Gets the recording as an argument, as onDelete does, so one function can serve all rows. The
   * memo skips a row only while its callbacks and its recording stay the same objects.
   */
  onPlay(recording: DvrRecording): void
  onDelete(recording: DvrRecording): void
}

/** One is played by its row. Deleting takes two presses. */
export const RecordedCard = memo(function RecordedCard({
  recording,
  isConfirming,
  onConfirm,
  onPlay,
  onDelete,
}: RecordedProps) {
  const styles = useStyles()
  const { id, title, channelName, startedAtMs, durationMs, bytes, status, error } = recording
  const facts = [channelName, formatDayTime(startedAtMs), formatDurationMs(durationMs), formatBytes(bytes) || '0 MB']
  if (status === 'partial') facts.push('Partial')
  // The error is added in brackets when there is one; without it the line just says "Failed".
  if (status === 'failed') facts.push(`Failed${error ? ` (${error})` : ''}`)
  return (
    <View style={styles.recorded}>
      <GlassPressable
        {...useItem(`rec-play:${id}`)}
        tone="wash"
        accessibilityLabel={`Play ${title}`}
        style={styles.play}
        onPress={() => onPlay(recording)}
      >
        <CardWords
          channel={recording}
          title={title}
          {...((status === 'partial' || status === 'failed') && { pill: status.toUpperCase() })}
          lines={[facts.join('  ·  ')]}
        />
      </GlassPressable>
      {isConfirming ? (
        <>
          <ItemButton item={`rec-keep:${id}`} label="Keep" onPress={() => onConfirm(null)} />
          <ItemButton
            item={`rec-del-confirm:${id}`}
            primary
            label="Confirm delete"
            onPress={() => {
              // Ends the question before the deletion is asked for, so the row is back to its
              // Delete button if the recording stays listed.
              onConfirm(null)
              onDelete(recording)
            }}
          />
        </>
      ) : (
        <ItemButton item={`rec-del:${id}`} label="Delete" onPress={() => onConfirm(id)} />
      )}
    </View>
  )
})

/**
 * The frame has the same padding, corners and colours as `card` in the shared pieces, so the two
 * have to change together to keep looking alike.
 */
const useStyles = themedStyles(color =>
  StyleSheet.create({
    recorded: {
      flexDirection: 'row',
      alignItems: 'center',
      gap: u(12),
      paddingHorizontal: u(20),
      paddingVertical: u(16),
      borderRadius: u(16),
      borderWidth: 1,
      borderColor: color.hairline,
      backgroundColor: color.surface,
    },
    play: {
      flex: 1,
      flexDirection: 'row',
      alignItems: 'center',
      gap: u(18),
      paddingHorizontal: u(10),
      paddingVertical: u(8),
      borderRadius: u(14),
    },
  }),
)
