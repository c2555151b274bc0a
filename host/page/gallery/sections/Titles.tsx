/*
 * Shows shelves, the favourites page and three title pages inside the focus, watch mark and
 * metadata contexts they use. Marking a title goes to the pretend media server in titles, which
 * waits, may fail, and otherwise writes to marks; the context then carries the new map down to
 * everything below. Pressing a tile on either shelf opens the resume prompt over it all, and each
 * of its answers closes it.
 */
import { type ReactNode, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { FavoritesDestination } from '../../../../src/browse/favorites/FavoritesDestination'
import { FocusProvider } from '../../../../src/browse/focus/context'
import { Shelf } from '../../../../src/browse/tiles/Shelf'
import type { Tile } from '../../../../src/browse/tiles/tile'
import { usePageTitle } from '../../../../src/browse/titles/detail'
import { TitleActions } from '../../../../src/browse/titles/TitleActions'
import { TitleCast } from '../../../../src/browse/titles/TitleCast'
import { TitleDetails } from '../../../../src/browse/titles/TitleDetails'
import { TitleScroll } from '../../../../src/browse/titles/TitleScroll'
import { TitleMetadataContext } from '../../../../src/browse/titles/titleMetadata'
import { WatchMarksContext } from '../../../../src/browse/titles/watch'
import { useFocusModel } from '../../../../src/browse/useFocusModel'
import type { Favorite } from '../../../../src/household/favorites'
import type { CatalogKind, TitleWatch } from '../../../../src/live/records'
import type { TitleMetadataLookup } from '../../../../src/media/metadata'
import type { MediaTitles, WatchMarks } from '../../../../src/media/records'
import { ResumePrompt } from '../../../../src/playback/screens/ResumePrompt'
import { u } from '../../../../src/ui/theme/layout'

const LONG = 'The Unlikely Return of the Lighthouse Keeper’s Second Daughter and Everyone Who Waited'
const FILM = 'kavri-media://gallery/film'
/**
 * Stands for artwork that does not load, so that tiles and posters show what they do without it.
 */
const GONE = 'http://127.0.0.1:9/gone.jpg'

/**
 * Each tile covers another case: watched, partly watched with artwork that fails, a long name with
 * no artwork, an episode badge, and a live channel with a subtitle.
 */
const tiles: Tile[] = [
  { key: 'a', label: 'Eighteen letters..', artworkUrl: 'kavri-demo:poster/saltwind-run', watch: { watched: true } },
  { key: 'b', label: 'A name of thirty-five characters ..', artworkUrl: GONE, watch: { progress: 0.4 } },
  { key: 'c', label: LONG },
  { key: 'd', label: 'An episode', badge: 'S1 · E3', artworkUrl: 'kavri-demo:poster/ironwake' },
  { key: 'e', label: 'Harbour One', live: true, subtitle: 'Morning Harbour' },
]

/**
 * The two differ in source: the first belongs to the demo source that the page below is given, the
 * second to another one, and it has no artwork.
 */
const favorites: Favorite[] = [
  {
    sourceKey: 'demo',
    itemId: '1',
    name: 'Harbor Lights',
    kind: 'series',
    artworkUrl: 'kavri-demo:poster/harbor-lights',
  },
  { sourceKey: 'xtream:http://tv.example:8080|ann', itemId: '2', name: 'Left Behind', kind: 'series' },
]

/** Nobody ever answers about any title. */
const silent: TitleMetadataLookup = { lookup: () => new Promise(() => {}) }

/** Tiles and title pages in all their states, with a media server that marks slowly and fails every third time. */
export function Titles() {
  const focus = useFocusModel()
  const [marks, setMarks] = useState<WatchMarks>(new Map())
  // Made once by the lazy initializer, so the call counter in its closure survives renders and is
  // shared by all pages that get these titles.
  const [titles] = useState<MediaTitles>(() => {
    let calls = 0
    return {
      hasTrailer: async () => true,
      async setWatched(url, watched, others = []) {
        await new Promise(resolve => setTimeout(resolve, 600))
        // Counted after the wait, when a call is about to be answered. Calls 1 and 2 succeed; call
        // 3 throws before setMarks, so the marks stay as they were.
        calls += 1
        if (calls % 3 === 0) throw new Error('The server is away.')
        // Unmarking stores an empty mark instead of deleting the entry, so the map still holds an
        // answer for that title.
        const mark = watched ? ({ watched: true } as const) : {}
        // Builds a new Map, since React would skip an update that returned the same one. The new
        // pairs come last and therefore replace older marks for the same address; the others get
        // the same mark in the same update.
        setMarks(before => new Map([...before, ...[url, ...others].map(each => [each, mark] as const)]))
      },
    }
  })
  // One flag serves every tile, so the prompt shows the same long name and the same place, 1:02:03
  // (3,723,000 ms), whichever was pressed.
  const [asks, setAsks] = useState(false)
  const [segment, setSegment] = useState<CatalogKind>('series')
  return (
    <FocusProvider focus={focus}>
      <WatchMarksContext value={marks}>
        <View style={styles.section}>
          <Shelf bare tiles={tiles} width={u(1400)} onPress={() => setAsks(true)} />
          <Shelf variant="card" tiles={tiles.map(asCard)} width={u(1400)} onPress={() => setAsks(true)} />
          <View style={styles.page}>
            <FavoritesDestination
              favorites={favorites}
              source={{ kind: 'demo' }}
              segment={segment}
              width={u(1400)}
              entryFor={() => undefined}
              onSelectSegment={setSegment}
              onOpen={() => {}}
              onToggleFavorite={() => {}}
            />
          </View>
          <Page name="Eighteen letters.." watch={{ progress: 0.4 }} titles={titles} />
          <Page name="A name of thirty-five characters .." watch={{ watched: true }} titles={titles} />
          <TitleMetadataContext value={{ lookup: silent, kind: 'movie', active: true, opened: true }}>
            <Page name={LONG} titles={null} />
          </TitleMetadataContext>
        </View>
        {asks && (
          <ResumePrompt
            name={LONG}
            resumeMs={3_723_000}
            onResume={() => setAsks(false)}
            onStartOver={() => setAsks(false)}
            onClose={() => setAsks(false)}
          />
        )}
      </WatchMarksContext>
    </FocusProvider>
  )
}

/**
 * The prefix keeps the keys of the card shelf apart from those of the bare shelf, which shows the
 * same tiles under the same focus model.
 */
const asCard = (tile: Tile): Tile => ({ ...tile, key: `card-${tile.key}` })

type PageProps = { name: string; watch?: TitleWatch; titles: MediaTitles | null }

/**
 * The address of a page's film ends in the length of its name, 18 for the first page and 35 for
 * the second, so a mark on one does not touch the other; names of equal length would share marks.
 * With titles null, media is null too, and the page is shown without a media server.
 */
function Page({ name, watch, titles }: PageProps): ReactNode {
  const title = usePageTitle(name, 'movie', undefined)
  const favorite = { sourceKey: 'demo', itemId: name, name, kind: 'vod' as const }
  return (
    <View style={styles.page}>
      <TitleScroll>
        <TitleDetails title={title} posterUrl={GONE}>
          <TitleActions
            media={titles && { titles, url: `${FILM}/${name.length}` }}
            watch={watch}
            runtimeMinutes={100}
            favorite={favorite}
            favorites={[]}
            trailerId={undefined}
            onPlay={() => {}}
            onTrailer={() => {}}
            onToggleFavorite={() => {}}
            onYoutubeTrailer={() => {}}
          />
        </TitleDetails>
        <TitleCast title={title} />
      </TitleScroll>
    </View>
  )
}

const styles = StyleSheet.create({
  section: { gap: u(32) },
  page: { height: u(620), width: u(1400) },
})
