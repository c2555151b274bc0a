// What the controller needs from outside. Each of its parts takes what it uses.

import type { DvrEngine } from './engine'
import type { DvrRecording } from './records'
import type { DvrStateHolder } from './state'
import type { DvrScheduleStore, DvrSettingsStore } from './stores'

export type Stop = () => void

export type DvrClock = {
  now(): number
  elapsed(): number
  after(ms: number, run: () => void): Stop
  every(ms: number, run: () => void): Stop
}

export type DvrPorts = {
  engine: DvrEngine
  settings: Pick<DvrSettingsStore, 'load' | 'get' | 'change'>
  schedules: Pick<DvrScheduleStore, 'load' | 'get' | 'change'>
  clock: DvrClock
  life: { onChange(listener: (state: string) => void): Stop }
  /** Where the screens read how things stand. Absent where none looks on. */
  state?: DvrStateHolder
  /** Somebody watches it now. */
  isPlaying?(recording: DvrRecording): boolean
  /** Something could not be written. What was changed holds until the app ends. */
  onFailure(error: unknown): void
}

export function ignored(): void {}
