// What lies open for one viewer: none of it is for the next one, or for another household. Settings, profiles, the lineup
// editor and a server being added are no part of it. They outlive a change of viewer.

import type { GameOption } from '../../browse/home/games/gameOption'
import type { Game } from '../../sports/scoreboard'
import type { CategorySheet } from './controls'
import type { PinQuestion } from './pins'
import type { ResumeOffer } from './player'
import type { RecordingSheet } from './recording'

export type OpenState = {
  pinQuestion: PinQuestion | null
  /** What came of the last try. */
  pinAnswer: string | null
  categorySheet: CategorySheet | null
  /** Several channels show a game, and the viewer picks one. */
  gameChoice: { game: Game; options: readonly GameOption[]; nowMs: number } | null
  recordingSheet: RecordingSheet | null
  /** The choice of a folder for recordings, and the sheet that goes on after it. */
  storageSetup: { next: RecordingSheet | null } | null
  resumeOffer: ResumeOffer | null
  /** The screen is becoming this viewer's, since `startedAt` on the clock that only grows. */
  profileSwitch: { profileId: string; startedAt: number } | null
}

export const NOTHING_OPEN: OpenState = {
  pinQuestion: null,
  pinAnswer: null,
  categorySheet: null,
  gameChoice: null,
  recordingSheet: null,
  storageSetup: null,
  resumeOffer: null,
  profileSwitch: null,
}
