// The household's viewers on this TV: choosing, adding and changing them. They are kept at the control plane.

import type { DeviceClient, NewProfile, Profile, ProfileChanges } from '../../device/client'
import { deviceWords } from '../../household/deviceWords'
import type { Clock } from '../ports'
import type { AppStore } from '../state/appState'
import { isActive, profilesOf } from '../state/derived/device'
import { controlledView, isFromLibrary } from '../state/derived/shown'
import { currentProfile, guarded, isKids } from '../state/derived/viewer'
import { NOTHING_OPEN } from '../state/open'
import type { PinQuestion } from '../state/pins'
import { step } from '../step'
import type { Pairing } from './pairing'
import { stillAllowed } from './stillAllowed'

/** The screen is covered by then, so that the work of the change can't be seen. */
const COVERED_MS = 50

export type ProfilesPorts = {
  store: AppStore
  clock: Clock
  deviceClient: Pick<DeviceClient, 'saveProfile' | 'editProfile'>
  deviceSession: { get(): Promise<string | null> }
  currentProfile: { set(id: string): Promise<void> }
  pairing: Pick<Pairing, 'changeProfiles'>
  askPin(question: PinQuestion): void
  player: { stop(): void }
}

export function createProfiles(ports: ProfilesPorts) {
  const { store, clock, deviceClient, deviceSession, pairing, player, askPin } = ports
  const current = () => store.getState()

  async function deviceId(): Promise<string> {
    const id = await deviceSession.get()
    if (!id) throw new Error(`${deviceWords.ThisDevice} is not paired.`)
    return id
  }

  function merge(saved: Profile): Profile {
    pairing.changeProfiles(profiles =>
      profiles.some(({ id }) => id === saved.id)
        ? profiles.map(profile => (profile.id === saved.id ? saved : profile))
        : [...profiles, saved],
    )
    return saved
  }

  function switchTo(profileId: string): void {
    ports.currentProfile.set(profileId).catch(ignored)
    if (profileId === current().profileId) {
      store.setState({ panel: null, notice: null })
      return
    }
    const profileSwitch = { profileId, startedAt: clock.elapsed() }
    store.setState({ profileSwitch })
    clock.after(COVERED_MS, () => {
      // The household may have left, or removed the viewer, in the meantime.
      if (current().profileSwitch === profileSwitch) store.setState({ profileId, panel: null, notice: null })
    })
  }

  /** Stops what plays if the viewer could not have started it. */
  async function endForbidden(): Promise<void> {
    const { playingItem } = current()
    if (!playingItem || !isActive(current())) return
    const allowed = await stillAllowed(current(), [playingItem])
    const { playback, playingItem: stillPlaying } = current()
    if (playback.status === 'playing' && stillPlaying === playingItem && allowed.length === 0) player.stop()
  }

  return {
    switchTo,

    /** A face was chosen. */
    select(profileId: string): void {
      const state = current()
      const profile = profilesOf(state).find(({ id }) => id === profileId)
      if (!profile) return
      const asksNothing = !profile.pinSet || profile.pinAsk === 'locked' || state.unlockedProfileId === profileId
      if (asksNothing) switchTo(profileId)
      else askPin({ kind: 'switch', profileId })
    },

    async add(values: NewProfile): Promise<{ id: string }> {
      const { id } = merge(await deviceClient.saveProfile(await deviceId(), values))
      return { id }
    },

    async edit(profileId: string, changes: ProfileChanges): Promise<void> {
      merge(await deviceClient.editProfile(await deviceId(), profileId, changes))
    },

    notePinSet(profileId: string): void {
      pairing.changeProfiles(profiles =>
        profiles.map(profile => (profile.id === profileId ? { ...profile, pinSet: true } : profile)),
      )
    },

    endSwitch: () => store.setState({ profileSwitch: null }),

    /** What was open or playing for the last viewer is not for this one. */
    endForFormer(): void {
      const { profileSwitch } = current()
      const isSwitched = profileSwitch?.profileId === currentProfile(current())?.id
      store.setState({
        ...NOTHING_OPEN,
        ...(isSwitched && { profileSwitch }),
        // Among adults the PIN is asked once. A child must not go back to the parent who handed over.
        ...(isKids(current()) && { unlockedProfileId: null }),
      })
      // The household's own films and channels are not for a child before they were looked through.
      const { playingItem } = current()
      if (isKids(current()) && playingItem && isFromLibrary(playingItem.descriptor.url)) player.stop()
      else void endForbidden()
    },

    endForbidden,
  }
}

export type Profiles = ReturnType<typeof createProfiles>

export const END_FOR_FORMER_VIEWER = step(
  'end what was open for another viewer',
  state => [currentProfile(state)?.id, isKids(state)],
  ({ profiles }) => profiles.endForFormer(),
)

export const END_WHAT_WAS_LOCKED = step(
  'end what another television locked',
  // What starts is looked at too: a page may have been open since before its category was hidden.
  state => [controlledView(state), state.dvr.lockedRecordings, state.playingItem].map(value => guarded(state) && value),
  ({ store, profiles, multiview }) => {
    // Whoever isn't guarded was asked for the PIN, or watched before the lock, and may see it to its end.
    if (!guarded(store.getState())) return
    void profiles.endForbidden()
    void multiview.endForbidden()
  },
)

function ignored(): void {}
