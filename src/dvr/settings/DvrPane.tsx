// Recording in the settings: on or off, where to, how much of it to keep, and what is set.

import { type ReactNode, type RefObject, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { BrandText } from '../../ui/theme/BrandText'
import { font } from '../../ui/theme/fonts'
import { u } from '../../ui/theme/layout'
import { themedStyles } from '../../ui/theme/themedStyles'
import { useStableCallbacks } from '../../ui/useStableCallbacks'
import { nextIn } from '../controls/choices'
import { ItemsProvider, useItem } from '../recordings/cards'
import { useItems } from '../recordings/items'
import { failedSchedules } from '../recordings/lists'
import {
  type DvrSettings,
  KEEP_DAYS_OPTIONS,
  MAX_STORAGE_GB_OPTIONS,
  PAD_END_OPTIONS,
  PAD_START_OPTIONS,
} from '../records'
import { NOT_SAVED } from '../setup/target'
import { FailedLine, PendingLine } from './lines'
import { SettingLine, type SettingLineProps } from './SettingLine'
import { StorageFields } from './StorageFields'
import { type DvrSection, pendingSchedules, storageLine } from './section'

type Props = DvrSection & { firstRef: RefObject<View | null> }

export function DvrPane(props: Props) {
  const { settings, schedules, storageCheck, testingStorage, platformNote, firstRef } = props
  const styles = useStyles()
  const [isFormShown, setFormShown] = useState(false)
  const [message, setMessage] = useState<string | null>(null)
  const failed = failedSchedules(schedules)
  const pending = pendingSchedules(schedules)
  const items = useItems([ABOVE_TIMERS, ...[...failed, ...pending].map(({ id }) => id)], NO_SCREEN)
  const pendingCalls = useStableCallbacks({
    onEditSchedule: props.onEditSchedule,
    onCancelSchedule: props.onCancelSchedule,
  })
  const save = (changes: Partial<DvrSettings>) => {
    props.onSaveSettings({ ...settings, ...changes }).catch(() => setMessage(NOT_SAVED))
  }
  const { enabled, storage, padStartMin, padEndMin, keepDays, maxStorageGb, autoResume } = settings
  return (
    <ItemsProvider value={items}>
      <View style={styles.pane}>
        <BrandText style={styles.intro}>
          Schedule Live TV shows from the guide and save recordings to a local drive or network share.
        </BrandText>
        {platformNote ? <BrandText style={[styles.intro, styles.notice]}>{platformNote}</BrandText> : null}
        <Group>
          <SettingLine
            ref={firstRef as RefObject<View>}
            title="DVR recording"
            meta="Enable scheduled and instant Live TV recordings"
            value={enabled ? 'On' : 'Off'}
            accentValue={enabled}
            onPress={() => save({ enabled: !enabled })}
          />
          <SettingLine
            title="Set up new recording"
            meta="Search shows & channels or browse the 7-day guide"
            chevron
            onPress={props.onAddManualTimer}
          />
        </Group>
        <Group label="Storage">
          <SettingLine
            title={storage ? 'Change storage location' : 'Set up storage location'}
            meta={message ?? storageLine(props)}
            metaNotice={storageCheck?.ok === false}
            value={storage ? 'Change' : 'Set up'}
            chevron
            onPress={props.onOpenStorageWizard}
          />
          {storage && (
            <SettingLine
              title="Test storage connection"
              meta="Verify write access and available disk space"
              value={testingStorage ? 'Testing…' : 'Check'}
              onPress={() => void props.onTestStorage(storage)}
            />
          )}
          <SettingLine
            title="Manual storage address"
            meta="Enter an SMB IP, WebDAV URL, or folder path directly"
            value={isFormShown ? 'Hide' : 'Show'}
            onPress={() => setFormShown(!isFormShown)}
          />
          {/* It keeps what was typed while it is hidden. */}
          <View style={!isFormShown && styles.hidden}>
            <StorageFields {...props} message={message} onMessage={setMessage} />
          </View>
        </Group>
        <Group label="Defaults & retention">
          <SettingLine
            title="Start early"
            meta="Start recording ahead of the scheduled airtime"
            value={padStartMin === 0 ? 'On time' : `${padStartMin} min`}
            onPress={() => save({ padStartMin: nextIn(PAD_START_OPTIONS, padStartMin) })}
          />
          <SettingLine
            title="End late"
            meta="Keep recording past the scheduled end time"
            value={padEndMin === 0 ? 'On time' : `${padEndMin} min`}
            onPress={() => save({ padEndMin: nextIn(PAD_END_OPTIONS, padEndMin) })}
          />
          <SettingLine
            title="Keep recordings"
            meta="Automatically prune finished recordings older than this"
            value={keepDays === null ? 'Forever' : `${keepDays} days`}
            onPress={() => save({ keepDays: nextIn(KEEP_DAYS_OPTIONS, keepDays) })}
          />
          <SettingLine
            title="Storage limit"
            meta="Prune oldest recordings when total size exceeds cap"
            value={maxStorageGb === null ? 'Unlimited' : `${maxStorageGb} GB`}
            onPress={() => save({ maxStorageGb: nextIn(MAX_STORAGE_GB_OPTIONS, maxStorageGb) })}
          />
          <LineAboveTimers
            title="Auto-resume interrupted"
            meta="Automatically reconnect if a stream drops or the device wakes mid-show"
            value={autoResume ? 'On' : 'Off'}
            accentValue={autoResume}
            onPress={() => save({ autoResume: !autoResume })}
          />
        </Group>
        {failed.length > 0 && (
          <Group label={`Needs attention (${failed.length})`}>
            {failed.map(schedule => (
              <FailedLine key={schedule.id} schedule={schedule} {...props} />
            ))}
          </Group>
        )}
        <Group label={`Scheduled timers (${pending.length})`}>
          {pending.map(schedule => (
            <PendingLine key={schedule.id} schedule={schedule} {...pendingCalls} />
          ))}
          {pending.length === 0 && (
            <BrandText style={styles.none}>
              No timers scheduled. Scrub right in the Live TV guide or choose Set up new recording above.
            </BrandText>
          )}
        </Group>
      </View>
    </ItemsProvider>
  )
}

/** The settings need no keys: they only keep the focus among the timers. */
const NO_SCREEN = { registerItem() {}, onFocusItem() {}, onReplaced() {} }

/** Where the focus stays when the last timer has gone. */
const ABOVE_TIMERS = 'auto-resume'

function LineAboveTimers(line: SettingLineProps) {
  return <SettingLine {...line} {...useItem(`setting:${ABOVE_TIMERS}`)} />
}

function Group({ label, children }: { label?: string; children: ReactNode }) {
  const styles = useStyles()
  return (
    <>
      {label !== undefined && <BrandText style={styles.label}>{label}</BrandText>}
      <View style={styles.group}>{children}</View>
    </>
  )
}

const useStyles = themedStyles(color =>
  StyleSheet.create({
    pane: { gap: u(10), paddingBottom: u(48) },
    intro: { color: color.muted, fontFamily: font.body, fontSize: u(22), lineHeight: u(30) },
    notice: { color: color.notice },
    label: {
      marginTop: u(20),
      marginBottom: -u(2),
      color: color.muted,
      fontFamily: font.semi,
      fontSize: u(20),
      lineHeight: u(27),
    },
    group: { gap: u(8), padding: u(14), borderRadius: u(26), backgroundColor: color.surface },
    hidden: { display: 'none' },
    none: {
      paddingHorizontal: u(12),
      paddingVertical: u(10),
      color: color.muted,
      fontFamily: font.body,
      fontSize: u(20),
      lineHeight: u(28),
    },
  }),
)
