// One line for each timer: OK does what helps most, and a button beside it the other thing.

import { memo } from 'react'
import { StyleSheet, View } from 'react-native'
import { clockTime } from '../../ui/clock'
import { GlassButton } from '../../ui/glass/GlassButton'
import { BrandText } from '../../ui/theme/BrandText'
import { font } from '../../ui/theme/fonts'
import { u } from '../../ui/theme/layout'
import { themedStyles } from '../../ui/theme/themedStyles'
import { useItem } from '../recordings/cards'
import { failureReason } from '../recordings/lists'
import type { DvrSchedule } from '../records'
import { isScheduleStillAiring } from '../rules'
import { SettingLine } from './SettingLine'
import type { DvrSection } from './section'

type Props = Pick<DvrSection, 'onRetrySchedule' | 'onDismissFailedSchedule' | 'onEditSchedule' | 'onCancelSchedule'> & {
  schedule: DvrSchedule
}

export function FailedLine({ schedule, onRetrySchedule, onDismissFailedSchedule }: Props) {
  const { id, title, channelName } = schedule
  const isAiring = isScheduleStillAiring(schedule, Date.now())
  const dismiss = () => onDismissFailedSchedule(id)
  return (
    <View style={styles.line}>
      <SettingLine
        {...useItem(`failed:${id}`)}
        title={title}
        meta={`${channelName} · ${failureReason(schedule)}`}
        metaNotice
        value={isAiring ? 'Resume' : 'Dismiss'}
        accessibilityLabel={`${isAiring ? 'Resume' : 'Dismiss'} ${title}`}
        onPress={isAiring ? () => onRetrySchedule(id) : dismiss}
      />
      {isAiring && <SideButton item={`dismiss:${id}`} label="Dismiss" title={title} onPress={dismiss} />}
    </View>
  )
}

export const PendingLine = memo(function PendingLine({
  schedule,
  onEditSchedule,
  onCancelSchedule,
}: Omit<Props, 'onRetrySchedule' | 'onDismissFailedSchedule'>) {
  const { id, title, channelName, startMs, endMs, repeat } = schedule
  const isRecording = schedule.status === 'recording'
  const rule = repeat === 'once' ? '' : ` · ${repeat}`
  const cancel = () => onCancelSchedule(id)
  return (
    <View style={styles.line}>
      <SettingLine
        {...useItem(`timer:${id}`)}
        title={isRecording ? `● REC · ${title}` : title}
        meta={`${channelName} · ${clockTime(startMs)} – ${clockTime(endMs)}${rule}`}
        accessibilityLabel={title}
        onPress={isRecording ? cancel : () => onEditSchedule(schedule)}
      />
      <SideButton item={`cancel:${id}`} label={isRecording ? 'Stop' : 'Delete'} title={title} onPress={cancel} />
    </View>
  )
})

function SideButton({ item, label, title, onPress }: { item: string; label: string; title: string; onPress(): void }) {
  const look = useStyles()
  return (
    <GlassButton {...useItem(item)} accessibilityLabel={`${label} ${title}`} style={styles.button} onPress={onPress}>
      <BrandText style={look.label}>{label}</BrandText>
    </GlassButton>
  )
}

const styles = StyleSheet.create({
  line: { flexDirection: 'row', alignItems: 'center', gap: u(14) },
  button: { minHeight: u(64), paddingHorizontal: u(24), borderRadius: u(16) },
})

const useStyles = themedStyles(color =>
  StyleSheet.create({ label: { color: color.ivory, fontFamily: font.semi, fontSize: u(21), lineHeight: u(28) } }),
)
