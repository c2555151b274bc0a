// What the settings say about recording, and what they can do.

import type { DvrSchedule, DvrSettings, DvrStorage, DvrStorageKind, ShareList, StorageCheck } from '../records'
import { isPending } from '../rules'
import { describeDvrStorage, formatBytes } from '../words'

export type DvrSection = {
  settings: DvrSettings
  schedules: readonly DvrSchedule[]
  storageCheck: StorageCheck | null
  testingStorage: boolean
  supportedStorageKinds: readonly DvrStorageKind[]
  platformNote: string | undefined
  onSaveSettings(settings: DvrSettings): Promise<void>
  onTestStorage(storage: DvrStorage | null): Promise<StorageCheck>
  /** Absent where the device can't list a server's shares. */
  onListShares: ((host: string, username: string, password: string) => Promise<ShareList>) | undefined
  onOpenStorageWizard(): void
  onAddManualTimer(): void
  onEditSchedule(schedule: DvrSchedule): void
  onCancelSchedule(id: string): void
  onDismissFailedSchedule(id: string): void
  onRetrySchedule(id: string): void
}

export function dvrSummary({ settings, schedules }: Pick<DvrSection, 'settings' | 'schedules'>): string {
  if (!settings.enabled) return 'Off'
  const timers = schedules.filter(isPending).length
  const counted = timers === 0 ? [] : [`${timers} timer${timers === 1 ? '' : 's'}`]
  return [describeDvrStorage(settings.storage), ...counted].join(' · ')
}

/** How the storage in use stands. */
export function storageLine({
  settings,
  storageCheck,
  testingStorage,
}: Pick<DvrSection, 'settings' | 'storageCheck' | 'testingStorage'>): string {
  if (testingStorage) return 'Testing storage…'
  const target = describeDvrStorage(settings.storage)
  const free = formatBytes(storageCheck?.freeBytes)
  const status = storageCheck?.ok ? (free ? `${free} free` : 'Connected') : storageCheck?.message
  return status ? `${target} · ${status}` : target
}

/** The answer to "Save & test". */
export function savedLine(check: StorageCheck): string {
  if (!check.ok) return check.message || 'Storage check failed'
  const free = formatBytes(check.freeBytes)
  return free ? `Connected · ${free} free` : 'Connected and writable'
}

/** Those that are set and those that record, the next one first. */
export function pendingSchedules(schedules: readonly DvrSchedule[]): DvrSchedule[] {
  return schedules.filter(isPending).sort((a, b) => a.startMs - b.startMs)
}
