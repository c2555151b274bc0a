/*
 * Sets a long list, a guide that traps down and right, and a scroller with four sideways scrollers
 * inside it next to each other, with single controls below the first two. The cards overflow both
 * ways: four rows of 200 in a height of 500, five cards with gaps making 1280 in a width of 600.
 */
import { FlatList, ScrollView, TVFocusGuideView, View } from 'react-native'
import { u } from '../../../../src/ui/theme/layout'
import { at, Spot } from '../Spot'

/**
 * Far more rows than are mounted at once. Each takes 100 with its margin, so six fill the list,
 * eight are drawn at first, and a window of three list heights keeps about eighteen.
 */
const rows = Array.from({ length: 300 }, (_, index) => `row ${index + 1}`)

/** A long list beside controls that a fast scroll must not fall into, a trap, and a scroller in a scroller. */
export function Lists() {
  return (
    <View style={{ flex: 1 }}>
      <FlatList
        style={at(40, 40, 360, 600)}
        data={rows}
        keyExtractor={row => row}
        initialNumToRender={8}
        windowSize={3}
        renderItem={({ item }) => (
          <Spot name={item} hasTVPreferredFocus={item === 'row 1'} style={{ height: u(90), marginBottom: u(10) }} />
        )}
      />
      <Spot name="under the list" at={at(40, 800)} />
      <TVFocusGuideView trapFocusDown trapFocusRight style={at(460, 40, 300, 400)}>
        <Spot name="trapped 1" at={at(20, 20)} />
        <Spot name="trapped 2" at={at(20, 160)} />
      </TVFocusGuideView>
      <Spot name="under the trap" at={at(480, 500)} />
      <ScrollView style={at(820, 40, 600, 500)}>
        {['a', 'b', 'c', 'd'].map(row => (
          <ScrollView key={row} horizontal contentContainerStyle={{ gap: u(20) }}>
            {[1, 2, 3, 4, 5].map(card => (
              <Spot key={card} name={`${row}${card}`} style={{ width: u(240), height: u(180), marginBottom: u(20) }} />
            ))}
          </ScrollView>
        ))}
      </ScrollView>
    </View>
  )
}
