/*
 * Draws a gallery panel that shows how the brand components look under different operator
 * brandings. Six sample brandings are each turned into a look by `Operator`, which wraps a
 * `Screen` in its own `BrandProvider`. The components inside `Screen` then take their colours from
 * the nearest provider, so six brands can stand side by side without touching the gallery's own
 * look. Theme mode and font set still come from the gallery, so switching those there changes
 * every sample too.
 */
import { StyleSheet, View } from 'react-native'
import { BrandMark } from '../../../../src/ui/brand/BrandMark'
import { BrandWash } from '../../../../src/ui/brand/BrandWash'
import { KavriWordmark } from '../../../../src/ui/brand/KavriWordmark'
import { PoweredByKavri } from '../../../../src/ui/brand/PoweredByKavri'
import { KavriSymbol } from '../../../../src/ui/brand/symbol'
import { BrandProvider, useBrand, useTheme } from '../../../../src/ui/theme/BrandContext'
import { type Branding, brandLook } from '../../../../src/ui/theme/brandLook'
import { fontSetFor } from '../../../../src/ui/theme/fonts'
import { u } from '../../../../src/ui/theme/layout'

/**
 * The SVG has to be percent-encoded because a bare `#`, as in `#2F8F83`, would start a URL
 * fragment and cut the picture short.
 */
const LOGO = `data:image/svg+xml,${encodeURIComponent(
  '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 120 48"><rect width="120" height="48" rx="24" fill="#2F8F83"/><path d="M20 30c14-18 26 14 40-2s26-10 40 2" fill="none" stroke="#fff" stroke-width="6" stroke-linecap="round"/></svg>',
)}`

/**
 * `why` isn't drawn; it is the React key of its sample, so it must stay unique in the list.
 */
const OPERATORS: { why: string; branding: Branding; holidays?: string }[] = [
  { why: 'the app’s own', branding: {} },
  { why: 'on a holiday', branding: {}, holidays: 'hanukkah christmas' },
  { why: 'a name', branding: { name: 'Riverside', color: '#3FA796' }, holidays: 'halloween' },
  { why: 'a logo', branding: { name: 'Riverside', color: '#3FA796', logoUrl: LOGO } },
  {
    why: 'a long name',
    branding: { name: 'Northern Lakes Television', color: '#6F9BFF', secondaryColor: '#3366FF', logoUrl: LOGO },
    holidays: 'diwali halloween',
  },
  { why: 'a logo that fails', branding: { name: 'Harbour', color: '#D9A441', logoUrl: 'data:image/png,broken' } },
]

/** The symbol and the wordmark, and the brand mark, credit line and wash of several operators. */
export function Brands() {
  return (
    <View style={styles.section}>
      <View style={styles.row}>
        <KavriSymbol size={u(180)} />
        <KavriSymbol size={u(90)} tone="mono" />
        <KavriSymbol size={u(40)} />
        <KavriWordmark height={u(110)} />
      </View>
      <View style={styles.operators}>
        {OPERATORS.map(({ why, branding, holidays }) => (
          <Operator key={why} branding={branding} holidays={holidays} />
        ))}
      </View>
    </View>
  )
}

function Operator({ branding, holidays }: { branding: Branding; holidays?: string }) {
  const { themeMode, font } = useBrand()
  // The look in force carries the font set itself, not its name, so the name is found by comparing
  // each candidate's set by identity. If neither matches, `fontSet` is undefined.
  const fontSet = ['modern', 'classic'].find(name => fontSetFor(name) === font)
  // `themeMode` and `fontSet` come after the spread, so the gallery's settings win over any a
  // sample branding might bring.
  return (
    <BrandProvider look={brandLook({ ...branding, themeMode, fontSet })}>
      <Screen holidays={holidays} />
    </BrandProvider>
  )
}

/**
 * Kept apart from `Operator` because `useTheme` reads the provider above the calling component.
 * Called in `Operator` itself, it would give the gallery's palette instead of the sample's.
 */
function Screen({ holidays }: { holidays?: string }) {
  const { stage, hairline } = useTheme()
  return (
    <View style={[styles.screen, { backgroundColor: stage, borderColor: hairline }]}>
      <BrandWash />
      <BrandMark holidays={holidays} holidayName="Holidays" />
      <PoweredByKavri />
    </View>
  )
}

const styles = StyleSheet.create({
  section: { gap: u(48) },
  row: { flexDirection: 'row', alignItems: 'center', gap: u(48) },
  operators: { flexDirection: 'row', flexWrap: 'wrap', gap: u(28) },
  screen: {
    width: u(700),
    height: u(200),
    padding: u(36),
    gap: u(20),
    borderWidth: 1,
    borderRadius: u(20),
    overflow: 'hidden',
  },
})
