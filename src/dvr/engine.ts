// The app's only way to the device's recorder. All records cross it as JSON text.

import { NativeEventEmitter, type NativeModule } from 'react-native'
import type { NativeDvrModule } from '../platform/native'
import { isRecord } from '../platform/stores/shapes'
import type {
  DvrEvent,
  DvrRecording,
  DvrSchedule,
  DvrStorage,
  DvrStorageKind,
  FolderCreation,
  FolderList,
  FoundDevice,
  ShareList,
  StartRecordingRequest,
  StorageCheck,
} from './records'
import { messageOf } from './words'

/**
 * With or without a recorder the required methods exist and can be called. The optional ones need
 * a check before each call.
 */
export type DvrEngine = {
  backgroundSupported: boolean
  /** The first is the one that the storage wizard begins with. */
  supportedStorageKinds: readonly DvrStorageKind[]
  platformNote?: string
  defaultDirectory(): Promise<string | null>
  // Absent without a recorder, and screens leave out what needs them.
  scanNetwork?(): Promise<FoundDevice[]>
  listShares?(host: string, username: string, password: string): Promise<ShareList>
  listFolders?(host: string, share: string, subpath: string, username: string, password: string): Promise<FolderList>
  createFolder?(
    host: string,
    share: string,
    subpath: string,
    username: string,
    password: string,
  ): Promise<FolderCreation>
  /**
   * Rejects when the recorder does or when its answer is not JSON. Without a recorder it resolves
   * with `ok: false` instead.
   */
  testStorage(storage: DvrStorage): Promise<StorageCheck>
  startRecording(request: StartRecordingRequest): Promise<void>
  stopRecording(recordingId: string): Promise<void>
  listRecordings(storage: DvrStorage): Promise<DvrRecording[]>
  deleteRecording(storage: DvrStorage, recording: DvrRecording): Promise<void>
  /** Which of these addresses were recordings that have been deleted. */
  deletedAmong?(urls: readonly string[]): Promise<string[]>
  /** Which of these addresses are recordings'. */
  recordingsAmong?(urls: readonly string[]): Promise<string[]>
  syncSchedules(storage: DvrStorage | null, schedules: readonly DvrSchedule[]): Promise<void>
  subscribe(listener: (event: DvrEvent) => void): () => void
}

/**
 * The order matters, since the wizard begins with the first entry.
 */
const STORAGE_KINDS = ['smb', 'local', 'webdav'] as const
const NO_RECORDER = 'DVR native module is not available on this build.'

/** Hands every payload of the recorder's events to the listener. */
export type DvrPayloads = (listener: (payload: unknown) => void) => () => void

/**
 * A module counts as a recorder once it has `startRecording`. The cast below then claims the
 * remaining methods too, so calls to those that may be absent go through `?.` and need a fallback
 * for undefined.
 */
