/*
 * Lays out the results page: the searched words, a button for a new search, a line with the count,
 * and a shelf for each kind of result that has any. Results and the current time become shelves
 * through searchShelves. Focus on a tile is first offered to the focus model and then scrolls the
 * page to its shelf; a press goes by the tile's index to the matching entry in `found` and out
 * through onOpen. With null results the page stands without shelves and with an empty count line.
 */
import { useMemo } from 'react'
import { ScrollView, StyleSheet, TVFocusGuideView } from 'react-native'
import type { SearchResults as Results } from '../../catalog/searchView'
import { GlassButton } from '../../ui/glass/GlassButton'
import { BrandText } from '../../ui/theme/BrandText'
import { font } from '../../ui/theme/fonts'
import { u } from '../../ui/theme/layout'
import { themedStyles } from '../../ui/theme/themedStyles'
import { KeyGuide, useBrowseFocus, useRegistered } from '../focus/context'
import { type ContentKey, contentKey } from '../keys'
import { SCREEN_MARGIN, SHADOW_ROOM } from '../sizes'
import { Shelf } from '../tiles/Shelf'
import { useSectionScroll } from '../useSectionScroll'
import { SearchGlyph } from './SearchGlyph'
import { type Found, resultLine, SEARCH_AGAIN_KEY, searchShelves } from './searchRows'

/** The first shelf shows with the words over it. */
const PAGE_TOP = 'top'

type Props = {
  query: string
  /** null while they are being looked for. */
  results: Results | null
  /**
   * Decides what the programme tiles say about their airing time; a new value builds the shelves
   * again.
   */
  nowMs: number
  width: number
  /**
   * Gets the pressed tile's key as well, so that the caller knows where the press came from.
   */
  onOpen(found: Found, key: ContentKey): void
  onSearchAgain(): void
}

export function SearchResults({ query, results, nowMs, width, onOpen, onSearchAgain }: Props) {
  const styles = useStyles()
  const { focusItem } = useBrowseFocus()
  // Kept between renders, so the tiles are built again only when the results or the clock change.
  // Null gives no shelves, the same as a search without any match.
  const shelves = useMemo(() => (results ? searchShelves(results, nowMs) : []), [results, nowMs])
  // Every shelf reports its layout under its title, and `show` asks for it by that title, so two
  // shelves must not share one.
  const { page, measured, show } = useSectionScroll()
  return (
    <ScrollView
      {...page}
      showsVerticalScrollIndicator={false}
      style={styles.page}
      contentContainerStyle={styles.content}
    >
      <BrandText style={styles.kicker}>SEARCH RESULTS</BrandText>
      {/* As wide as the shelves, or Up would find the button only from the tile that happens to lie below it. */}
      <KeyGuide to={SEARCH_AGAIN_KEY} style={styles.head}>
        <BrandText numberOfLines={1} style={styles.query}>{`“${query}”`}</BrandText>
        <GlassButton
          ref={useRegistered(contentKey(SEARCH_AGAIN_KEY))}
          accessibilityLabel="New search"
          style={styles.again}
          onFocus={() => focusItem(SEARCH_AGAIN_KEY)}
          onPress={onSearchAgain}
        >
          <SearchGlyph />
          <BrandText style={styles.againLabel}>New search</BrandText>
        </GlassButton>
      </KeyGuide>
      <BrandText style={styles.count}>{resultLine(query, results)}</BrandText>
      {shelves.map(({ title, variant, tiles, found }, place) => (
        // From the end of a long row, too, Up finds a short one above it.
        <TVFocusGuideView autoFocus key={title} onLayout={measured(title)}>
          <BrandText style={styles.heading}>{title}</BrandText>
          <Shelf
            tiles={tiles}
            variant={variant}
            width={width}
            onFocusItem={key => {
              // The focus model may refuse the key. Then the page doesn't scroll either, and the
              // refusal is passed back to the shelf.
              if (!focusItem(key)) return false
              // By itself the page moves just as far as the tile reaches at rest, which cuts off its zoom.
              show(place === 0 ? PAGE_TOP : title)
              return true
            }}
            onPress={(index, key) => {
              // `tiles` and `found` run in parallel, so the index of the tile is also that of its
              // result. The check covers an index that has no entry.
              const chosen = found[index]
              if (chosen) onOpen(chosen, key)
            }}
          />
        </TVFocusGuideView>
      ))}
    </ScrollView>
  )
}

/**
 * The page reaches SHADOW_ROOM further left and its content is padded by the same amount. The
 * tiles stay in line, while the scroll view, which clips at its edge, leaves room for their
 * shadows.
 */
const useStyles = themedStyles(palette =>
  StyleSheet.create({
    page: { flex: 1, marginLeft: -SHADOW_ROOM },
    content: { paddingLeft: SHADOW_ROOM, paddingBottom: u(64) },
    kicker: { color: palette.text, fontFamily: font.semi, fontSize: u(20), letterSpacing: u(4.8), marginTop: u(12) },
    head: { flexDirection: 'row', alignItems: 'center', gap: u(40), paddingRight: SCREEN_MARGIN },
    query: { flexShrink: 1, color: palette.ivory, fontFamily: font.display, fontSize: u(72), lineHeight: u(92) },
    again: { flexDirection: 'row', gap: u(14), paddingHorizontal: u(30), paddingVertical: u(14) },
    againLabel: { color: palette.ivory, fontFamily: font.medium, fontSize: u(23) },
    count: { color: palette.muted, fontFamily: font.body, fontSize: u(24), lineHeight: u(34) },
    heading: {
      color: palette.ivory,
      fontFamily: font.semi,
      fontSize: u(31),
      lineHeight: u(40),
      marginTop: u(12),
      marginBottom: u(16),
    },
  }),
)
