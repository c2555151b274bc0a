import type { Ref } from 'react'
import { StyleSheet, View } from 'react-native'
import { GlassPressable } from '../../ui/glass/GlassPressable'
import { LogoTile } from '../../ui/LogoTile'
import { BrandText } from '../../ui/theme/BrandText'
import { font } from '../../ui/theme/fonts'
import { u } from '../../ui/theme/layout'
import { themedStyles } from '../../ui/theme/themedStyles'

export type DvrListRowProps = {
  ref?: Ref<View>
  title: string
  subtitle?: string | undefined
  meta?: string | undefined
  /** A logo stands before the texts when this is given; its initials stand in for a missing picture. */
  logoLabel?: string
  logoUrl?: string | undefined
  badge?: string | undefined
  /** Something is on air or being recorded. */
  badgeLive?: boolean
  chevron?: boolean
  onPress(): void
  onFocus?(): void
}

export function DvrListRow({
  ref,
  title,
  subtitle,
  meta,
  logoLabel,
  logoUrl,
  badge,
  badgeLive = false,
  chevron = false,
  onPress,
  onFocus,
}: DvrListRowProps) {
  const styles = useStyles()
  return (
    <GlassPressable
      ref={ref}
      tone="wash"
      restWash
      accessibilityLabel={title}
      style={styles.row}
      onPress={onPress}
      onFocus={onFocus}
    >
      {logoLabel !== undefined && <LogoTile size="row" label={logoLabel} uri={logoUrl} />}
      <View style={styles.words}>
        <BrandText numberOfLines={1} style={styles.title}>
          {title}
        </BrandText>
        {subtitle ? (
          <BrandText numberOfLines={1} style={styles.subtitle}>
            {subtitle}
          </BrandText>
        ) : null}
        {meta ? (
          <BrandText numberOfLines={1} style={styles.meta}>
            {meta}
          </BrandText>
        ) : null}
      </View>
      {badge ? (
        <View style={[styles.badge, badgeLive && styles.liveBadge]}>
          {badgeLive && <View style={styles.dot} />}
          <BrandText style={styles.badgeText}>{badge}</BrandText>
        </View>
      ) : null}
      {chevron && <BrandText style={styles.chevron}>›</BrandText>}
    </GlassPressable>
  )
}

const useStyles = themedStyles(color =>
  StyleSheet.create({
    row: {
      width: '100%',
      flexDirection: 'row',
      alignItems: 'center',
      gap: u(18),
      paddingHorizontal: u(20),
      paddingVertical: u(16),
      borderRadius: u(16),
    },
    words: { flex: 1 },
    title: { color: color.ivory, fontFamily: font.semi, fontSize: u(24), lineHeight: u(32) },
    subtitle: { color: color.text, fontFamily: font.medium, fontSize: u(19), lineHeight: u(26) },
    meta: { color: color.muted, fontFamily: font.body, fontSize: u(17), lineHeight: u(24) },
    badge: {
      flexDirection: 'row',
      alignItems: 'center',
      gap: u(8),
      paddingHorizontal: u(12),
      paddingVertical: u(6),
      borderRadius: u(10),
      backgroundColor: color.raised,
    },
    liveBadge: { borderWidth: 1, borderColor: color.live },
    dot: { width: u(8), height: u(8), borderRadius: u(4), backgroundColor: color.live },
    badgeText: { color: color.ivory, fontFamily: font.semi, fontSize: u(15), letterSpacing: u(1) },
    chevron: { color: color.muted, fontFamily: font.body, fontSize: u(28) },
  }),
)
