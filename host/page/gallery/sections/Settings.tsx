/*
 * Shows a switch row in its working, off and locked forms, two choice bars and a row of monograms.
 * The working switch and both bars keep their values in local state and get them back as props, so
 * a press is seen at once and nothing is stored beyond this component.
 */
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { ChoiceBar } from '../../../../src/ui/rows/ChoiceBar'
import { Monogram } from '../../../../src/ui/rows/Monogram'
import { Panel } from '../../../../src/ui/rows/Panel'
import { SwitchRow } from '../../../../src/ui/rows/SwitchRow'
import { u } from '../../../../src/ui/theme/layout'

const COUNTS = [8, 16, 24].map(id => ({ id, label: String(id) }))
/**
 * The label doubles as id, so the labels must differ from one another. The counts above keep
 * numeric ids, which lets setCount take the chosen id directly.
 */
const ORDERS = ['By name', 'As the provider lists them', 'Newest first'].map(label => ({ id: label, label }))

/** The controls that every pane of the settings is made of. */
export function Settings() {
  const [on, setOn] = useState(true)
  const [count, setCount] = useState(16)
  const [order, setOrder] = useState('')
  return (
    <View style={styles.section}>
      <Panel>
        <SwitchRow label="Scores" hint="Of the games that are on now" on={on} onPress={() => setOn(!on)} />
        <SwitchRow label="Without a game there is nothing to switch" on={false} off />
        <SwitchRow label="Set by somebody else" hint="It says so, and does nothing" on locked />
      </Panel>
      <ChoiceBar label="How many channels" choices={COUNTS} chosen={count} onChoose={setCount} />
      <ChoiceBar label="Order" choices={ORDERS} chosen={order} onChoose={setOrder} />
      <View style={styles.tiles}>
        {['television.example:8080', 'UK: Plex in the attic', 'Playlist'].map(name => (
          <Monogram key={name} name={name} />
        ))}
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  section: { width: u(1160), gap: u(24) },
  tiles: { flexDirection: 'row', gap: u(24) },
})
