// The pieces that Recordings is drawn from.

import { createContext, type ReactNode, useCallback, useContext } from 'react'
import { StyleSheet, View } from 'react-native'
import { LogoTile } from '../../ui/LogoTile'
import { BrandText } from '../../ui/theme/BrandText'
import { font } from '../../ui/theme/fonts'
import { u } from '../../ui/theme/layout'
import { themedStyles } from '../../ui/theme/themedStyles'
import { DvrButton, type DvrButtonProps } from '../controls/DvrButton'
import type { Items } from './items'

/**
 * The default is null, and the calls in useItem are optional, so a card drawn without a provider
 * still works and just leaves its controls unregistered.
 */
const ItemsContext = createContext<Items | null>(null)
export const ItemsProvider = ItemsContext.Provider

/** Makes a control known under its key. */
export function useItem(key: string) {
  // Each callback keeps its identity until the register or the key changes. React calls a changed
  // ref function with null for the old one and with the control for the new one, so an inline ref
  // would take the control out of the register and put it back at each drawing.
  const items = useContext(ItemsContext)
  return {
    ref: useCallback((control: View | null) => items?.register(key, control), [items, key]),
    onFocus: useCallback(() => items?.focused(key), [items, key]),
    onBlur: useCallback(() => items?.left(key), [items, key]),
  }
}

/**
 * The item's ref, onFocus and onBlur are spread last, so they win over any that a caller passes
 * under those names.
 */
export function ItemButton({ item, ...button }: DvrButtonProps & { item: string }) {
  return <DvrButton {...button} {...useItem(item)} />
}

/**
 * `dot` is also the name of the style that colours it, so a new kind needs a style of the same
 * name below.
 */
type SectionHeadProps = { title: string; dot?: 'live' | 'notice'; children?: ReactNode }

/**
 * The title takes the free width, which pushes the children to the far end of the row.
 */
export function SectionHead({ title, dot, children }: SectionHeadProps) {
  const styles = useStyles()
  return (
    <View style={styles.sectionHead}>
      {dot && <View style={[styles.dot, styles[dot]]} />}
      <BrandText style={styles.sectionTitle}>{title}</BrandText>
      {children}
    </View>
  )
}

/**
 * Recordings and timers both have these fields, so the cards pass the record itself as the
 * channel.
 */
type Channel = { channelName: string; channelLogo?: string | undefined }

type CardProps = {
  channel: Channel
  title: string
  pill?: string
  /** Each on a line of its own. */
  lines: readonly string[]
  /** The first line asks for attention. */
  attention?: boolean
  children: ReactNode
}

/**
 * The words may shrink and the buttons may not, so a long title is cut short instead of pushing a
 * button off the card. What is not named here goes on to CardWords as it came.
 */
export function Card({ children, attention = false, ...words }: CardProps) {
  const styles = useStyles()
  return (
    <View style={[styles.card, attention && styles.attention]}>
      <View style={styles.about}>
        <CardWords {...words} attention={attention} />
      </View>
      <View style={styles.buttons}>{children}</View>
    </View>
  )
}

/**
 * Returns a fragment without a layout of its own, so the parent has to be a row, as `about` is
 * here and `play` is for a finished recording. The lines are keyed by their text, so those of one
 * card have to differ.
 */
export function CardWords({ channel, title, pill, lines, attention = false }: Omit<CardProps, 'children'>) {
  const styles = useStyles()
  return (
    <>
      <LogoTile size="row" label={channel.channelName} uri={channel.channelLogo} />
      <View style={styles.words}>
        <View style={styles.titleLine}>
          <BrandText numberOfLines={1} style={styles.title}>
            {title}
          </BrandText>
          {pill && <BrandText style={styles.pill}>{pill}</BrandText>}
        </View>
        {lines.map((line, index) => (
          <BrandText key={line} numberOfLines={1} style={attention && index === 0 ? styles.alert : styles.line}>
            {line}
          </BrandText>
        ))}
      </View>
    </>
  )
}

const useStyles = themedStyles(color => {
  // Shared by `line` and `alert`: the alert changes just the colour and the font, so a line that
  // asks for attention keeps the size and height of the others.
  const line = { color: color.muted, fontFamily: font.body, fontSize: u(20), lineHeight: u(28) }
  return StyleSheet.create({
    sectionHead: { marginTop: u(22), flexDirection: 'row', alignItems: 'center', gap: u(14) },
    dot: { width: u(12), height: u(12), borderRadius: u(6) },
    live: { backgroundColor: color.live },
    notice: { backgroundColor: color.notice },
    sectionTitle: { flex: 1, color: color.ivory, fontFamily: font.semi, fontSize: u(28), lineHeight: u(38) },
    card: {
      flexDirection: 'row',
      alignItems: 'center',
      gap: u(18),
      paddingHorizontal: u(20),
      paddingVertical: u(16),
      borderRadius: u(16),
      borderWidth: 1,
      borderColor: color.hairline,
      backgroundColor: color.surface,
    },
    attention: { borderColor: color.notice },
    about: { flex: 1, flexDirection: 'row', alignItems: 'center', gap: u(18) },
    words: { flex: 1 },
    titleLine: { flexDirection: 'row', alignItems: 'center', gap: u(14) },
    title: { flexShrink: 1, color: color.ivory, fontFamily: font.semi, fontSize: u(26), lineHeight: u(34) },
    pill: {
      paddingHorizontal: u(10),
      paddingVertical: u(4),
      borderRadius: u(8),
      borderWidth: 1,
      borderColor: color.notice,
      backgroundColor: color.raised,
      color: color.notice,
      fontFamily: font.semi,
      fontSize: u(14),
    },
    line,
    alert: { ...line, color: color.notice, fontFamily: font.medium },
    buttons: { flexShrink: 0, flexDirection: 'row', alignItems: 'center', gap: u(12) },
  })
})
