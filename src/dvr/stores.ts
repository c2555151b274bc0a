import { createJsonStore } from '../platform/stores/jsonStore'
import type { TextPort } from '../platform/stores/ports'
import { parseDvrSchedules, parseDvrSettings } from './readers'
import type { DvrSchedule, DvrSettings } from './records'

export type DvrSettingsStore = ReturnType<typeof createJsonDvrSettings>
export type DvrScheduleStore = ReturnType<typeof createJsonDvrSchedules>

export function createJsonDvrSettings(port: TextPort) {
  return createJsonStore<DvrSettings>(port, parseDvrSettings, parseDvrSettings)
}

export function createJsonDvrSchedules(port: TextPort) {
  return createJsonStore<readonly DvrSchedule[]>(port, parseDvrSchedules)
}
