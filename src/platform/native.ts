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
 * How each is doing comes by the event "onMultiviewState" with its `slotId` and `state`: "buffering", "playing" or "error".
 */
export type MultiviewSlots = {
  /** How many the device can play at once. */
  maxMultiviewSlots: number
  multiPlay(slotId: string, ...stream: SlotStream): void
  /** Takes over the main stream as it runs. Where another runs, or none, the slot opens this one. */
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
 * on by the event "onDvrEvent", whose `payload` is the JSON text of one `DvrEvent`.
 */
export type NativeDvrModule = {
  /** Answers JSON text once recording has begun, and fails with a readable message otherwise. */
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
  /** Running recordings are listed whichever storage is asked for. */
  listRecordings?(storage: string): Promise<string | null>
  deleteRecording?(storage: string, recording: string): Promise<unknown>
  /** All timers after each change, so that the recorder can act while the app is closed. An empty text: no storage. */
  syncSchedules?(storage: string, schedules: string): Promise<unknown>
}

export type LauncherIconModule = { apply(preset: string): Promise<void> }

export type InstalledConstants = {
  /** How the app came onto the device. */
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
  /** Resolves once the package was fetched, has this SHA-256 digest and is with the system's installer. */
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
