import {
  DEFAULT_DVR_SETTINGS,
  type DvrLocks,
  type DvrNotice,
  type DvrRecording,
  type DvrSchedule,
  type DvrSettings,
  type StorageCheck,
} from './records'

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
