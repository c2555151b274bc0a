/*
 * Opens the recording screens one at a time over the gallery, fed with sample timers and
 * recordings. Each button sets `open`, the matching function in `sheets` builds that screen, and
 * `Cover` carries it through a portal to the page's root. Most callbacks do nothing, but deleting,
 * cancelling and dismissing change local state, so the lists respond. The manual timer sheets also
 * need the demo catalogue and guide, which `useDemo` loads after mount.
 */
import { type ReactNode, useEffect, useState } from 'react'
import { createPortal } from 'react-dom'
import { StyleSheet, TVFocusGuideView, View } from 'react-native'
import { memoryCatalogView } from '../../../../src/catalog/memoryView'
import type { CatalogView } from '../../../../src/catalog/view'
import { DvrButton } from '../../../../src/dvr/controls/DvrButton'
import { DvrToast } from '../../../../src/dvr/DvrToast'
import { ManualTimerSheet } from '../../../../src/dvr/manual/ManualTimerSheet'
import { RecordingsDestination } from '../../../../src/dvr/recordings/RecordingsDestination'
import { DEFAULT_DVR_SETTINGS, type DvrNotice, type DvrRecording, type DvrSchedule } from '../../../../src/dvr/records'
import { SetupWizard } from '../../../../src/dvr/setup/SetupWizard'
import { ProgrammeSheet } from '../../../../src/dvr/sheets/ProgrammeSheet'
import { programmeTarget } from '../../../../src/dvr/targets'
import { createDemoSourceLoader, DEMO_SOURCE } from '../../../../src/live/demo/source'
import type { Guide } from '../../../../src/live/records'
import { useTheme } from '../../../../src/ui/theme/BrandContext'
import { u } from '../../../../src/ui/theme/layout'
import { useBack } from '../useBack'

const MINUTE = 60_000
const HOUR = 60 * MINUTE
/**
 * The start of the current hour, counted from the epoch: a module loaded at 14:37 UTC gets 14:00.
 * The sample times are built on it, so a programme starting here is on air when the page loads.
 */
const start = Math.floor(Date.now() / HOUR) * HOUR

const CHANNEL = { sourceId: 'demo', channelId: '1', channelName: 'Harbour One HD', streamUrl: 'http://tv.example/1' }
const PADS = { defaultPadStartMin: 2, defaultPadEndMin: 5 }
const STORAGE = { kind: 'smb', host: 'nas.local', share: 'Media', label: 'Office NAS / Media / TV' } as const

/**
 * A complete scheduled timer for the current hour. `fields` is spread last, so each sample states
 * just what differs and may replace any default, including the channel.
 */
function timer(id: string, fields: Partial<DvrSchedule>): DvrSchedule {
  return {
    ...CHANNEL,
    id,
    title: 'Night Owls: Live from the Old Lighthouse',
    startMs: start,
    endMs: start + HOUR,
    padStartMin: 2,
    padEndMin: 5,
    repeat: 'once',
    keepCount: null,
    status: 'scheduled',
    createdAtMs: start,
    ...fields,
  }
}

/**
 * A finished recording from 26 hours before `start`. As with `timer`, the given fields override
 * the defaults; the id doubles as the playback address.
 */
function recording(id: string, fields: Partial<DvrRecording>): DvrRecording {
  return {
    id,
    scheduleId: '',
    title: 'Castle Keep',
    channelName: 'Harbour One HD',
    status: 'finished',
    startedAtMs: start - 26 * HOUR,
    durationMs: 64 * MINUTE,
    bytes: 3_400_000_000,
    playbackUrl: id,
    ...fields,
  }
}

/**
 * The order matters: the `editing` sheet takes index 4, which is `tomorrow`. Ids matter too, since
 * the recording `part` names the timer `cut` as its schedule.
 */
const TIMERS = [
  timer('retry', { title: 'The Long Way Round', retryCount: 2, nextRetryAtMs: Date.now() + 90_000 }),
  timer('cut', { status: 'failed', interruptedReason: 'Stream disconnected', padEndMin: 60 }),
  timer('missed', {
    title: 'Evening News',
    status: 'failed',
    startMs: start - 30 * HOUR,
    endMs: start - 29 * HOUR,
    interruptedReason: 'Missed — device was off or offline',
  }),
  timer('full', {
    title: 'Ocean Days',
    status: 'failed',
    startMs: start - 40 * HOUR,
    endMs: start - 39 * HOUR,
    interruptedReason: 'Storage full — free up space or raise your limit',
  }),
  timer('tomorrow', {
    title: 'Castle Keep',
    startMs: start + 24 * HOUR,
    endMs: start + 25 * HOUR,
    repeat: 'new_episodes',
  }),
  timer('weekly', { title: 'Sunday Match', startMs: start + 50 * HOUR, endMs: start + 52 * HOUR, repeat: 'weekly' }),
]

