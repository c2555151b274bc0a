// Where recordings go: what the viewer chose, whether it can be written to, and the way to the servers at home.

import { keepStored } from '../platform/stores/changes'
import type { DvrEngine } from './engine'
import { parseDvrSettings } from './readers'
import {
  DEFAULT_DVR_SETTINGS,
  type DvrSettings,
  type DvrStorage,
  type FolderCreation,
  type FolderList,
  type FoundDevice,
  type ShareList,
  type StorageCheck,
} from './records'
import type { DvrState } from './state'
import type { DvrSettingsStore } from './stores'
import { messageOf } from './words'

type Ports = {
  engine: DvrEngine
  store: Pick<DvrSettingsStore, 'load' | 'change'>
  /** Comes when the state holds what was stored. */
  isRead: Promise<void>
  current(): DvrState
  set(change: Partial<DvrState>): void
  syncSchedules(): Promise<void>
  refreshLater(): void
  /** The limits are others than before, or count for other recordings. */
  holdLimits(): void
}

export function createDvrStorage(ports: Ports) {
  const { engine, current, set } = ports
  let tests = 0
  let asked = 0
  let newestAnswer = 0
  /** What the store held last. Settings that differ from it could not be written yet. */
  let stored = DEFAULT_DVR_SETTINGS

  async function saveSettings(settings: DvrSettings): Promise<void> {
    await ports.isRead
    const path = settings.enabled && !settings.storage ? await engine.defaultDirectory() : null
    const wanted = path ? { ...settings, storage: defaultFolder(path) } : settings
    show(wanted)
    stored = await ports.store.change(found => keepStored(found, stored, wanted))
    // With what others have changed, and what was chosen here meanwhile.
    show(keepStored(stored, wanted, current().settings))
    await ports.syncSchedules()
    checkStorage()
    ports.refreshLater()
  }

  function show(changed: DvrSettings): void {
    const held = current().settings
    const settings = parseDvrSettings(changed)
    if (isSame(settings, held)) return
    const isElsewhere = !isSame(settings.storage, held.storage)
    const hasOtherLimits = settings.keepDays !== held.keepDays || settings.maxStorageGb !== held.maxStorageGb
    if (isElsewhere || hasOtherLimits) ports.holdLimits()
    set({ settings, ...(isElsewhere && { storageCheck: null }) })
  }

  /** Shows what another television of this recorder has changed. */
  async function followSettings(): Promise<void> {
    await ports.isRead
    const found = await ports.store.load().catch(() => stored)
    if (isSame(found, stored)) return
    const next = keepStored(found, stored, current().settings)
    stored = found
    show(next)
    if (!current().storageCheck) checkStorage()
  }

  /** Looks again how much room there is. It writes a file and wakes the server, so not at every listing. */
  function checkStorage(): void {
    if (current().settings.storage) void testStorage()
  }

  async function testStorage(target: DvrStorage | null = current().settings.storage): Promise<StorageCheck> {
    asked += 1
    const number = asked
    const storageCheck = target ? await tested(target) : failedCheck('No storage location selected.')
    // A target that is only being tried says nothing about the one in use.
    if (!isSame(target, current().settings.storage)) return storageCheck
    // A server that was off fails late, perhaps after it was found to be back.
    if (number > newestAnswer) {
      newestAnswer = number
      set({ storageCheck })
    }
    return storageCheck
  }

  async function tested(target: DvrStorage): Promise<StorageCheck> {
    tests += 1
    set({ testingStorage: true })
    try {
      return await engine.testStorage(target)
    } catch (error) {
      return failedCheck(messageOf(error) || 'Storage test failed.')
    } finally {
      tests -= 1
      set({ testingStorage: tests > 0 })
    }
  }

  /** Turns recording on for somebody who asks for one, if there is anywhere to record to. */
  async function makeReady(): Promise<void> {
    const { settings } = current()
    if (settings.enabled && settings.storage) return
    const path = await engine.defaultDirectory()
    const storage = settings.storage ?? (path ? defaultFolder(path) : null)
    if (path || !settings.enabled) await saveSettings({ ...settings, enabled: true, storage })
  }

  return {
    saveSettings,
    testStorage,
    checkStorage,
    makeReady,
    followSettings,
    /** Begins with what was stored. */
    beginWith(settings: DvrSettings): void {
      stored = settings
      set({ settings })
    },

    scanNetwork: async (): Promise<FoundDevice[]> => engine.scanNetwork?.() ?? [],
    listShares: async (host: string, username: string, password: string): Promise<ShareList> =>
      engine.listShares?.(host, username, password) ?? { ok: false, shares: [] },
    listFolders: async (...place: FolderPlace): Promise<FolderList> =>
      engine.listFolders?.(...place) ?? { ok: false, folders: [] },
    createFolder: async (...place: FolderPlace): Promise<FolderCreation> =>
      engine.createFolder?.(...place) ?? {
        ok: false,
        message: 'Folder creation is not available on this platform.',
      },
  }
}

type FolderPlace = [host: string, share: string, subpath: string, username: string, password: string]

function failedCheck(message: string): StorageCheck {
  return { ok: false, freeBytes: null, totalBytes: null, message }
}

function defaultFolder(path: string): DvrStorage {
  return { kind: 'local', path, label: 'Default folder' }
}

function isSame<Value extends DvrSettings | DvrStorage | null>(a: Value, b: Value): boolean {
  return JSON.stringify(a) === JSON.stringify(b)
}
