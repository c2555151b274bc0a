/*
 * Shows the face of the profile being changed to until its switch is done. The outer component
 * finds the change and its profile in the store; the inner one runs a clock and lets
 * profileSwitchReady weigh the time passed against what has loaded.
 */
import { useEffect, useState } from 'react'
import { useStore } from 'zustand'
import { useShallow } from 'zustand/react/shallow'
import type { Profile } from '../../../device/client'
import { ProfileSwitch } from '../../../device/profiles/ProfileSwitch'
import { elapsed } from '../../../platform/elapsed'
import type { Root } from '../../root'
import { profileSwitchReady } from '../../startup/profileSwitchReady'
import { profilesOf } from '../../state/derived/device'
import { mediaUse } from '../../state/derived/media'

const TICK_MS = 250

export function ProfileSwitchLayer({ root }: { root: Root }) {
  const change = useStore(root.store, state => state.profileSwitch)
  // The new viewer's face: the television is still the last one's when this shows.
  const profile = useStore(root.store, state =>
    profilesOf(state).find(({ id }) => id === state.profileSwitch?.profileId),
  )
  // The key starts a new Switch, with a new clock, when the change goes to another profile.
  return change && profile && <Switch key={profile.id} root={root} profile={profile} startedAt={change.startedAt} />
}

function Switch({ root, profile, startedAt }: { root: Root; profile: Profile; startedAt: number }) {
  const [now, setNow] = useState(elapsed)
  // The store doesn't tell of passing time, so the timer redraws this four times a second;
  // readiness that rests on time is noticed up to 250 ms late.
  useEffect(() => {
    const timer = setInterval(() => setNow(elapsed()), TICK_MS)
    return () => clearInterval(timer)
  }, [])
  const awaited = useStore(
    root.store,
    useShallow(state => ({
      needsMedia: mediaUse(state).load,
      mediaLoaded: state.mediaCatalog !== null,
      lineupRead: state.lineupRead,
    })),
  )
  // A change begun again for the same profile keeps the old clock until its next tick: now 1000
  // and startedAt 1100 would give -100, which counts as 0.
  const { ready, caption } = profileSwitchReady({ ...awaited, elapsedMs: Math.max(0, now - startedAt) })
  return (
    <ProfileSwitch
      name={profile.name}
      colour={profile.colour ?? null}
      caption={caption}
      ready={ready}
      onDone={root.profiles.endSwitch}
    />
  )
}
