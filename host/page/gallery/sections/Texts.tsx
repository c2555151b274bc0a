/*
 * Lists a short, an overlong and another short name as focusable rows, then one line that joins
 * key names, a clock time and a countdown. Each row keeps its own focus state and passes it to its
 * marquee, so focus moving from one row to the next stops one text and starts the other without
 * the parent taking part.
 */
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { clockTime, countdown } from '../../../../src/ui/clock'
import { GlassPressable } from '../../../../src/ui/glass/GlassPressable'
import { keyWords } from '../../../../src/ui/keyWords'
import { MarqueeText } from '../../../../src/ui/MarqueeText'
import { useTheme } from '../../../../src/ui/theme/BrandContext'
import { BrandText } from '../../../../src/ui/theme/BrandText'
import { font } from '../../../../src/ui/theme/fonts'
import { u } from '../../../../src/ui/theme/layout'

const NAMES = ['BBC One', 'The Late Evening Review of the Week’s Newspapers, with Guests', 'Weather']

/** Names that scroll while their row has the focus, and the words of hints and clocks. */
export function Texts() {
  // The line of hints is built from fixed values, so it reads the same whenever it is opened:
  // 20:15 in local time, and 3,909,000 ms, which is 1 hour, 5 minutes and 9 seconds.
  const { muted } = useTheme()
  return (
    <View style={styles.section}>
      {NAMES.map(name => (
        <NameRow key={name} name={name} />
      ))}
      <BrandText style={[styles.hint, { color: muted }]}>
        {`Press ${keyWords.select} to try again · ${keyWords.browse} Browse · ${clockTime(new Date(2026, 0, 1, 20, 15))} · ${countdown(3_909_000)}`}
      </BrandText>
    </View>
  )
}

function NameRow({ name }: { name: string }) {
  const { ivory, live } = useTheme()
  const [focused, setFocused] = useState(false)
  return (
    <GlassPressable
      tone="wash"
      restWash
      style={styles.row}
      onFocus={() => setFocused(true)}
      onBlur={() => setFocused(false)}
    >
      <MarqueeText text={name} active={focused} style={[styles.name, { color: ivory }]} />
      <BrandText style={[styles.hint, { color: live }]}>Live</BrandText>
    </GlassPressable>
  )
}

const styles = StyleSheet.create({
  section: { width: u(640), gap: u(10) },
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: u(16),
    height: u(76),
    paddingHorizontal: u(28),
    borderRadius: u(16),
  },
  name: { fontFamily: font.medium, fontSize: u(26) },
  hint: { fontFamily: font.body, fontSize: u(22) },
})
