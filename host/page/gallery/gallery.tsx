// Every control of the kit, to look at and to try with the remote.

import { type ComponentType, useState } from 'react'
import { AppRegistry, ScrollView, StyleSheet, TVFocusGuideView, View } from 'react-native'
import { GlassPressable } from '../../../src/ui/glass/GlassPressable'
import { useTheme } from '../../../src/ui/theme/BrandContext'
import { BrandText } from '../../../src/ui/theme/BrandText'
import { font } from '../../../src/ui/theme/fonts'
import { u } from '../../../src/ui/theme/layout'

type Section = { name: string; Content: ComponentType }

/** Each file shows one family of controls by the component that it is named after. */
const sections: Section[] = Object.entries(
  import.meta.glob<Record<string, ComponentType>>('./sections/*.tsx', { eager: true }),
).flatMap(([path, parts]) => {
  const name = path.slice('./sections/'.length, -'.tsx'.length)
  const Content = parts[name]
  return Content ? [{ name, Content }] : []
})

function Gallery() {
  const { stage, ivory } = useTheme()
  // A section's name behind the # opens it, for a picture of just that one.
  const [shown, setShown] = useState(sections.find(each => each.name === location.hash.slice(1)) ?? sections[0])
  return (
    <View style={[styles.page, { backgroundColor: stage }]}>
      <TVFocusGuideView autoFocus style={styles.rail}>
        {sections.map(section => (
          <GlassPressable
            key={section.name}
            tone="wash"
            held={section === shown}
            hasTVPreferredFocus={section === shown}
            style={styles.choice}
            onPress={() => setShown(section)}
          >
            <BrandText style={[styles.label, { color: ivory }]}>{section.name}</BrandText>
          </GlassPressable>
        ))}
      </TVFocusGuideView>
      <TVFocusGuideView autoFocus style={styles.content}>
        <ScrollView contentContainerStyle={styles.section}>{shown && <shown.Content key={shown.name} />}</ScrollView>
      </TVFocusGuideView>
    </View>
  )
}

const styles = StyleSheet.create({
  page: { flex: 1, flexDirection: 'row' },
  rail: { width: u(300), padding: u(32), gap: u(8) },
  choice: { paddingHorizontal: u(24), paddingVertical: u(16), borderRadius: u(12) },
  label: { fontFamily: font.medium, fontSize: u(26) },
  content: { flex: 1 },
  section: { padding: u(48) },
})

AppRegistry.registerComponent('Player', () => Gallery)