/**
 * Covers recording, partial, finished and failed. The `recording` sheet points to the id `now`,
 * and `bad` has no bytes or length, as when a recording fails before anything is kept.
 */
const RECORDINGS = [
  recording('now', {
    title: 'Harbour Lights',
    status: 'recording',
    startedAtMs: start,
    durationMs: 12 * MINUTE,
    bytes: 640_000_000,
  }),
  recording('part', { scheduleId: 'cut', title: 'Night Owls', status: 'partial', durationMs: 22 * MINUTE }),
  recording('whole', {}),
  recording('bad', {
    title: 'A film with a name that is far too long for one line of a list on a television of any size',
    status: 'failed',
    error: 'Stream disconnected',
    bytes: 0,
    durationMs: 0,
  }),
]

const nothing = () => {}
/**
 * Answers after 900 ms, which gives waiting states time to be seen. In a .tsx file the comma in
 * `<Value,>` keeps the type parameter from being read as a JSX tag.
 */
const later = <Value,>(value: Value) => new Promise<Value>(resolve => setTimeout(() => resolve(value), 900))

/** Every sheet of recording, over a recorder that is not there. */
export function Recording() {
  // `?open=wizard` opens that sheet at once. The address sets the initial state alone; after that
  // the buttons and `close` decide.
  const [open, setOpen] = useState<string | null>(location.search.match(/open=(\w+)/)?.[1] ?? null)
  const [notice, setNotice] = useState<DvrNotice | null>(null)
  // Recordings and timers are held here and not in the page that lists them, so a deleted entry
  // stays gone when that page is closed and reopened. A reload brings the samples back.
  const [recordings, setRecordings] = useState(RECORDINGS)
  const [timers, setTimers] = useState(TIMERS)
  const demo = useDemo()
  const close = () => setOpen(null)
  const registerBack = useBack()
  const common = { ...PADS, registerBack, maxConnections: 1, onClose: close }
  // With `fields` null the programme has no timer yet. Otherwise an `existing` timer is built from
  // them, which is how the same sheet is shown as scheduled or recording.
  const sheet = (fields: Partial<DvrSchedule> | null, startMs: number) => (
    <ProgrammeSheet
      {...common}
      schedules={timers}
      target={{
        ...programmeTarget(
          CHANNEL,
          {
            title: 'Night Owls: Live from the Old Lighthouse at the End of the World',
            description: 'Four friends keep a radio station alive through a winter of storms. '.repeat(6),
            startMs,
            endMs: startMs + 90 * MINUTE,
          },
          [],
          Date.now(),
        ),
        ...(fields && { existing: timer('existing', fields) }),
      }}
      onSchedule={nothing}
      onUpdateSchedule={nothing}
      onCancelSchedule={nothing}
      onStopRecording={nothing}
      onWatchRecording={nothing}
      onWatchLive={nothing}
    />
  )
  // Gives null until `useDemo` has loaded. If the sheet is opened before that, the cover is empty,
  // and the sheet appears by itself on the render that follows the load. Spreading `demo` passes
  // both `view` and `guide`.
  const manual = (editing: DvrSchedule | null) =>
    demo && (
      <ManualTimerSheet
        {...common}
        {...demo}
        schedules={timers}
        editing={editing}
        source={DEMO_SOURCE}
        adultUnlocked={false}
        loadChannelGuide={id => later(demo.guide.channels.get(id) ?? [])}
        onSave={nothing}
        onDelete={nothing}
      />
    )
  // The keys are at once the button labels and the words `?open=` accepts. The values are
  // functions, so just the open sheet is built.
  const sheets: Record<string, () => ReactNode> = {
    onNow: () => sheet(null, start),
    upcoming: () => sheet(null, start + 5 * HOUR),
    scheduled: () => sheet({ repeat: 'new_episodes', keepCount: 3 }, start + 5 * HOUR),
    recording: () => sheet({ status: 'recording', recordingId: 'now' }, start),
    manual: () => manual(null),
    editing: () => manual(TIMERS[4] ?? null),
    // The storage test always reports failure, so the wizard's error can be seen. Shares ask for a
    // sign-in until a username is given, then list Media and Photos. Folders go one level deep: TV
    // and Films at the top, and nothing inside either.
    wizard: () => (
      <SetupWizard
        settings={DEFAULT_DVR_SETTINGS}
        supportedStorageKinds={['smb', 'local', 'webdav']}
        registerBack={registerBack}
        saveSettings={() => later(undefined)}
        testStorage={() => later({ ok: false, freeBytes: null, totalBytes: null })}
        scanNetwork={() =>
          later([
            { kind: 'smb', name: 'Office NAS', host: '192.168.1.20' },
            { kind: 'webdav', name: 'Cloud box', host: 'box.local', port: 5005 },
            { kind: 'local', name: 'USB stick', host: '', path: '/media/stick' },
          ])
        }
        listShares={(_, username) =>
          later(username ? { ok: true, shares: ['Media', 'Photos'] } : { ok: false, shares: [], authRequired: true })
        }
        listFolders={(_, __, path) => later({ ok: true, folders: path === '' ? ['TV', 'Films'] : [] })}
        createFolder={() => later({ ok: true })}
        onComplete={close}
        onClose={close}
      />
    ),
    // Changes to the lists really take effect here. Clearing the failed timers, for one, drops
    // `cut`, `missed` and `full` and leaves `retry`, `tomorrow` and `weekly`. Free space is given
    // in bytes: 84 * 2 ** 30 is 84 GiB.
    recordings: () => (
      <RecordingsDestination
        recordings={recordings}
        schedules={timers}
        settings={{ ...DEFAULT_DVR_SETTINGS, storage: STORAGE }}
        storageCheck={{ ok: true, freeBytes: 84 * 2 ** 30, totalBytes: null }}
        registerItem={nothing}
        onFocusItem={nothing}
        onReplaced={nothing}
        onNewManual={close}
        onRefresh={nothing}
        onOpenDvrSettings={nothing}
        onPlayRecording={nothing}
        onStopRecording={nothing}
        onDeleteRecording={({ id }) => setRecordings(old => old.filter(each => each.id !== id))}
        onRetrySchedule={nothing}
        onCancelSchedule={id => setTimers(old => old.filter(each => each.id !== id))}
        onEditSchedule={nothing}
        onDismissFailedSchedule={id => setTimers(old => old.filter(each => each.id !== id))}
        onClearFailedSchedules={() => setTimers(old => old.filter(each => each.status !== 'failed'))}
        onFindNextAiring={nothing}
      />
    ),
  }
  // The notice button switches between a sample notice and none. `DvrToast` stays mounted either
  // way, so it is told when the notice goes and isn't simply removed. An unknown name in `open`
  // gives an empty cover.
  return (
    <View style={styles.list}>
      {Object.keys(sheets).map(name => (
        <DvrButton key={name} label={name} onPress={() => setOpen(name)} />
      ))}
      <DvrButton
        label="notice"
        onPress={() =>
          setNotice(
            notice
              ? null
              : {
                  id: '1',
                  title: 'Recording interrupted',
                  detail: 'Night Owls · Stream disconnected',
                  tone: 'warning',
                },
          )
        }
      />
      <Cover>
        <DvrToast notice={notice} />
      </Cover>
      {open && <Cover>{sheets[open]?.()}</Cover>}
    </View>
  )
}

