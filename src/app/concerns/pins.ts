// Asks for a PIN where the household wants one, and does what the viewer was about to do once it was right. The server
// checks PINs and counts the tries; this TV keeps none.

import type { CatalogBrowseHandle } from '../../browse/types'
import type { DeviceClient, Profile } from '../../device/client'
import { ControlPlaneError } from '../../device/errors'
import { checkPin } from '../../device/profiles/checkPin'
import type { Clock } from '../ports'
import type { AppState, AppStore } from '../state/appState'
import { isActive, profilesOf } from '../state/derived/device'
import { browseHidden } from '../state/derived/screen'
import { adultUnlocked, currentProfile, guarded, isKids, mayAdult } from '../state/derived/viewer'
import type { PinQuestion } from '../state/pins'
import { step } from '../step'
import { UNREACHABLE_NOTICE } from './pairing'
import type { Player } from './player'
import type { Wanted } from './playRequests'
import type { Profiles } from './profiles'
import type { Viewer } from './viewer'

const CHOOSE_PROFILE = 'Choose a viewing profile.'
const NO_PIN = 'This profile has no PIN. Set one on the site.'

export type PinsPorts = {
  store: AppStore
  clock: Clock
  deviceClient: Pick<DeviceClient, 'checkProfilePin' | 'setFirstPin'>
  deviceSession: { get(): Promise<string | null> }
  player: Pick<Player, 'play' | 'playProgramme'>
  viewer: Pick<Viewer, 'hideAdult'>
  profiles: Pick<Profiles, 'switchTo' | 'edit' | 'notePinSet'>
  browse(): Pick<CatalogBrowseHandle, 'closeSubpage'> | null
}

type Row<Question> = {
  /** Stands above the title of the prompt. */
  kicker: string
  /** Whether the PIN also opens what is locked, for as long as the app runs. */
  unlocks: boolean
  /** What the viewer was about to do. */
  next(ports: PinsPorts, question: Question, profileId: string): unknown
}

const QUESTIONS: { [Kind in PinQuestion['kind']]: Row<Extract<PinQuestion, { kind: Kind }>> } = {
  switch: { kicker: 'PROFILE PIN', unlocks: true, next: ({ profiles }, _, profileId) => profiles.switchTo(profileId) },
  'new-pin': { kicker: 'CREATE PIN', unlocks: true, next: (_, question) => question.next() },
  controls: { kicker: 'LOCKED CONTENT', unlocks: true, next: (_, question) => question.next() },
  'pin-ask': {
    kicker: 'LOCKED CONTENT',
    unlocks: false,
    next: ({ profiles }, { pinAsk }, profileId) => profiles.edit(profileId, { pinAsk }),
  },
  'show-adult': { kicker: 'PARENTAL CONTROLS', unlocks: false, next: ({ viewer }) => viewer.hideAdult(false) },
  unlock: { kicker: 'PARENTAL CONTROLS', unlocks: true, next() {} },
  play: {
    kicker: 'PARENTAL CONTROLS',
    unlocks: true,
    next: ({ player }, { item, mode }) => void player.play(item, { mode }),
  },
  program: {
    kicker: 'PARENTAL CONTROLS',
    unlocks: true,
    next: ({ player }, { descriptor }) => player.playProgramme(descriptor),
  },
}

export const pinKicker = ({ kind }: PinQuestion) => QUESTIONS[kind].kicker

