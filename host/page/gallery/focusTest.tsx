// A page of awkward corners for the remote: nested guides, traps, long lists, controls that vanish, text entry. People
// switch the scenes with the digits; tests open one by its name behind the #. Everything that happens is written down on
// the right, in order.

import { type ComponentType, useState, useSyncExternalStore } from 'react'
import { AppRegistry, BackHandler, Keyboard, StyleSheet, Text, TVEventHandler, View } from 'react-native'
import { u } from '../../../src/ui/theme/layout'
import { clearLog, logLines, onLog, tell } from './log'

type Scene = { name: string; Content: ComponentType }

const scenes: Scene[] = Object.entries(
  import.meta.glob<Record<string, ComponentType>>('./scenes/*.tsx', { eager: true }),
).flatMap(([path, parts]) => {
  // './scenes/Lists.tsx' gives "Lists", and the file must export a component of just that name. A
  // file without one is left out and takes no digit.
  const name = path.slice('./scenes/'.length, -'.tsx'.length)
  const Content = parts[name]
  return Content ? [{ name, Content }] : []
})

function FocusTest() {
  // "#Lists" opens Lists. An empty or unknown hash falls back to the first scene.
  const [shown, setShown] = useState(() => scenes.find(each => each.name === location.hash.slice(1)) ?? scenes[0])
  // The initializer runs once, during the first draw, so the listeners are in place before a scene
  // mounts. In an effect they would come too late for what a scene does in its own effects, which
  // run first.
  const [heard] = useState(() => {
    TVEventHandler.addListener(({ eventType, eventKeyAction }) => {
      tell(`${eventType}/${eventKeyAction}`)
      // "3" picks scenes[2]. A name such as "up" turns into NaN and picks nothing.
      const chosen = eventKeyAction === 1 && scenes[Number(eventType) - 1]
      if (chosen) {
        // Comes after the digit itself was told, so the new scene starts with an empty log.
        clearLog()
        setShown(chosen)
      }
    })
    BackHandler.addEventListener('hardwareBackPress', () => {
      tell('back')
      // Marks the press as handled, or the system would leave the app.
      return true
    })
    Keyboard.addListener('keyboardDidShow', () => tell('keyboard shown'))
    Keyboard.addListener('keyboardDidHide', () => tell('keyboard hidden'))
    return true
  })
  return (
    <View style={styles.page}>
      <View style={styles.scene}>{heard && shown && <shown.Content key={shown.name} />}</View>
      <View style={styles.side}>
        <Text style={styles.title}>
          {scenes.map((each, index) => `${index + 1} ${each.name}${each === shown ? ' ◂' : ''}`).join('\n')}
        </Text>
        <Log />
      </View>
    </View>
  )
}

function Log() {
  // The log swaps in a new array for each line, which is how React notices a change. Cut the list
  // while drawing, not in the snapshot, as a fresh array from each call would never settle.
  const lines = useSyncExternalStore(onLog, logLines)
  return <Text style={styles.log}>{lines.slice(-28).join('\n')}</Text>
}

const styles = StyleSheet.create({
  page: { flex: 1, flexDirection: 'row', backgroundColor: '#14110f' },
  scene: { flex: 1 },
  side: { width: u(400), padding: u(24), gap: u(24), backgroundColor: '#1f1b18' },
  title: { color: '#f4efe6', fontSize: u(22), lineHeight: u(32) },
  log: { color: '#b9aea0', fontSize: u(18), lineHeight: u(25) },
})

AppRegistry.registerComponent('Player', () => FocusTest)
