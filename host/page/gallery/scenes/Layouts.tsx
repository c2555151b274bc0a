import { useState } from 'react'
import { View } from 'react-native'
import { u } from '../../../../src/ui/theme/layout'
import { tell } from '../log'
import { at, Spot } from '../Spot'

/**
 * The unit of all heights here, so positions come out as whole lines.
 */
const LINE = u(30)
/**
 * The lines to expect are 1, 0, 5, 0 and, in a box ten lines high, 9.
 */
const CHANGES = ['shorter', 'gone', 'apart', 'swapped', 'at the end']

/** A view that keeps its size and tells where it stands, while something about its neighbour or their box changes. */
export function Layouts() {
  const [change, setChange] = useState<string>()
  const neighbour = change !== 'gone' && (
    <View key="neighbour" style={change === 'apart' && { marginBottom: 2 * LINE }}>
      <View style={{ height: change === 'shorter' ? LINE : 3 * LINE, backgroundColor: '#5c5148' }} />
    </View>
  )
  // The key lets React move this view when the order is swapped, instead of making a new one.
  const told = (
    <View
      key="told"
      style={{ height: LINE, backgroundColor: '#b9aea0' }}
      onLayout={({ nativeEvent }) => tell(`at line ${Math.round(nativeEvent.layout.y / LINE)}`)}
    />
  )
  return (
    <View style={{ flex: 1 }}>
      {CHANGES.map((name, index) => (
        <Spot key={name} name={name} at={at(40, 40 + index * 140)} onPress={() => setChange(name)} />
      ))}
      <View style={[at(500, 40, 300, 300), change === 'at the end' && { justifyContent: 'flex-end' }]}>
        {change === 'swapped' ? [told, neighbour] : [neighbour, told]}
      </View>
    </View>
  )
}
