// Every native module the app calls, for the device's host to implement and the workstation's host to stand in for.

import { NativeModules } from 'react-native'

/** Small secrets and settings. Writes to one key keep their order, and a later read sees them. */
export type SecretStoreModule = {
  /** null when the key was never written; an empty text stays an empty text. */
  read(key: string): Promise<string | null>
  write(key: string, text: string): Promise<void>
  /** Random bytes from the secure source, as lower-case hex digits. */
  randomHex(bytes: number): Promise<string>
}

export type DownloadRecord = { status: number; id: string; size: number; charset?: string | null }
export type PieceRecord = { text: string; next: number }

/** Larger texts under keys that may hold addresses, and downloads read back in pieces. */
export type FileCacheModule = {
  read(key: string): Promise<string | null | undefined>
  write(key: string, text: string): Promise<void>
  appendKey?(key: string, text: string): Promise<void>
  removeKey?(key: string): Promise<void>
  /** Resolves for any HTTP status once the whole body is on disk; rejects with a text that describes the failure. */
  download?(url: string, idleMs: number): Promise<DownloadRecord>
  /** Never splits a character; `next` is negative at the end. */
  readPiece?(id: string, offset: number, maxBytes: number, charset: string | null): Promise<PieceRecord>
  remove?(id: string): Promise<void>
}

export type SqlValue = string | number | null
export type SqlAnswer = { columns: string[]; rows: SqlValue[][] }

/** SQLite. Parameter types are one letter each: n null, t text, i 64-bit integer, r double. */
export type CatalogDatabaseModule = {
  exec(statements: string[]): Promise<void>
  all(sql: string, params: SqlValue[], types: string): Promise<SqlAnswer>
  /** One transaction, all or nothing, resolved after the commit. `sqlIndex` names the statement of each parameter list. */
  batch(sqls: string[], sqlIndex: number[], paramLists: SqlValue[][], typeStrings: string[]): Promise<void>
}

/** The main video stream. Calls return nothing; failures arrive as events. */
export type MainPlayback = {
  play(url: string, positionMs: number, mode: 'native' | 'stream', headers: Record<string, string> | null): void
  stop(): void
  pause(): void
  resume(): void
  seek(positionMs: number): void
  /** Four zeros mean full screen. */
  present(x: number, y: number, width: number, height: number): void
  selectAudio(id: string): void
  /** An empty text turns subtitles off. */
  selectSubtitle(id: string): void
}

export type PlaybackModule = MainPlayback & Partial<MultiviewSlots>

/**
 * Streams beside the main one, each in a place of its own and named by the app. A device without them lacks `multiPlay`.
 * How each is doing comes by the event "onMultiviewState" with its `slotId` and `state`: "buffering" while it waits,
 * "playing" while a picture runs. Any end, a quiet one too, and ten seconds of waiting are one "error", after which the slot
 * tells nothing more until it is asked to play. In the background all slots end; in front again they open with what they
 * were given last.
 */
export type MultiviewSlots = {
  /** How many the device can play at once. */
  maxMultiviewSlots: number
  multiPlay(slotId: string, ...stream: SlotStream): void
  /**
   * Takes over the main stream as it runs, so that the `stop` that follows stops nothing. Where another runs, or none, the
   * slot opens this one. It tells its state when the app first places it: before, nobody listens.
   */
  multiAdoptPrimary(slotId: string, ...stream: SlotStream): void
  multiPresent(slotId: string, x: number, y: number, width: number, height: number): void
  multiSetMuted(slotId: string, muted: boolean): void
  multiStop(slotId: string): void
  /** Never touches the main stream. */
  multiStopAll(): void
}

export type SlotStream = [
  url: string,
  mode: 'native' | 'stream',
  headers: Record<string, string> | null,
  muted: boolean,
  x: number,
  y: number,
  width: number,
  height: number,
]

