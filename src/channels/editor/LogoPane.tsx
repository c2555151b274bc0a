/*
 * Shows the channel logos as a grid in a list that scrolls by itself, and hands the pressed one to
 * `onChoose`. Rows, starting logo and starting row are worked out once, when the pane opens, and
 * the list begins near the current logo. That logo's view is registered under `FIRST`, the key by
 * which the editor finds the view to focus.
 */
import { useCallback, useState } from 'react'
import { Image, StyleSheet, View } from 'react-native'
import { FixedList } from '../../ui/FixedList'
import { GlassPressable } from '../../ui/glass/GlassPressable'
import type { ViewsByKey } from '../../ui/glass/viewsByKey'
import { u } from '../../ui/theme/layout'
import { color as dark } from '../../ui/theme/palette'
import { themedStyles } from '../../ui/theme/themedStyles'
import { CHANNEL_LOGO_IMAGES } from '../logoImages'
import { CHANNEL_LOGOS } from '../logos'
import { FIRST } from './panes'
import { rowsOf } from './rowsOf'

/**
 * Both the height of a row and the pitch given to the list. The two have to agree, or a row index
 * would not lead to its row.
 */
const ROW_HEIGHT = u(132)
/**
 * Rows drawn at first; it also limits how far down the list may begin.
 */
const FIRST_ROWS = 6

type Props = { logo: string; views: ViewsByKey; onChoose(slug: string): void }

export function LogoPane({ logo, views, onChoose }: Props) {
  const [rows] = useState(() => rowsOf(CHANNEL_LOGOS))
  // The chosen logo gets the focus, so the list begins where it can be seen.
  const [first] = useState(() => (CHANNEL_LOGOS.includes(logo) ? logo : CHANNEL_LOGOS[0]))
  // A logo found in no row gives -1, which becomes the first row.
  const [firstRow] = useState(() =>
    Math.max(
      0,
      rows.findIndex(row => row.includes(first ?? '')),
    ),
  )
  // One cell takes the key `FIRST`, the others their slug. The mark for the chosen logo follows
  // `logo`, while the focus target stays the one from the opening.
  const renderRow = useCallback(
    ({ item }: { item: readonly string[] }) => (
      <View style={styles.row}>
        {item.map(slug => (
          <LogoCell
            key={slug}
            slug={slug}
            isChosen={slug === logo}
            viewRef={views.ref(slug === first ? FIRST : slug)}
            onChoose={onChoose}
          />
        ))}
      </View>
    ),
    [logo, first, views, onChoose],
  )
  // The list begins one row above the chosen logo, but leaves a full set of rows below. Of 20
  // rows, a logo in row 10 starts it at 9, one in row 19 at 14. With fewer than six rows the limit
  // turns negative and the start is 0.
  return (
    <FixedList
      data={rows}
      renderItem={renderRow}
      keyExtractor={row => row[0] ?? ''}
      pitch={ROW_HEIGHT}
      initialNumToRender={FIRST_ROWS}
      style={styles.list}
      contentContainerStyle={styles.content}
      initialScrollIndex={Math.max(0, Math.min(firstRow - 1, rows.length - FIRST_ROWS))}
    />
  )
}

type CellProps = { slug: string; isChosen: boolean; viewRef(view: View | null): void; onChoose(slug: string): void }

function LogoCell({ slug, isChosen, viewRef, onChoose }: CellProps) {
  const cell = useStyles()
  return (
    <GlassPressable
      ref={viewRef}
      accessibilityLabel={`Logo ${slug}`}
      accessibilityState={{ selected: isChosen }}
      style={cell.cell}
      onPress={() => onChoose(slug)}
    >
      <Image source={CHANNEL_LOGO_IMAGES[slug]} resizeMode="contain" fadeDuration={0} style={styles.picture} />
      {isChosen && <View style={cell.bar} />}
    </GlassPressable>
  )
}

/** The list cuts off what reaches out of it: the focused logo's shadow does. */
const EDGE = u(44)

/**
 * The list reaches `EDGE` further left and its content is pushed back by as much, so the logos
 * keep their line and the shadow has room.
 */
const styles = StyleSheet.create({
  list: { marginLeft: -EDGE },
  content: { paddingLeft: EDGE },
  row: { flexDirection: 'row', gap: u(36), height: ROW_HEIGHT },
  picture: { width: u(150), height: u(96) },
})

/**
 * Only the parts that depend on the palette. The palettes are compared by identity, and every one
 * but the dark gets a dark ground behind the logo.
 */
const useStyles = themedStyles(color =>
  StyleSheet.create({
    cell: {
      width: u(176),
      height: u(120),
      alignItems: 'center',
      justifyContent: 'center',
      borderRadius: u(14),
      borderWidth: u(3),
      borderColor: 'transparent',
      // The names in the logos are white.
      ...(color !== dark && { backgroundColor: dark.shade }),
    },
    bar: {
      position: 'absolute',
      bottom: u(2),
      width: u(40),
      height: u(4),
      borderRadius: u(2),
      backgroundColor: dark.ivory,
    },
  }),
)
