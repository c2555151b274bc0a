// Every control of the kit, to look at and to try with the remote. An address such as
// /gallery?mode=light&fonts=classic#Buttons opens one section in one look, for a picture of just that. With "whole" among
// them the section has the screen to itself.

import { type ComponentType, type ReactNode, type Ref, useEffect, useMemo, useRef, useState } from 'react'
import { AppRegistry, BackHandler, ScrollView, StyleSheet, TVFocusGuideView, View } from 'react-native'
import { GlassPressable } from '../../../src/ui/glass/GlassPressable'
import { BrandProvider, useTheme } from '../../../src/ui/theme/BrandContext'
import { BrandText } from '../../../src/ui/theme/BrandText'
import { brandLook } from '../../../src/ui/theme/brandLook'
import { font } from '../../../src/ui/theme/fonts'
import { u } from '../../../src/ui/theme/layout'

type Section = { name: string; Content: ComponentType }

/** Each file shows one family of controls by the component that it is named after. */
const sections: Section[] = Object.entries(
  import.meta.glob<Record<string, ComponentType>>('./sections/*.tsx', { eager: true }),
).flatMap(([path, parts]) => {
  // './sections/Buttons.tsx' gives "Buttons". Only an export of that same name makes a section, so
  // helpers exported beside it are ignored.
  const name = path.slice('./sections/'.length, -'.tsx'.length)
  const Content = parts[name]
  return Content ? [{ name, Content }] : []
})

const MODES = ['dark', 'light']
const FONTS = ['cinematic', 'modern', 'classic']
/**
 * Read once as the page loads. The choices made later live in state and are not written back to
 * the address.
 */
const asked = new URLSearchParams(location.search)

function Gallery() {
  const [shown, setShown] = useState(sections.find(each => each.name === location.hash.slice(1)) ?? sections[0])
  // Taken from the address unchecked. A value that is not in MODES stays until the Palette control
  // is pressed, which then goes to the first mode.
  const [themeMode, setMode] = useState(asked.get('mode') ?? 'dark')
  const [fontSet, setFonts] = useState(asked.get('fonts') ?? 'cinematic')
  // Holds the choice of the section shown. The ref moves along with `shown`, so Back returns to
  // the choice that opened the section.
  const list = useRef<View>(null)
  // A ref, not state: the Back handler is registered once and must read the latest value, and a
  // change needs no redraw. It starts true because the preferred choice in the list takes the
  // focus first.
  const inList = useRef(true)
  useEffect(() => {
    // The way out of a section that keeps the arrows to itself.
    const subscription = BackHandler.addEventListener('hardwareBackPress', () => {
      // Inside the list Back is passed on, and without another handler it leaves the app. With
      // "whole" there is no list to change the flag, so it stays true and Back is passed on there
      // too.
      if (inList.current) return false
      list.current?.requestTVFocus()
      return true
    })
    return () => subscription.remove()
  }, [])
  // The same look object is kept until the mode or the fonts change, so a mere change of section
  // does not redraw all that reads the look.
  const look = useMemo(() => brandLook({ themeMode, fontSet }), [themeMode, fontSet])
  // Only the presence of the parameter counts, not its value.
  if (shown && asked.has('whole')) {
    return (
      <BrandProvider look={look}>
        <Page>
          <View style={styles.content}>
            <shown.Content />
          </View>
        </Page>
      </BrandProvider>
    )
  }
  return (
    <BrandProvider look={look}>
      <Page>
        <TVFocusGuideView
          autoFocus
          style={styles.rail}
          onFocus={() => {
            // Focus events rise from the choices to this guide. A move between two choices sends a
            // blur and then a focus, so the flag ends up true again.
            inList.current = true
          }}
          onBlur={() => {
            inList.current = false
          }}
        >
          <ScrollView showsVerticalScrollIndicator={false} contentContainerStyle={styles.choices}>
            {sections.map(section => (
              <Choice
                key={section.name}
                ref={section === shown ? list : undefined}
                label={section.name}
                held={section === shown}
                preferred={section === shown}
                onPress={() => setShown(section)}
              />
            ))}
            <View style={styles.looks}>
              <Choice label={`Palette: ${themeMode}`} onPress={() => setMode(after(themeMode, MODES))} />
              <Choice label={`Fonts: ${fontSet}`} onPress={() => setFonts(after(fontSet, FONTS))} />
            </View>
          </ScrollView>
        </TVFocusGuideView>
        <TVFocusGuideView autoFocus style={styles.content}>
          <ScrollView style={styles.window} contentContainerStyle={styles.section}>
            {shown && <shown.Content key={shown.name} />}
          </ScrollView>
        </TVFocusGuideView>
      </Page>
    </BrandProvider>
  )
}

/**
 * A component of its own because `useTheme` has to be called below BrandProvider, and Gallery is
 * what draws the provider.
 */
function Page({ children }: { children: ReactNode }) {
  return <View style={[styles.page, { backgroundColor: useTheme().stage }]}>{children}</View>
}

type ChoiceProps = { ref?: Ref<View>; label: string; held?: boolean; preferred?: boolean; onPress(): void }

/**
 * `held` marks the section shown and `preferred` asks for the focus. The choices for palette and
 * fonts pass neither, so they never draw the focus to themselves.
 */
function Choice({ ref, label, held, preferred, onPress }: ChoiceProps) {
  return (
    <GlassPressable
      ref={ref}
      tone="wash"
      held={held}
      hasTVPreferredFocus={preferred}
      style={styles.choice}
      onPress={onPress}
    >
      <BrandText style={[styles.label, { color: useTheme().ivory }]}>{label}</BrandText>
    </GlassPressable>
  )
}

/**
 * The next value, going round at the end: "classic" is at 2 of 3, and (2 + 1) % 3 leads back to
 * "cinematic". An unknown value has index -1 and so leads to the first.
 */
function after(value: string, values: string[]): string {
  // With an empty list the remainder is NaN and nothing is found, so the value stays as it was.
  return values[(values.indexOf(value) + 1) % values.length] ?? value
}

const styles = StyleSheet.create({
  page: { flex: 1, flexDirection: 'row' },
  rail: { width: u(330), paddingHorizontal: u(32) },
  choices: { gap: u(4), paddingVertical: u(32) },
  looks: { marginTop: u(24), gap: u(4) },
  choice: { paddingHorizontal: u(24), paddingVertical: u(12), borderRadius: u(12) },
  label: { fontFamily: font.medium, fontSize: u(24) },
  content: { flex: 1 },
  // A control is scrolled to the edge and then grows with the focus.
  window: { marginVertical: u(16) },
  section: { padding: u(48) },
})

AppRegistry.registerComponent('Player', () => Gallery)
