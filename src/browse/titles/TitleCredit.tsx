/*
 * Draws one quiet line of credit under a title, but only when metadata was found for it.
 */
import { StyleSheet } from 'react-native'
import { BrandText } from '../../ui/theme/BrandText'
import { font } from '../../ui/theme/fonts'
import { u } from '../../ui/theme/layout'
import { themedStyles } from '../../ui/theme/themedStyles'
import type { PageTitle } from './detail'
import { useTitleMetadata } from './titleMetadata'

export const CREDIT = 'Metadata & artwork · TheTVDB'

/** Names the source of the outside facts, wherever there are any. */
export function TitleCredit({ title }: { title: PageTitle }) {
  const styles = useStyles()
  // Without metadata the empty result itself is returned, and React draws nothing for it.
  return useTitleMetadata(title.query) && <BrandText style={styles.credit}>{CREDIT}</BrandText>
}

const useStyles = themedStyles(palette =>
  StyleSheet.create({
    credit: { color: palette.muted, fontFamily: font.body, fontSize: u(20), lineHeight: u(28), marginTop: u(28) },
  }),
)
