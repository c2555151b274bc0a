// What React Native offers of the system around the app.

import { useEffect } from 'react'
import { nativeModules } from '../native'
import { appState } from '../remote/appState'
import type { TVKeyEvent } from '../remote/keys'
import { leaveApp } from '../remote/leaveApp'
import { onBack, onKey } from '../remote/listeners'
import { typing } from '../remote/typing'
import { stage } from '../stage'

type Subscription = { remove(): void }

export const AppState = {
  // A getter, so that each read asks `appState` anew. A plain field would keep the state from when
  // the module loaded.
  get currentState() {
    return appState.current()
  },
  isAvailable: true,
  addEventListener(event: string, listener: (status: string) => void): Subscription {
    // A listener for another event is dropped, yet the caller still gets a subscription that it
    // can remove.
    return { remove: event === 'change' ? appState.onChange(listener) : () => {} }
  },
}

export const BackHandler = {
  exitApp: leaveApp,
  addEventListener(_event: 'hardwareBackPress', listener: () => boolean | null | undefined): Subscription {
    return { remove: onBack(listener) }
  },
}

export const TVEventHandler = {
  addListener: (listener: (event: TVKeyEvent) => void): Subscription => ({ remove: onKey(listener) }),
}

export function useTVEventHandler(listener: (event: TVKeyEvent) => void): void {
  // What `onKey` returns becomes the effect's cleanup, so unmounting takes the listener off. A
  // function made anew at each render is taken off and put on again each time.
  useEffect(() => onKey(listener), [listener])
}

// Switches of another make of TV; Android TV has nothing behind them either.
export const TVEventControl = {
  enableTVMenuKey() {},
  disableTVMenuKey() {},
  enableTVPanGesture() {},
  disableTVPanGesture() {},
  enableGestureHandlersCancelTouches() {},
  disableGestureHandlersCancelTouches() {},
}

export const Keyboard = {
  addListener: typing.on,
  removeAllListeners: typing.forget,
  dismiss: typing.dismiss,
  isVisible: typing.isOpen,
  metrics: () => undefined,
  scheduleLayoutAnimation() {},
}

/** The stage is the screen, and keeps the size that it had at the start. */
export const Dimensions = {
  get: (_which: 'window' | 'screen') => stage,
  // The size does not change, so the listener is not kept and there is nothing to remove.
  addEventListener: (): Subscription => ({ remove() {} }),
}

export const useWindowDimensions = () => stage

export const NativeModules: Record<string, unknown> = nativeModules

export const TurboModuleRegistry = {
  get: (name: string) => NativeModules[name] ?? null,
  // Throws where `get` answers null, for callers that cannot do without the module.
  getEnforcing(name: string) {
    const found = NativeModules[name]
    if (!found) throw new Error(`The native module ${name} is missing.`)
    return found
  },
}

export const Platform = {
  OS: 'android',
  Version: 34,
  isTV: true,
  isTVOS: false,
  isTesting: false,
  constants: {},
  // A choice that is null or undefined falls through to the next, while 0 or an empty text counts.
  // `{ ios: 1, default: 2 }` gives 2.
  select: (choices: Record<string, unknown>) => choices.android ?? choices.native ?? choices.default,
}

export const InteractionManager = {
  runAfterInteractions(task?: (() => unknown) | { gen(): unknown }) {
    let timer = 0
    const done = new Promise<void>(resolve => {
      // The promise runs this function at once, so `timer` is set before the handle is returned
      // and `cancel` has the right number. A promise that the task returns is not waited for.
      timer = requestIdleCallback(() => {
        if (typeof task === 'function') task()
        else task?.gen()
        resolve()
      })
    })
    // biome-ignore lint/suspicious/noThenProperty: React Native's handle can be awaited.
    return { then: done.then.bind(done), done: done.then.bind(done), cancel: () => cancelIdleCallback(timer) }
  },
  // Handles hold nothing back here: tasks wait for an idle moment alone, so one number does for
  // all.
  createInteractionHandle: () => 0,
  clearInteractionHandle() {},
}