/**
 * The recorder. Records and lists of them cross as JSON text, in the shapes of `dvr/records.ts`. It tells how recordings go
 * on by the event "onDvrEvent", whose `payload` is the JSON text of one `DvrEvent`: "finished" means that the file has
 * arrived, and "reconnected" that the app may have missed events, or that somebody else changed the stored timers. Failures
 * come in the words that `dvr/words.ts` tells apart, without addresses.
 *
 * Short breaks don't end a recording. It stops by itself at `recordEndMs`, or when its timer, the one with its `recordingId`,
 * ends by what `syncSchedules` told last. Its `playbackUrl` stays the same for ever, also while the file grows. Until it has
 * ended, its locks follow its timer's; afterwards a lock of the timer still reaches it, but none is taken away. The recorder
 * lists and deletes its own files only, and keeps the latest of a series as its timers say. While the app isn't running it
 * acts on the timers itself, by the same rules and with the same ids.
 */
export type NativeDvrModule = {
  /**
   * Answers JSON text with the first data, or fails after 10 s with a readable message. From this call on the recording is
   * listed as "recording".
   */
  startRecording(request: string): Promise<string>
  testStorage(storage: string): Promise<string>
  defaultDirectory?(): Promise<string | null>
  scanNetwork?(): Promise<string | null>
  listShares?(host: string, username: string, password: string): Promise<string | null>
  listFolders?(host: string, share: string, subpath: string, username: string, password: string): Promise<string | null>
  createFolder?(
    host: string,
    share: string,
    subpath: string,
    username: string,
    password: string,
  ): Promise<string | null>
  stopRecording?(recordingId: string): Promise<unknown>
  /**
   * Recordings belong to the storage that holds their files: a server may have a new address, and a drive another mount point.
   * Running ones, and those that have yet to arrive, are listed whichever storage is asked for.
   */
  listRecordings?(storage: string): Promise<string | null>
  deleteRecording?(storage: string, recording: string): Promise<unknown>
  /**
   * Of a JSON list of addresses, those whose recordings were deleted, by whomever: they leave Home and Favorites. A file that
   * is merely absent isn't deleted, and an address that was never a recording's isn't either. Without this call only what the
   * app deletes is forgotten there.
   */
  deletedRecordings?(playbackUrls: string): Promise<string | null>
  /**
   * Of a JSON list of addresses, those that are recordings', wherever they lie. Without this call the heart of a recording from
   * a playlist's channel counts as that of a film in the playlist.
   */
  recordingsAmong?(playbackUrls: string): Promise<string | null>
  /**
   * All timers after each change, so that the recorder can act while the app is closed. An empty text: no storage. What has
   * yet to arrive goes to the storage named last.
   */
  syncSchedules?(storage: string, schedules: string): Promise<unknown>
}

export type LauncherIconModule = { apply(preset: string): Promise<void> }

export type InstalledConstants = {
  /** How the app came onto the device: "android-sideload" where no store updates it. */
  channel?: string
  versionCode?: number
  versionName?: string
}

/** Constants are read as the app loads, from the table where there is one. */
export type AppVersionModule = InstalledConstants & { getConstants?(): InstalledConstants }

/** Updates an app that no store updates. Tells of its download by the event "AppUpdateProgress". */
export type AppUpdateModule = AppVersionModule & {
  /** Whether the viewer lets this app install packages. */
  canInstall(): Promise<boolean>
  /** Opens the device's setting for that. */
  openInstallSettings(): Promise<void>
  /**
   * Resolves once the package was fetched, has this SHA-256 digest and is with the system's installer. One runs at a time.
   *
   * Anything but 64 hex digits is refused before a byte is fetched. Redirects lead to http and https only, and 30 s of
   * silence end the download. The package lies under a name of its own in a private folder. It is handed on only if the bytes
   * as sent have the digest; anything else is deleted, what an earlier run left included. It is never unpacked or run here.
   */
  install(url: string, sha256: string): Promise<void>
}

export type KavriNativeModules = {
  AppUpdateModule: AppUpdateModule
  AppVersionModule: AppVersionModule
  SecretStoreModule: SecretStoreModule
  FileCacheModule: FileCacheModule
  CatalogDatabaseModule: CatalogDatabaseModule
  PlaybackModule: PlaybackModule
  NativeDvrModule: NativeDvrModule
  LauncherIconModule: LauncherIconModule
}

/** A module that this host lacks is absent, and code that looks for it does without. */
export const nativeModules = NativeModules as Partial<KavriNativeModules>
