import type { ReactNode } from 'react'
import { StyleSheet } from 'react-native'
import { BrandText } from '../theme/BrandText'
import { font } from '../theme/fonts'
import { u } from '../theme/layout'
import { themedStyles } from '../theme/themedStyles'

/** A pane's own words between its panels: a quiet hint, a line that asks for attention, or a heading. */
export function PaneText({ kind = 'hint', children }: { kind?: 'hint' | 'notice' | 'heading'; children: ReactNode }) {
  return <BrandText style={useStyles()[kind]}>{children}</BrandText>
}

const useStyles = themedStyles(color => {
  const hint = {
    color: color.muted,
    fontFamily: font.body,
    fontSize: u(22),
    lineHeight: u(30),
  }
  return StyleSheet.create({
    hint,
    notice: { ...hint, color: color.notice, fontFamily: font.medium, fontSize: u(24), lineHeight: u(33) },
    heading: {
      ...hint,
      marginTop: u(12),
      color: color.ivory,
      fontFamily: font.semi,
      fontSize: u(28),
      lineHeight: u(36),
    },
  })
})
