// What recording keeps and passes on. Times are epoch milliseconds, paddings whole minutes.

/** Where recordings are written. */
export type DvrStorage =
  | { kind: 'local'; path: string; label?: string }
  | {
      kind: 'smb'
      host: string
      share: string
      path?: string
      username?: string
      password?: string
      label?: string
    }
  | { kind: 'webdav'; url: string; username?: string; password?: string; label?: string }

export type DvrStorageKind = DvrStorage['kind']

export type DvrSettings = {
  enabled: boolean
  storage: DvrStorage | null
  padStartMin: number
  padEndMin: number
  /** null means no limit. */
  maxStorageGb: number | null
  keepDays: number | null
  /** Whether a recording that broke off is started again while its programme runs. */
  autoResume: boolean
}

export const DEFAULT_DVR_SETTINGS: DvrSettings = {
  enabled: false,
  storage: null,
  padStartMin: 2,
  padEndMin: 5,
  maxStorageGb: null,
  keepDays: null,
  autoResume: true,
}

export const DVR_REPEATS = ['once', 'daily', 'weekly', 'new_episodes', 'all_episodes'] as const
export type DvrRepeat = (typeof DVR_REPEATS)[number]

export const DVR_STATUSES = ['scheduled', 'recording', 'completed', 'failed', 'cancelled'] as const
export type DvrStatus = (typeof DVR_STATUSES)[number]

/** Who gets a timer or a recording. */
export type DvrLocks = {
  /** Asks for the PIN wherever the channel itself would. */
  adult?: true
  /** Guarded viewers get nothing of it. They may not see a category for adults that the household unlocked, either. */
  guarded?: true
}

/** A channel that can be recorded. */
export type DvrChannelRef = DvrLocks & {
  /** Channel ids are unique within one source only: providers number theirs 1, 2, 3. */
  sourceId: string
  /** The stream's address where the source gives its channels no ids. */
  channelId: string
  channelName: string
  channelLogo?: string
  streamUrl: string
  streamHeaders?: Record<string, string>
}

/** One timer. Every airing of a series has its own, and each carries the series' rule. */
export type DvrSchedule = DvrChannelRef & {
  id: string
  title: string
  /** What a series rule compares with the titles in the guide. */
  seriesTitle?: string
  description?: string
  /** The programme's own times, without padding. */
  startMs: number
  endMs: number
  /** By how much this one is later than its daily or weekly slot, which lies in the hour that the clocks skip. */
  delayMin?: number
  padStartMin: number
  padEndMin: number
  repeat: DvrRepeat
  /** How many finished recordings of the series or time slot the recorder keeps; null keeps all. */
  keepCount: number | null
  status: DvrStatus
  /**
   * The television no longer belongs to the household that it had the source from. Until it has the source again, nothing
   * is recorded with that login.
   */
  sourceLost?: true
  recordingId?: string
  error?: string
  retryCount?: number
  nextRetryAtMs?: number
  lastInterruptedAtMs?: number
  interruptedReason?: string
  createdAtMs: number
}

/** What a screen asks for when it makes a timer. */
export type DvrScheduleRequest = DvrChannelRef &
  Pick<DvrSchedule, 'title' | 'seriesTitle' | 'description' | 'startMs' | 'endMs'> &
  Partial<Pick<DvrSchedule, 'padStartMin' | 'padEndMin' | 'repeat' | 'keepCount'>>

/** What a screen may change of a timer. */
export type DvrScheduleChanges = Partial<
  Pick<DvrSchedule, 'title' | 'startMs' | 'endMs' | 'padStartMin' | 'padEndMin' | 'repeat' | 'keepCount'>
>

/** A recording as the recorder lists it. */
export type DvrRecording = DvrLocks & {
  /** The id that was passed when it was started. */
  id: string
  scheduleId: string
  title: string
  description?: string
  channelName: string
  channelLogo?: string
  /** "recording" while it is written, "partial" when a part is missing. Anything unknown is a finished one. */
  status: 'recording' | 'finished' | 'partial' | 'failed'
  error?: string
  startedAtMs: number
  endedAtMs?: number
  durationMs: number
  bytes: number
  /** Stays the same for ever: recents and resume positions keep just the address. */
  playbackUrl: string
  playbackHeaders?: Record<string, string>
  /** On any television of this recorder, now or a moment ago. */
  isWatched?: true
}

/** "finished" and "error" end a recording. */
export type DvrEvent =
  | { kind: 'progress' | 'finished' | 'error'; recording: DvrRecording }
  /** The app may have missed events, or another television changed the timers, so it reads and lists everything anew. */
  | { kind: 'reconnected'; recording?: undefined }

export type StartRecordingRequest = DvrLocks & {
  recordingId: string
  scheduleId: string
  channelId: string
  channelName: string
  channelLogo?: string
  title: string
  description?: string
  fileName: string
  streamUrl: string
  streamHeaders?: Record<string, string>
  /** The recorder stops by itself then. */
  recordEndMs: number
  storage: DvrStorage
}

export type StorageCheck = { ok: boolean; freeBytes: number | null; totalBytes: number | null; message?: string }

/** A server or drive that recordings could go to. A drive has a path, a server a host. */
export type FoundDevice = { kind: DvrStorageKind; name: string; host: string; port?: number; path?: string }

export type ShareList = { ok: boolean; shares: string[]; message?: string; authRequired?: boolean }
export type FolderList = { ok: boolean; folders: string[]; message?: string }
export type FolderCreation = { ok: boolean; message?: string }

export type DvrNotice = {
  id: string
  title: string
  detail: string
  tone: 'info' | 'warning'
  /** It names a programme that guarded viewers get nothing of. */
  guarded?: true
}

// Choices that the sheets and the settings step through; null means no limit.

export const PAD_START_OPTIONS = [0, 1, 2, 5, 10] as const
export const PAD_END_OPTIONS = [0, 2, 5, 10, 15, 30] as const
export const KEEP_DAYS_OPTIONS = [null, 7, 14, 30] as const
export const KEEP_COUNT_OPTIONS = [null, 3, 5, 10] as const
export const MAX_STORAGE_GB_OPTIONS = [null, 25, 50, 100, 250, 500] as const
