import type { DvrSchedule } from '../../dvr/records'
import { type DvrState, NO_DVR } from '../../dvr/state'
import type { DvrProgrammeTarget } from '../../dvr/targets'

/** What the viewer is setting up about a recording. */
export type RecordingSheet =
  | { kind: 'programme'; target: DvrProgrammeTarget }
  /** `search` is what the sheet looks for at once. */
  | { kind: 'manual'; editing: DvrSchedule | null; search?: string }

export type RecordingState = {
  /** How the recorder stands, but for the recordings, which change every few seconds while one runs. */
  dvr: DvrState
}

export const FIRST_RECORDING: RecordingState = { dvr: NO_DVR }