export function createPins(ports: PinsPorts) {
  const { store, clock, deviceClient, deviceSession, profiles, browse } = ports
  const current = () => store.getState()
  /** The question whose PIN is being checked: a second try meanwhile would count twice. */
  let trying: PinQuestion | null = null

  function ask(pinQuestion: PinQuestion): void {
    const target = targetOf(current(), pinQuestion)
    if (target) store.setState({ pinQuestion, pinAnswer: firstAnswer(pinQuestion, target), notice: null })
    else store.setState({ panel: 'profiles', notice: CHOOSE_PROFILE })
  }

  function proceed<Question extends PinQuestion>(question: Question, profileId: string): unknown {
    const { unlocks, next } = QUESTIONS[question.kind] as unknown as Row<Question>
    store.setState({ pinQuestion: null, ...(unlocks && { unlockedProfileId: profileId }) })
    return next(ports, question, profileId)
  }

  /** Answers the line to show, or null when the viewer may go on. */
  async function createFirst(profileId: string, pin: string): Promise<string | null> {
    try {
      const deviceId = await deviceSession.get()
      if (!deviceId) return UNREACHABLE_NOTICE
      await deviceClient.setFirstPin(deviceId, profileId, pin)
      profiles.notePinSet(profileId)
      return null
    } catch (error) {
      const kind = error instanceof ControlPlaneError ? error.kind : undefined
      if (kind === 'pin-set') return 'This profile has a PIN. Change it on the site.'
      return kind === 'rejected' ? 'A PIN is four digits.' : UNREACHABLE_NOTICE
    }
  }

  async function check(profileId: string, pin: string): Promise<string | null> {
    const result = await checkPin(async () => {
      const deviceId = await deviceSession.get()
      return deviceClient.checkProfilePin(profileId, pin, deviceId ?? undefined)
    }, clock.elapsedAwake())
    if (result.kind === 'match') return null
    if (result.kind === 'notice') return result.notice
    store.setState({ pinLockedUntil: result.until })
    return ''
  }

  return {
    ask,

    async submit(pin: string): Promise<void> {
      const { pinQuestion: question, pinLockedUntil } = current()
      if (!question || !isActive(current()) || trying === question) return
      const target = targetOf(current(), question)
      if (!target) return close()
      const creates = question.kind === 'new-pin'
      if (!creates && clock.elapsedAwake() < pinLockedUntil) return
      trying = question
      // The same answer as before must empty the digits again.
      store.setState({ pinAnswer: null })
      try {
        const hasNone = !creates && !target.pinSet
        const answer = await (hasNone ? NO_PIN : creates ? createFirst(target.id, pin) : check(target.id, pin))
        // Closed meanwhile, the prompt is no longer there to go on from.
        if (current().pinQuestion !== question) return
        if (answer === null) await proceed(question, target.id)
        else store.setState({ pinAnswer: answer || null })
      } catch {
        // The PIN was right, and what came after it failed: the prompt has closed, and the settings say so.
        store.setState({ notice: UNREACHABLE_NOTICE })
      } finally {
        if (trying === question) trying = null
      }
    },

    close,

    /** The household may set the first PIN on the phone, or with a first lock elsewhere, while it is asked for here. */
    noteFirstPin(): void {
      const { pinQuestion, pinAnswer } = current()
      if (pinQuestion && pinAnswer === NO_PIN && targetOf(current(), pinQuestion)?.pinSet)
        store.setState({ pinAnswer: null })
    },

    /** Whether an item or a programme plays at once. If not, whatever has to be answered first is open now. */
    mayPlay(wanted: Wanted): boolean {
      if (!wanted.adult || mayAdult(current())) return true
      if (isKids(current())) {
        // The title's page may be older than its lock, and nothing on it plays any more.
        if (!browseHidden(current())) browse()?.closeSubpage()
        return false
      }
      if (wanted.kind === 'item') ask({ kind: 'play', item: wanted.item, mode: wanted.mode })
      else ask({ kind: 'program', descriptor: wanted.descriptor })
      return false
    },

    /** The viewer is at a locked category and wants in. */
    unlock(): void {
      if (!guarded(current()) && !adultUnlocked(current())) ask({ kind: 'unlock' })
    },
  }

  function close(): void {
    store.setState({ pinQuestion: null })
  }
}

/** Whose PIN it is. */
function targetOf(state: AppState, question: PinQuestion): Profile | null {
  if (question.kind !== 'switch') return currentProfile(state)
  return profilesOf(state).find(({ id }) => id === question.profileId) ?? null
}

// No digits match a PIN that was never set, and the tries would lock every prompt.
function firstAnswer({ kind }: PinQuestion, { pinSet }: Profile): string | null {
  return kind === 'new-pin' || pinSet ? null : NO_PIN
}

export const NOTE_FIRST_PIN = step(
  'ask for a PIN that was missing until now',
  state => [state.pinQuestion && targetOf(state, state.pinQuestion)?.pinSet],
  ({ pins }) => pins.noteFirstPin(),
)
