import { useEffect, useRef, useState } from 'react'
import { BackHandler, StyleSheet, useTVEventHandler, View } from 'react-native'
import { useStore } from 'zustand'
import { handleKey } from './input/keys'
import { createRoot, type Root } from './root'
import { Screens } from './routing/Screens'
import { type Screen, screenFor } from './routing/screen'
import { createServices } from './services'
import { STEPS } from './steps'

const services = createServices()

export function App() {
  const [root] = useState(() => createRoot(services))
  const screen = useScreen(root)
  useTVEventHandler(event => handleKey(root, event))
  useEffect(() => {
    const subscription = BackHandler.addEventListener('hardwareBackPress', root.back)
    return () => subscription.remove()
  }, [root])
  return (
    <View style={styles.stage}>
      <Steps root={root} />
      <Screens root={root} screen={screen} />
    </View>
  )
}

function useScreen(root: Root): Screen {
  const shown = useRef<Screen>('startup')
  return useStore(root.store, state => {
    shown.current = screenFor(state, shown.current)
    return shown.current
  })
}

/** Draws nothing, so that a change that only a step follows redraws nothing. */
function Steps({ root }: { root: Root }) {
  const state = useStore(root.store)
  for (const step of STEPS) {
    // biome-ignore lint/correctness/useHookAtTopLevel: the table never changes, so neither does the order of the hooks.
    // biome-ignore lint/correctness/useExhaustiveDependencies: each step names what it follows.
    useEffect(() => step.run(root), step.watch(state))
  }
  return null
}

const styles = StyleSheet.create({ stage: { flex: 1 } })
