// The screen on which a household connects a media server, or chooses what is shown of one that it has.

import { type ReactNode, type RefObject, useEffect, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useStore } from 'zustand'
import { elapsed } from '../../platform/elapsed'
import { BrandMark } from '../../ui/brand/BrandMark'
import { PoweredByKavri } from '../../ui/brand/PoweredByKavri'
import { useTheme } from '../../ui/theme/BrandContext'
import { u } from '../../ui/theme/layout'
import { useFirstFocus } from '../../ui/useFirstFocus'
import { useStableCallbacks } from '../../ui/useStableCallbacks'
import { waitByTimer } from '../request'
import { ChooseStep } from './ChooseStep'
import { CodeStep } from './CodeStep'
import { ConnectedStep } from './ConnectedStep'
import { FieldStep } from './FieldStep'
import { LibrariesStep } from './LibrariesStep'
import { MethodStep } from './MethodStep'
import { PlexPickStep } from './PlexPickStep'
import { type AddServerPorts, type AddServerSession, createAddServerSession } from './session'
import type { AddServerState } from './steps'

/**
 * The screen supplies wait and elapsed itself, so an owner passes only the other ports and
 * registerBack.
 */
export type AddMediaServerProps = Omit<AddServerPorts, 'wait' | 'elapsed'> & {
  /** What Back does; null leaves it to the owner, who closes the screen. */
  registerBack(handler: (() => void) | null): void
}

/** Another `start` is another visit: its owner gives it a key of its own. */
export function AddMediaServer({ client, choice, start, onClose, onConnected, registerBack }: AddMediaServerProps) {
  const { stage } = useTheme()
  // The session holds on to these for the whole visit, and the Back effect depends on them. A new
  // object on each render would register Back again each time.
  const callbacks = useStableCallbacks({ onClose, onConnected, registerBack })
  // React keeps the session made at the first render, so a later change of client, choice or start
  // doesn't reach it.
  const [session] = useState(() =>
    createAddServerSession({ client, choice, start, ...callbacks, wait: waitByTimer, elapsed }),
  )
  const state = useStore(session.state)
  // The session opens after mounting and ends on unmount. React calls end as a plain function, so
  // it can't rely on being called on the session.
  useEffect(() => {
    session.open()
    return session.end
  }, [session])

  const isFirst = state.step.kind === 'choose'
  // The first step registers null, which leaves Back to the owner; later steps register
  // session.back. The cleanup runs before each new registration and on unmount, so the owner isn't
  // left holding the handler of a closed screen.
  useEffect(() => {
    callbacks.registerBack(isFirst ? null : session.back)
    return () => callbacks.registerBack(null)
  }, [callbacks, session, isFirst])

  const { first, onFocus } = useFirstFocus(landingOf(state))
  return (
    <View style={[styles.screen, { backgroundColor: stage }]} onFocus={onFocus}>
      <View style={styles.brand}>
        <BrandMark />
      </View>
      {stepOf(session, state, first)}
      <View style={styles.powered}>
        <PoweredByKavri />
      </View>
    </View>
  )
}

/** Changes whenever the control that had the focus may have gone. */
function landingOf({ step, error }: AddServerState): string {
  // Try again exists only while a code step has an error. When one appears, 'plex false false'
  // becomes 'plex true false'.
  const hasRetry = (step.kind === 'plex' || step.kind === 'quick') && error !== null
  // Until the libraries arrive there is no row to land on, so their arrival has to change the
  // string too.
  const hasList = step.kind === 'libraries' && step.libraries !== null
  return `${step.kind} ${hasRetry} ${hasList}`
}

function stepOf(session: AddServerSession, state: AddServerState, landing: RefObject<View | null>): ReactNode {
  const { step } = state
  // The step is passed apart from the state, because inside a case its exact kind is known, which
  // state.step would lose.
  const shared = { session, state, landing }
  switch (step.kind) {
    case 'choose':
      return <ChooseStep {...shared} step={step} />
    case 'plex':
    case 'quick':
      // Both kinds use the same component in the same place. The key makes React mount a new one
      // when the kind changes instead of reusing the old.
      return <CodeStep key={step.kind} {...shared} step={step} />
    case 'plex-pick':
      return <PlexPickStep {...shared} step={step} />
    case 'address':
    case 'username':
    case 'password':
      // Without the key, going from username to password would keep the same mounted field, along
      // with any state the input holds.
      return <FieldStep key={step.kind} {...shared} step={step} />
    case 'method':
      return <MethodStep {...shared} step={step} />
    case 'libraries':
      return <LibrariesStep {...shared} step={step} />
    case 'connected':
      return <ConnectedStep {...shared} step={step} />
  }
}

const styles = StyleSheet.create({
  screen: { ...StyleSheet.absoluteFill },
  brand: { position: 'absolute', left: u(120), top: u(72) },
  powered: { position: 'absolute', left: u(120), bottom: u(56) },
})