export function createDvrEngine(
  module: Partial<NativeDvrModule> | undefined,
  payloads: DvrPayloads = nativePayloads(module),
): DvrEngine {
  if (!module?.startRecording) return NO_ENGINE
  const recorder = module as NativeDvrModule
  return {
    backgroundSupported: true,
    supportedStorageKinds: STORAGE_KINDS,
    // A missing method, a rejected call and a falsy answer all become null.
    defaultDirectory: async () => (await recorder.defaultDirectory?.().catch(() => null)) || null,

    // A failed scan, an absent method and malformed JSON all end as an empty list, so callers
    // cannot tell a failure from a network where nothing was found.
    async scanNetwork() {
      try {
        return listIn(await recorder.scanNetwork?.())
      } catch {
        return []
      }
    },

    // Has three outcomes: the parsed answer, `ok: false` without a message when nothing came back,
    // and `ok: false` with the error's text when the call or the parsing failed.
    listShares: (...login) =>
      answerOf<ShareList>(
        () => recorder.listShares?.(...login),
        { ok: false, shares: [] },
        message => ({ ok: false, shares: [], message: message || 'Could not list shares' }),
      ),

    listFolders: (...place) =>
      answerOf<FolderList>(
        () => recorder.listFolders?.(...place),
        { ok: false, folders: [] },
        message => ({ ok: false, folders: [], message: message || 'Could not browse folders' }),
      ),

    // Unlike the two lists above, no answer at all carries a message here too.
    createFolder: (...place) =>
      answerOf(
        () => recorder.createFolder?.(...place),
        { ok: false, message: 'Could not create folder' },
        message => ({ ok: false, message: message || 'Could not create folder' }),
      ),

    testStorage: async storage => JSON.parse(await recorder.testStorage(JSON.stringify(storage))),

    async startRecording(request) {
      // Anything but JSON would mean that nobody has understood the request.
      JSON.parse(await recorder.startRecording(JSON.stringify(request)))
    },

    async stopRecording(recordingId) {
      await recorder.stopRecording?.(recordingId)
    },

    // Failures reject here instead of turning into an empty list. The limits depend on that: after
    // pruning they ignore a failed listing and so keep the recordings they already hold.
    listRecordings: async storage => listIn(await recorder.listRecordings?.(JSON.stringify(storage))),

    async deleteRecording(storage, recording) {
      await recorder.deleteRecording?.(JSON.stringify(storage), JSON.stringify(recording))
    },

    deletedAmong: async urls => listIn(await recorder.deletedRecordings?.(JSON.stringify(urls))),
    recordingsAmong: async urls => listIn(await recorder.recordingsAmong?.(JSON.stringify(urls))),

    async syncSchedules(storage, schedules) {
      await recorder.syncSchedules?.(storage ? JSON.stringify(storage) : '', JSON.stringify(schedules))
    },

    // Each subscriber gets a payload listener of its own, and the function returned is the one
    // that removes it. `eventIn` catches its own parsing errors, so only the subscriber needs the
    // `try`.
    subscribe: listener =>
      payloads(payload => {
        const event = eventIn(payload)
        try {
          if (event) listener(event)
        } catch {
          // The platform tells one listener after the other, and stops at the first that throws.
        }
      }),
  }
}

/**
 * Reads come back empty and stopping, deleting and syncing do nothing. Only `startRecording`
 * rejects, so that nobody takes a recording for started when none can be.
 */
const NO_ENGINE: DvrEngine = {
  backgroundSupported: false,
  supportedStorageKinds: STORAGE_KINDS,
  defaultDirectory: async () => null,
  testStorage: async () => ({ ok: false, freeBytes: null, totalBytes: null, message: NO_RECORDER }),
  startRecording: () => Promise.reject(new Error(NO_RECORDER)),
  stopRecording: async () => {},
  listRecordings: async () => [],
  deleteRecording: async () => {},
  syncSchedules: async () => {},
  subscribe: () => () => {},
}

/**
 * `ask` is a function and not a promise, so that an error thrown before any promise exists also
 * ends in `failed`. Empty text gives `none`; text that is not JSON gives `failed`. The shape of a
 * parsed answer is not checked.
 */
async function answerOf<Answer>(
  ask: () => Promise<string | null> | undefined,
  none: Answer,
  failed: (message: string) => Answer,
): Promise<Answer> {
  try {
    const text = await ask()
    return text ? JSON.parse(text) : none
  } catch (error) {
    return failed(messageOf(error))
  }
}

/**
 * Valid JSON that is no array, such as `{}`, gives an empty list, while malformed text throws and
 * leaves the handling to the caller. Entries are passed on unchecked.
 */
function listIn<Entry>(text: string | null | undefined): Entry[] {
  const value: unknown = text ? JSON.parse(text) : []
  return Array.isArray(value) ? value : []
}

/**
 * Accepts two shapes: the kind `reconnected`, which needs nothing else, and any kind that carries
 * a `recording` object. For example, `{"kind":"x"}` gives undefined, as does the broken text `{`.
 */
function eventIn(payload: unknown): DvrEvent | undefined {
  if (typeof payload !== 'string' || payload === '') return undefined
  try {
    const event: unknown = JSON.parse(payload)
    const isEvent = isRecord(event) && (event.kind === 'reconnected' || isRecord(event.recording))
    return isEvent ? (event as DvrEvent) : undefined
  } catch {
    return undefined
  }
}

/**
 * The emitter is built on subscribing and not before, so `createDvrEngine` can evaluate this
 * default even for an undefined module.
 */
function nativePayloads(module: Partial<NativeDvrModule> | undefined): DvrPayloads {
  return listener => {
    const events = new NativeEventEmitter(module as unknown as NativeModule)
    // A null event or one without a payload arrives as undefined, which `eventIn` drops.
    const subscription = events.addListener('onDvrEvent', (event: { payload?: unknown } | null) =>
      listener(event?.payload),
    )
    return () => subscription.remove()
  }
}
