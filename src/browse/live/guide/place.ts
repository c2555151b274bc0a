// Where the viewer is in the guide, in a store of its own: a step through a channel's programmes redraws that row alone.

import { createContext, useContext, useEffect, useRef, useState, useSyncExternalStore } from 'react'
import { useTVEventHandler } from 'react-native'
import { elapsed } from '../../../platform/elapsed'
import { pressEnded } from '../../../ui/glass/keyEvents'
import { useStableCallbacks } from '../../../ui/useStableCallbacks'
import { useBrowseFocus } from '../../focus/context'
import { isChannelKey } from '../../keys'
import { GUIDE_AT_NOW, type GuidePlace } from './scrub'

export type GuidePlaces = ReturnType<typeof createGuidePlaces>

export function createGuidePlaces() {
  let place = GUIDE_AT_NOW
  const listeners = new Set<() => void>()
  const set = (next: GuidePlace) => {
    if (next.offset === place.offset && next.scrubbed === place.scrubbed) return
    place = next
    for (const listener of listeners) listener()
  }
  return {
    get: () => place,
    set,
    subscribe(listener: () => void): () => void {
      listeners.add(listener)
      return () => void listeners.delete(listener)
    },
    /** Answers whether the guide was anywhere else. */
    backToNow(): boolean {
      const wasAway = place.offset > 0 || place.scrubbed !== null
      set(GUIDE_AT_NOW)
      return wasAway
    },
  }
}

const PlacesContext = createContext<GuidePlaces>(createGuidePlaces())
export const GuidePlacesProvider = PlacesContext.Provider

export const useGuidePlaces = () => useContext(PlacesContext)

/** What `select` makes of the place. Only a change of the result redraws. */
export function useGuidePlace<Value>(select: (place: GuidePlace) => Value): Value {
  const places = useGuidePlaces()
  return useSyncExternalStore(places.subscribe, () => select(places.get()))
}

/** Focus is just arriving among the channels: the same press must not move the guide as well. */
const ARRIVAL_MS = 280

/** Left and Right on a channel. They act when released, as the focus has moved by then if it was going to. */
export function useGuideKeys(isOn: boolean, scrub: (key: 'left' | 'right') => void): void {
  const { mirror } = useBrowseFocus()
  const [arrival] = useState({ at: Number.NEGATIVE_INFINITY, startedOutside: false })
  const was = useRef(isChannelKey(mirror.get()))
  useEffect(
    () =>
      mirror.subscribe(() => {
        const isThere = isChannelKey(mirror.get())
        if (isThere && !was.current) arrival.at = elapsed()
        was.current = isThere
      }),
    [mirror, arrival],
  )
  const calls = useStableCallbacks({ scrub })
  useTVEventHandler(event => {
    const { eventType: key } = event
    if (!isOn || (key !== 'left' && key !== 'right')) return
    const isThere = isChannelKey(mirror.get())
    if (!pressEnded(event)) {
      if (key === 'right') arrival.startedOutside = !isThere
      return
    }
    if (key === 'right') {
      const { startedOutside, at } = arrival
      arrival.startedOutside = false
      if (startedOutside || elapsed() - at < ARRIVAL_MS) return
    }
    if (isThere) calls.scrub(key)
  })
}
