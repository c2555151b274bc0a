// All state of the app, in one place: a group a file, each with its first values. Screens hold only what they alone need.

import { createStore, type StoreApi } from 'zustand/vanilla'
import type { StartupStep } from '../startup/progress'
import { type ChannelsState, FIRST_CHANNELS } from './channels'
import { type ControlsState, FIRST_CONTROLS } from './controls'
import { type DeviceState, FIRST_DEVICE } from './device'
import { FIRST_MEDIA, type MediaState } from './media'
import { type MultiviewGroup, NO_MULTIVIEW } from './multiview'
import { NOTHING_OPEN, type OpenState } from './open'
import { FIRST_PANEL, type PanelState } from './panel'
import { FIRST_PINS, type PinsState } from './pins'
import { FIRST_PLAYER, type PlayerState } from './player'
import { FIRST_RECORDING, type RecordingState } from './recording'
import { FIRST_SOURCE, type GuideState, type SourceState } from './source'
import { FIRST_STARTUP, type StartupState } from './startup'
import { FIRST_TITLES, type TitlesState } from './titles'
import { FIRST_VIEWER, type ViewerState } from './viewer'

export type AppState = StartupState &
  DeviceState &
  SourceState &
  GuideState &
  ViewerState &
  PlayerState &
  MultiviewGroup &
  PanelState &
  OpenState &
  ChannelsState &
  TitlesState &
  RecordingState &
  PinsState &
  ControlsState &
  MediaState

const FIRST: AppState = {
  ...FIRST_STARTUP,
  ...FIRST_DEVICE,
  ...FIRST_SOURCE,
  ...FIRST_VIEWER,
  ...FIRST_PLAYER,
  ...NO_MULTIVIEW,
  ...FIRST_PANEL,
  ...NOTHING_OPEN,
  ...FIRST_CHANNELS,
  ...FIRST_TITLES,
  ...FIRST_RECORDING,
  ...FIRST_PINS,
  ...FIRST_CONTROLS,
  ...FIRST_MEDIA,
}

export type AppStore = StoreApi<AppState>

export function createAppStore(initial: Partial<AppState> = {}): AppStore {
  return createStore(() => ({ ...FIRST, ...initial }))
}

/** Marks start-up steps as done. The set stays the same object when all of them were. */
export function markSteps(store: AppStore, ...steps: StartupStep[]): void {
  const { doneSteps } = store.getState()
  if (steps.every(step => doneSteps.has(step))) return
  store.setState({ doneSteps: new Set([...doneSteps, ...steps]) })
}
