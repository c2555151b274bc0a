// What Movies and Series say and show about the title under focus, above and behind their shelves.

import { memo } from 'react'
import { StyleSheet, View } from 'react-native'
import type { CatalogItem } from '../../catalog/titles'
import type { CatalogView } from '../../catalog/view'
import type { TitleFacts } from '../../live/records'
import { BrandText } from '../../ui/theme/BrandText'
import { font } from '../../ui/theme/fonts'
import { u } from '../../ui/theme/layout'
import { themedStyles } from '../../ui/theme/themedStyles'
import { useRested } from '../../ui/useRested'
import { HomeBackdropView } from '../backdrop/Backdrops'
import { Crossfade } from '../backdrop/Crossfade'
import { TitleBackdrop } from '../backdrop/TitleBackdrop'
import type { ContentKey, LibraryTab } from '../keys'
import { titleFacts } from '../titles/facts'
import { useSelectedTitle } from '../titles/selection'
import { CREDIT } from '../titles/TitleCredit'
import { useTitleMetadata } from '../titles/titleMetadata'
import { useFocusedTitle } from './focusedTitle'

type Props = { view: CatalogView; destination: LibraryTab }
type Shown = { title: CatalogItem | null; kind: 'movie' | 'series' }

/**
 * Crossfade tells titles apart by name: the same film on two shelves has one id, and no title has
 * the empty one.
 */
const nameOf = (title: CatalogItem | null) => title?.name ?? ''

/**
 * Follows the focus directly, without the rest that the backdrop waits for, so the words can be
 * ahead of the picture. Touches pass through to what lies behind.
 */
export const LibraryHero = memo(function LibraryHero({ view, destination }: Props) {
  const title = useFocusedTitle(view, destination)
  return (
    <Crossfade
      value={title}
      idOf={nameOf}
      render={destination === 'movies' ? movieHero : seriesHero}
      style={styles.hero}
      pointerEvents="none"
    />
  )
})

type BackdropProps = Props & {
  /** The tile behind which a whole shelf lies open: its own posters are no places in the shelves. */
  openedFrom?: ContentKey | undefined
}

/**
 * Takes the same path as the hero, but the title goes through useRested first.
 */
export const LibraryBackdrop = memo(function LibraryBackdrop({ view, destination, openedFrom }: BackdropProps) {
  // A picture of the whole screen for every poster that a held arrow passes would hold the posters up.
  const title = useRested(useFocusedTitle(view, destination, openedFrom))
  return (
    <Crossfade
      value={title}
      idOf={nameOf}
      render={destination === 'movies' ? movieBackdrop : seriesBackdrop}
      style={StyleSheet.absoluteFill}
      pointerEvents="none"
    />
  )
})

/**
 * These four stand outside the components so that Crossfade gets the same function on each render
 * and a new one only when the destination changes. Each fixes the kind, which leaves the title as
 * the one argument.
 */
const movieHero = (title: CatalogItem | null) => hero({ title, kind: 'movie' })
const seriesHero = (title: CatalogItem | null) => hero({ title, kind: 'series' })
const movieBackdrop = (title: CatalogItem | null) => backdrop({ title, kind: 'movie' })
const seriesBackdrop = (title: CatalogItem | null) => backdrop({ title, kind: 'series' })

/**
 * No title leaves the hero empty, whereas the backdrop falls back to Home's picture.
 */
function hero({ title, kind }: Shown) {
  return title && <CinematicHero name={title.name} kind={kind} facts={title.metadata} />
}

function backdrop({ title, kind }: Shown) {
  if (!title) return <HomeBackdropView />
  return <TitleBackdrop name={title.name} kind={kind} facts={title.metadata} reach="hero" />
}

function CinematicHero({ name, kind, facts }: { name: string; kind: Shown['kind']; facts: TitleFacts | undefined }) {
  const styles = useStyles()
  // The selection may be of another title, so its facts count only when the names agree. Otherwise
  // the facts from the catalogue stay, and one film's year does not end up under another's name.
  const own = useSelectedTitle(selected => (selected.name === name ? selected.facts : facts))
  // The year goes along only when it is known: with 1984 the lookup gets name, kind and year,
  // without one just name and kind.
  const found = useTitleMetadata({ name, kind, ...(own?.year !== undefined && { year: own.year }) })
  // The later spread wins, so own facts go before looked-up ones. Found { year: 1999, overview:
  // "A" } and own { year: 2000 } give the year 2000 with overview "A". Either side may be missing,
  // since spreading undefined adds nothing.
  const merged = { ...found, ...own }
  const line = titleFacts(merged)
  // The heading prefers the looked-up title to the catalogue's name. The credit depends on found
  // alone, so it shows even where own facts have replaced the found ones.
  return (
    <View style={styles.words}>
      <BrandText style={styles.kicker}>{kind === 'movie' ? 'FILM' : 'SERIES'}</BrandText>
      <BrandText numberOfLines={2} style={styles.title}>
        {found?.title ?? name}
      </BrandText>
      {line !== '' && (
        <BrandText numberOfLines={1} style={styles.facts}>
          {line}
        </BrandText>
      )}
      {merged.overview && (
        <BrandText numberOfLines={3} style={styles.overview}>
          {merged.overview}
        </BrandText>
      )}
      {found && <BrandText style={styles.credit}>{CREDIT}</BrandText>}
    </View>
  )
}

/**
 * A fixed height keeps the shelves in place whatever the title has to say. The words sit at the
 * bottom of it, so a second title line or a longer overview grows upwards.
 */
const styles = StyleSheet.create({ hero: { height: u(416) } })

const useStyles = themedStyles(palette =>
  StyleSheet.create({
    words: { width: '50%', height: '100%', justifyContent: 'flex-end', paddingBottom: u(12) },
    kicker: { color: palette.text, fontFamily: font.semi, fontSize: u(20), letterSpacing: u(4.8) },
    title: { color: palette.ivory, fontFamily: font.display, fontSize: u(76), lineHeight: u(80), paddingBottom: u(6) },
    facts: { color: palette.text, fontFamily: font.medium, fontSize: u(24), lineHeight: u(34), marginTop: u(4) },
    overview: { color: palette.text, fontFamily: font.body, fontSize: u(25), lineHeight: u(35), marginTop: u(8) },
    credit: { color: palette.muted, fontFamily: font.body, fontSize: u(18), lineHeight: u(26), marginTop: u(8) },
  }),
)
