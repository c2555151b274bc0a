import { createStore, type StoreApi } from 'zustand/vanilla'
import { compact } from './readers'
import {
  DEFAULT_DVR_SETTINGS,
  type DvrLocks,
  type DvrNotice,
  type DvrRecording,
  type DvrSchedule,
  type DvrSettings,
  type StorageCheck,
} from './records'
import { isPending } from './rules'

/** Its address finds it where a viewer watched it. */
export type LockedRecording = DvrLocks & Pick<DvrRecording, 'playbackUrl'>

/** What changes with what the viewer does. Recordings change every few seconds and have a store of their own. */
export type DvrState = {
  settings: DvrSettings
  schedules: readonly DvrSchedule[]
  /** The recordings that aren't for everybody. */
  lockedRecordings: readonly LockedRecording[]
  /** The last check of the stored storage. */
  storageCheck: StorageCheck | null
  testingStorage: boolean
  notice: DvrNotice | null
  /** Whether there is anything to show under Recordings. */
  hasTab: boolean
}

export const NO_DVR: DvrState = {
  settings: DEFAULT_DVR_SETTINGS,
  schedules: [],
  lockedRecordings: [],
  storageCheck: null,
  testingStorage: false,
  notice: null,
  hasTab: false,
}

export function isDvrConfigured({ settings }: Pick<DvrState, 'settings'>): boolean {
  return settings.enabled && settings.storage !== null
}

export type DvrStateHolder = { get(): DvrState; set(state: DvrState): void }

/** For where no screen looks on. */
export function heldState(): DvrStateHolder {
  let held = NO_DVR
  return {
    get: () => held,
    set(next) {
      held = next
    },
  }
}

export type SharedState = ReturnType<typeof createSharedState>

/** What the parts of the controller change together. */
export function createSharedState({ get: current, set: show }: DvrStateHolder) {
  const recordings: StoreApi<readonly DvrRecording[]> = createStore(() => [])

  function set(change: Partial<DvrState>): void {
    const next = { ...current(), ...change }
    const hasTab = next.settings.enabled || recordings.getState().length > 0 || next.schedules.some(isListed)
    if (hasTab !== next.hasTab || Object.keys(change).length > 0) show({ ...next, hasTab })
  }

  return {
    current,
    set,
    /** Newest first. */
    recordings,
    setRecordings(list: readonly DvrRecording[]): void {
      recordings.setState(list, true)
      const locked = list.flatMap(({ playbackUrl, adult, guarded }) =>
        adult || guarded ? [compact<LockedRecording>({ playbackUrl, adult, guarded })] : [],
      )
      set(JSON.stringify(locked) === JSON.stringify(current().lockedRecordings) ? {} : { lockedRecordings: locked })
    },
  }
}

/** Whether Recordings shows a timer; of the others only their recordings are left. */
function isListed(schedule: DvrSchedule): boolean {
  return isPending(schedule) || schedule.status === 'failed'
}
