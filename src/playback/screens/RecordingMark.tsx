import { StyleSheet, View } from 'react-native'
import { BrandText } from '../../ui/theme/BrandText'
import { font } from '../../ui/theme/fonts'
import { u } from '../../ui/theme/layout'
import { color } from '../../ui/theme/palette'

/** Says that the channel is being recorded. It lies over the picture. */
export function RecordingMark() {
  return (
    <>
      <View style={styles.dot} />
      <BrandText style={styles.text}>REC</BrandText>
    </>
  )
}

const styles = StyleSheet.create({
  dot: { width: u(10), height: u(10), borderRadius: u(5), backgroundColor: color.live },
  text: { color: color.ivory, fontFamily: font.semi, fontSize: u(18) },
})
