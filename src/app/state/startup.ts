import type { StartupStep } from '../startup/progress'

export type StartupState = {
  /** Until the TV has a source to show, or needs its viewer. Never true again. */
  loading: boolean
  doneSteps: ReadonlySet<StartupStep>
  startupDone: boolean
}

export const FIRST_STARTUP: StartupState = { loading: true, doneSteps: new Set(), startupDone: false }