/** Over the whole screen, as the app shows them. */
function Cover({ children }: { children: ReactNode }) {
  // A portal changes where the elements sit in the page but not their React context, so brand and
  // theme still reach them. Without a `root` element nothing is drawn.
  const root = document.getElementById('root')
  const { stage } = useTheme()
  // The recordings page gets the stage colour behind it, while the sheets and the toast leave the
  // gallery visible. The test looks at the direct child's type, so wrapping the page in another
  // element would lose its background.
  const isPage = (children as { type?: unknown } | undefined)?.type === RecordingsDestination
  // `box-none` lets presses through wherever no child lies. The toast's cover is there all the
  // time and spans the whole screen, so without this it would block the gallery's buttons.
  return (
    root &&
    createPortal(
      <TVFocusGuideView
        pointerEvents="box-none"
        trapFocusLeft
        style={[StyleSheet.absoluteFill, styles.over, isPage && { backgroundColor: stage }]}
      >
        {children}
      </TVFocusGuideView>,
      root,
    )
  )
}

/**
 * Null until everything has loaded, then the catalogue view and the guide together, so a caller
 * never has one without the other.
 */
function useDemo() {
  const [demo, setDemo] = useState<{ view: CatalogView; guide: Guide } | null>(null)
  useEffect(() => {
    const loader = createDemoSourceLoader()
    const range = { fromMs: start, toMs: start + 72 * HOUR }
    // The catalogue must come first, because the guide is asked for by channel and the channels
    // are gathered from its live groups. The guide is awaited before `setDemo` is called, so there
    // is one update and no half-filled state. The range runs 72 hours from `start`, past the last
    // sample timer, which ends at 52.
    loader.loadCatalog(DEMO_SOURCE).then(async catalog => {
      const channels = catalog.live.flatMap(({ items }) => items)
      setDemo({ view: memoryCatalogView(catalog), guide: await loader.loadGuide(DEMO_SOURCE, channels, range) })
    })
  }, [])
  return demo
}

/**
 * The covers share one `zIndex`, which lifts them over the gallery; between themselves the later
 * one in the root lies on top, so an open sheet covers the toast.
 */
const styles = StyleSheet.create({ over: { zIndex: 1 }, list: { gap: u(12), width: u(400) } })
