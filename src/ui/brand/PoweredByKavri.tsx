/*
 * Credits the app under an operator's brand, and draws nothing when there is no logo and `isKavri`
 * accepts the name.
 */
import { StyleSheet, Text } from 'react-native'
import { useBrand } from '../theme/BrandContext'
import { font } from '../theme/fonts'
import { u } from '../theme/layout'
import { themedStyles } from '../theme/themedStyles'
import { isKavri } from './isKavri'

/** The credit line under an operator's brand. */
export function PoweredByKavri() {
  const { logoUrl, name } = useBrand()
  const styles = useStyles()
  // Stays below both hooks, which have to run in every render.
  if (!logoUrl && isKavri(name)) return null
  return <Text style={styles.credit}>Powered by Kavri</Text>
}

const useStyles = themedStyles(({ muted }) =>
  StyleSheet.create({ credit: { color: muted, fontFamily: font.body, fontSize: u(20) } }),
)
