import { memo } from 'react'
import { StyleSheet, View } from 'react-native'
import { BrandText } from '../theme/BrandText'
import { font } from '../theme/fonts'
import { initials } from '../theme/initials'
import { u } from '../theme/layout'
import { color, tintFor } from '../theme/palette'

/** Stands for a source or server, which have no picture of their own. */
export const Monogram = memo(function Monogram({ name }: { name: string }) {
  return (
    <View style={[styles.tile, { backgroundColor: tintFor(name) }]}>
      <BrandText numberOfLines={1} style={styles.initials}>
        {initials(name)}
      </BrandText>
    </View>
  )
})

const styles = StyleSheet.create({
  tile: { width: u(84), height: u(84), alignItems: 'center', justifyContent: 'center', borderRadius: u(18) },
  // The tints are dark in every look.
  initials: { color: color.ivory, fontFamily: font.semi, fontSize: u(30) },
})
