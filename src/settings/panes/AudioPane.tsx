/*
 * Offers the audio languages as one or more bars of choices. The choices carry ids, and the id
 * AUTO stands for having no set language: null coming in is shown as AUTO, and choosing AUTO
 * reports null.
 */
import { StyleSheet, View } from 'react-native'
import { LensBar } from '../../ui/glass/LensBar'
import { Panel } from '../../ui/rows/Panel'
import { PaneText } from '../../ui/rows/PaneText'
import { u } from '../../ui/theme/layout'
import { AUTO, type AudioSection, audioBars } from './audio'
import type { PaneProps } from './pane'

/**
 * Every bar gets the same chosen id and the same ref. A bar is keyed by the id of its first
 * choice, so those must differ between bars.
 */
export function AudioPane({ language, onChoose, firstRef }: AudioSection & PaneProps) {
  return (
    <Panel>
      <View style={styles.block}>
        <PaneText kind="heading">Audio language</PaneText>
        <PaneText>Movies, shows and channels start in this language when they have it.</PaneText>
        <View style={styles.bars}>
          {audioBars(language).map(bar => (
            <LensBar
              key={bar[0]?.id}
              choices={bar}
              chosen={language ?? AUTO}
              chosenRef={firstRef}
              onChoose={id => onChoose(id === AUTO ? null : id)}
            />
          ))}
        </View>
      </View>
    </Panel>
  )
}

const styles = StyleSheet.create({
  block: { paddingHorizontal: u(28), paddingBottom: u(24), gap: u(6) },
  bars: { marginTop: u(16), gap: u(12) },
})
