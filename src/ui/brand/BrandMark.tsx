import { memo, useState } from 'react'
import { Image, StyleSheet, View } from 'react-native'
import { useBrand } from '../theme/BrandContext'
import { BrandText } from '../theme/BrandText'
import { u } from '../theme/layout'
import { HolidayIcon } from './HolidayIcon'
import { type HolidayKey, holidayArt } from './holidayArt'
import { isKavri } from './isKavri'
import { KavriWordmark } from './KavriWordmark'

type BrandMarkProps = {
  /** Keys of the day's holiday icons, separated by spaces. */
  holidays?: string
  /** How the holidays are read out. */
  holidayName?: string
}

/** Whose television this is: the operator's logo and name, or the app's own wordmark. */
export const BrandMark = memo(function BrandMark({ holidays, holidayName }: BrandMarkProps) {
  const { name, logoUrl, accent, font } = useBrand()
  const [failedLogo, setFailedLogo] = useState<string | null>(null)
  const logo = logoUrl === failedLogo ? null : logoUrl
  const marks = holidays ? <HolidayGroup holidays={holidays} name={holidayName} /> : null
  if (!logo && isKavri(name)) {
    return (
      <View style={styles.row}>
        <KavriWordmark height={u(40)} />
        {marks}
      </View>
    )
  }
  return (
    <View accessible accessibilityLabel={name} style={styles.row}>
      {logo && (
        <Image source={{ uri: logo }} resizeMode="contain" style={styles.logo} onError={() => setFailedLogo(logo)} />
      )}
      <BrandText numberOfLines={1} style={[styles.name, { color: accent, fontFamily: font.brand }]}>
        {name}
      </BrandText>
      {marks}
    </View>
  )
})

function HolidayGroup({ holidays, name }: { holidays: string; name?: string }) {
  return (
    <View accessible accessibilityLabel={name} style={styles.holidays}>
      {holidays
        .split(' ')
        .filter(isHolidayKey)
        .map(key => (
          <HolidayIcon key={key} icon={key} height={u(40)} arrive />
        ))}
    </View>
  )
}

function isHolidayKey(key: string): key is HolidayKey {
  return Object.hasOwn(holidayArt, key)
}

const GAP = u(10)
const OVERHANG = u(10)
const styles = StyleSheet.create({
  row: {
    width: u(420),
    maxWidth: '100%',
    flexDirection: 'row',
    alignItems: 'center',
    gap: GAP,
    pointerEvents: 'none',
  },
  logo: { width: u(120), height: u(48), flexShrink: 0 },
  // Text of one line is cut at its box, and the brand fonts' italic capitals reach out of theirs on the left.
  name: { fontSize: u(50), flexShrink: 1, paddingLeft: OVERHANG, marginLeft: -OVERHANG },
  holidays: { flexDirection: 'row', gap: u(12), marginLeft: u(14) - GAP, flexShrink: 0 },
})
