/*
 * Draws a sheet with the live categories on the left and the channels of the chosen one on the
 * right, and hands a pressed channel to onPick. Focus landing on a category is enough to choose
 * it: the left column keeps the chosen index, and the right one follows once the focus has rested.
 * Favourites are looked up at the top and passed down, with null for an answer that is still
 * awaited. Both columns scroll by a row's place in its list, which is not the same number as a
 * category's index.
 */
import {
  memo,
  type Ref,
  type RefObject,
  useCallback,
  useEffect,
  useLayoutEffect,
  useMemo,
  useState,
  useSyncExternalStore,
} from 'react'
import { View as Box, StyleSheet, TVFocusGuideView, type View } from 'react-native'
import { useAnswer } from '../../catalog/useAnswer'
import { useCategoryItems } from '../../catalog/useCategoryItems'
import type { CatalogView, Listing } from '../../catalog/view'
import { type Favorite, favoriteSourceKey } from '../../household/favorites'
import { viewFavoriteChannels } from '../../household/viewFavorites'
import type { EntryCache } from '../../live/entries'
import type { Guide, Playable, Source } from '../../live/records'
import { FixedList } from '../../ui/FixedList'
import { useFocusScroll } from '../../ui/glass/focusScroll'
import { GlassPressable } from '../../ui/glass/GlassPressable'
import { LogoTile } from '../../ui/LogoTile'
import { LoadingWheel } from '../../ui/motion/LoadingWheel'
import { BrandText } from '../../ui/theme/BrandText'
import { font } from '../../ui/theme/fonts'
import { u } from '../../ui/theme/layout'
import { color } from '../../ui/theme/palette'
import { useFirstFocus } from '../../ui/useFirstFocus'
import { useRested } from '../../ui/useRested'
import { useSettled } from '../../ui/useSettled'
import { useStableCallbacks } from '../../ui/useStableCallbacks'
import { createFocusIndex, type FocusIndex } from '../screens/focusIndex'
import type { MultiviewChannel, MultiviewSlot } from './model'
import {
  categoryChannels,
  connectionWords,
  FAVORITES_INDEX,
  favoriteChannels,
  PICKER_PAGE_SIZE,
  type PickerCategory,
  pickerCategories,
} from './pickerLists'
import { currentProgrammeTitle } from './programme'
import { Sheet } from './Sheet'

/**
 * The pitch of a row with its gap: the styles take u(6) off the height and give it back as a
 * bottom margin, so the two add up to the pitch that FixedList gets. Change one and the other has
 * to follow.
 */
const CATEGORY_ROW = u(66)
const CHANNEL_ROW = u(90)

/**
 * MultiviewScreen has these among its own props and spreads them into the picker.
 */
export type PickerInput = {
  catalogView: CatalogView
  source: Source
  favorites: readonly Favorite[]
  maxConnections: number | null
  guide: Guide | null
  adultUnlocked: boolean
}

type Props = PickerInput & {
  title: string
  activeSlots: readonly MultiviewSlot[]
  onPick(channel: MultiviewChannel): void
}

/** Chooses a live channel for a tile. */
export function ChannelPickerModal(props: Props) {
  const { title, activeSlots, catalogView, source, guide, maxConnections, adultUnlocked, onPick } = props
  const sourceKey = favoriteSourceKey(source)
  const favorites = useFavorites(props)
  const summaries = catalogView.categories('live')
  // Until they were looked up, the saved ones stand for them: the focus needs a place at once, and it is the first row.
  const count = favorites?.length ?? props.favorites.filter(saved => isOwnChannel(saved, sourceKey)).length
  // The count may change after the first render: with 5 saved channels of this source, of which 4
  // are found, it goes from 5 to 4 when the lookup ends.
  const categories = useMemo(() => pickerCategories(count, summaries, adultUnlocked), [count, summaries, adultUnlocked])
  const subtitle = useMemo(
    () => connectionWords(activeSlots, sourceKey, maxConnections),
    [activeSlots, sourceKey, maxConnections],
  )
  const { first, onFocus } = useFirstFocus()
  return (
    <Sheet title={title} subtitle={subtitle} width={u(1320)} height={u(780)} onFocus={onFocus}>
      <Columns
        first={first}
        categories={categories}
        favorites={favorites}
        catalogView={catalogView}
        sourceKey={sourceKey}
        activeSlots={activeSlots}
        guide={guide}
        onPick={onPick}
      />
    </Sheet>
  )
}

/**
 * Both have to match: a favourite of another source, or one that is not a live channel, is not
 * counted.
 */
const isOwnChannel = ({ kind, sourceKey }: Favorite, own: string) => kind === 'live' && sourceKey === own

/** null until they were looked up. */
function useFavorites({ catalogView, source, favorites, adultUnlocked }: PickerInput): MultiviewChannel[] | null {
  // The promise has to outlive a render, since useAnswer and the effect below both hang on it.
  // Without the memo each render would start another lookup.
  const answer = useMemo(
    () => viewFavoriteChannels(catalogView, source, favorites, adultUnlocked),
    [catalogView, source, favorites, adultUnlocked],
  )
  const listings = useAnswer<Listing<Playable>[] | null>(answer, null)
  const [failed, setFailed] = useState(false)
  // A list that can't be read costs the favourites, not the channels.
  useEffect(() => {
    answer.catch(() => setFailed(true))
  }, [answer])
  return useMemo(() => {
    // An empty list ends the waiting after a failure: the count becomes 0 and Channels takes the
    // favourites as read, while null would keep them loading.
    if (!listings) return failed ? [] : null
    return favoriteChannels(catalogView, listings, favoriteSourceKey(source))
  }, [catalogView, listings, source, failed])
}

type ColumnsProps = Pick<Props, 'catalogView' | 'activeSlots' | 'guide' | 'onPick'> & {
  first: RefObject<View | null>
  categories: readonly PickerCategory[]
  favorites: readonly MultiviewChannel[] | null
  sourceKey: string
}

function Columns({ first, categories, favorites, ...lists }: ColumnsProps) {
  // Taken once, at mount, so a later change of the categories doesn't move the start. It is the
  // index of the first row, or 0 when there are no rows.
  const [start] = useState(categories[0]?.index ?? 0)
  const [chosen, setChosen] = useState(start)
  // Made once and kept, because the rows subscribe to this very object.
  const [mark] = useState(() => createFocusIndex(start))
  const { scrollToIndex, ...scrolls } = useFocusScroll<PickerCategory>()
  const calls = useStableCallbacks({
    // The index is the category's own number, by which the catalog is read, and the place is the
    // row's position, by which the list scrolls. The favourites row shows why both are needed: its
    // index is FAVORITES_INDEX, whatever its place. Swapped, they would open one category and
    // scroll to another.
    choose(index: number, place: number) {
      mark.land(index)
      setChosen(index)
      // At 0.4 the row rests just above the middle, so its neighbours on both sides stay in view.
      scrollToIndex({ index: place, viewPosition: 0.4, animated: true })
    },
  })
  // The ref for the first focus goes to the row at place 0, whichever category that is.
  const renderRow = useCallback(
    ({ item, index }: { item: PickerCategory; index: number }) => (
      <CategoryRow ref={index === 0 ? first : undefined} category={item} place={index} mark={mark} {...calls} />
    ),
    [first, mark, calls],
  )
  // With autoFocus, a column that is entered again gives the focus back to the row that had it
  // last, and to its first row on the first visit. So going right to the channels and back left
  // doesn't change the category.
  return (
    <Box style={styles.columns}>
      <TVFocusGuideView autoFocus style={styles.categories}>
        <FixedList
          {...WINDOW}
          {...scrolls}
          data={categories}
          keyExtractor={categoryKey}
          pitch={CATEGORY_ROW}
          renderItem={renderRow}
        />
      </TVFocusGuideView>
      <Box style={styles.divider} />
      <Channels {...lists} favorites={favorites} chosen={chosen} />
    </Box>
  )
}

type CategoryRowProps = {
  ref?: Ref<View>
  category: PickerCategory
  place: number
  mark: FocusIndex
  choose(index: number, place: number): void
}

const CategoryRow = memo(function CategoryRow({ ref, category, place, mark, choose }: CategoryRowProps) {
  const { index, name, count } = category
  // The snapshot is a boolean, so when the mark moves from one category to another, only the row
  // that was left and the row that was reached see a new value and render for it.
  const held = useSyncExternalStore(mark.subscribe, () => mark.get().index === index)
  // Focus has done all the work by the time of a press, which just repeats the choice.
  const land = () => choose(index, place)
  return (
    <GlassPressable
      ref={ref}
      tone="wash"
      held={held}
      accessibilityLabel={name}
      style={styles.category}
      onFocus={land}
      onPress={land}
    >
      <BrandText numberOfLines={1} style={styles.categoryName}>
        {name}
      </BrandText>
      <BrandText style={styles.count}>{count}</BrandText>
    </GlassPressable>
  )
})

type ChannelsProps = Omit<ColumnsProps, 'first' | 'categories'> & { chosen: number }

function Channels({ chosen, favorites, catalogView, sourceKey, activeSlots, guide, onPick }: ChannelsProps) {
  // A fast run through the categories doesn't wait for the channels of each.
  const wanted = useRested(chosen)
  // From here on everything goes by wanted, not by chosen. Mixing the two would give the items of
  // one category the name and adult flag of another. With no category at this index, the list read
  // from the catalog stays empty.
  const category = catalogView.categories('live')[wanted]
  const items = useCategoryItems(catalogView, 'live', wanted, PICKER_PAGE_SIZE)
  const read = useMemo(
    () =>
      category
        ? categoryChannels(items, { sourceKey, category: wanted, name: category.name, adult: category.adult === true })
        : [],
    [items, sourceKey, wanted, category],
  )
  const areFavorites = wanted === FAVORITES_INDEX
  // Favourites are read as soon as they are not null, even if there are none. A category is read
  // when its first channels are there, or when it has no size to wait for: with size 120 and no
  // channels yet it still loads, with size 0 it is done.
  const isRead = areFavorites ? favorites !== null : read.length > 0 || !category?.size
  // The rows come together with the category they belong to. The jump to the top watches that one
  // instead of wanted, so it happens when the rows change and not before.
  const { category: drawn, rows } = useSettled(wanted, areFavorites ? (favorites ?? NONE) : read, isRead)
  // Channels are matched by stream URL, so a row is marked as open whether it was reached through
  // the favourites or through a category.
  const openUrls = useMemo(() => new Set(activeSlots.map(({ channel }) => channel.descriptor.url)), [activeSlots])
  // One cache for as long as the column is mounted, shared by the programme lookups of all its
  // rows. As a WeakMap it doesn't keep its keys alive.
  const [cache] = useState<EntryCache>(() => new WeakMap())
  const { scrollToIndex, ...scrolls } = useFocusScroll<MultiviewChannel>()
  const calls = useStableCallbacks({
    land: (place: number) => scrollToIndex({ index: place, viewPosition: 0.4, animated: true }),
    pick: onPick,
  })
  // biome-ignore lint/correctness/useExhaustiveDependencies: another category starts at its top.
  useLayoutEffect(() => {
    // An empty list has no row 0 to scroll to. The jump is not animated and runs in a layout
    // effect, so the new rows are not first painted at the old offset.
    if (rows.length > 0) scrollToIndex({ index: 0, viewPosition: 0, animated: false })
  }, [drawn, scrollToIndex])
  // A new guide or another set of open tiles makes a new function, which is how the rows get to
  // show them. The time is read as a row renders.
  const renderRow = useCallback(
    ({ item, index }: { item: MultiviewChannel; index: number }) => (
      <ChannelRow
        channel={item}
        place={index}
        isOpen={openUrls.has(item.descriptor.url)}
        programme={currentProgrammeTitle(cache, guide, item.channelId, Date.now())}
        {...calls}
      />
    ),
    [openUrls, cache, guide, calls],
  )
  // No rows can mean two things, and isRead tells them apart: the category is empty, or its
  // channels are still on their way.
  if (rows.length === 0) {
    return (
      <Box style={styles.empty}>
        {isRead ? (
          <BrandText style={styles.emptyText}>No live channels in this category</BrandText>
        ) : (
          <LoadingWheel size={u(42)} />
        )}
      </Box>
    )
  }
  return (
    <TVFocusGuideView autoFocus style={styles.channels}>
      <FixedList
        {...WINDOW}
        {...scrolls}
        data={rows}
        keyExtractor={placeKey}
        pitch={CHANNEL_ROW}
        renderItem={renderRow}
      />
    </TVFocusGuideView>
  )
}

type ChannelRowProps = {
  channel: MultiviewChannel
  place: number
  isOpen: boolean
  programme: string | null
  land(place: number): void
  pick(channel: MultiviewChannel): void
}

/**
 * The parent works out isOpen and programme and passes plain values, so memo can skip a row while
 * its channel, place and callbacks are the same. Passing the guide or the set of URLs instead
 * would render every row on each change of them.
 */
const ChannelRow = memo(function ChannelRow({ channel, place, isOpen, programme, land, pick }: ChannelRowProps) {
  const { name, artworkUrl } = channel
  return (
    <GlassPressable
      tone="wash"
      accessibilityLabel={name}
      style={styles.channel}
      onFocus={() => land(place)}
      onPress={() => pick(channel)}
    >
      <LogoTile size="card" label={name} uri={artworkUrl} />
      <Box style={styles.words}>
        <BrandText numberOfLines={1} style={styles.name}>
          {name}
        </BrandText>
        {programme !== null && (
          <BrandText numberOfLines={1} style={styles.programme}>
            {programme}
          </BrandText>
        )}
      </Box>
      {isOpen && (
        <Box style={styles.pill}>
          <BrandText style={styles.pillText}>Open</BrandText>
        </Box>
      )}
    </GlassPressable>
  )
})

/**
 * Nine rows fill the category column at the start: of the sheet's 780, 80 go to padding, 52 to the
 * title, 30 to the subtitle and 24 to the margin, which leaves 594, or 9 times 66. A windowSize of
 * 5 keeps the visible part and about two more lengths on either side.
 */
const WINDOW = {
  initialNumToRender: 9,
  maxToRenderPerBatch: 6,
  windowSize: 5,
}
/**
 * One shared array, so that rows keep their identity from render to render while the favourites
 * are null.
 */
const NONE: readonly MultiviewChannel[] = []
const categoryKey = ({ index }: PickerCategory) => String(index)
// A row keeps its focus when another category's channels take its place.
const placeKey = (_: unknown, index: number) => String(index)

const styles = StyleSheet.create({
  columns: { flex: 1, flexDirection: 'row', gap: u(20), marginTop: u(24) },
  categories: { width: u(360) },
  divider: { width: 1, backgroundColor: color.hairline },
  channels: { flex: 1 },
  category: {
    height: CATEGORY_ROW - u(6),
    marginBottom: u(6),
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    gap: u(12),
    paddingHorizontal: u(18),
    borderRadius: u(14),
  },
  categoryName: { flexShrink: 1, color: color.ivory, fontFamily: font.medium, fontSize: u(24), lineHeight: u(32) },
  count: { color: color.muted, fontFamily: font.body, fontSize: u(20) },
  channel: {
    height: CHANNEL_ROW - u(6),
    marginBottom: u(6),
    flexDirection: 'row',
    alignItems: 'center',
    gap: u(18),
    paddingHorizontal: u(14),
    borderRadius: u(16),
  },
  words: { flex: 1, minWidth: 0 },
  name: { color: color.ivory, fontFamily: font.medium, fontSize: u(26), lineHeight: u(34) },
  programme: { color: color.muted, fontFamily: font.body, fontSize: u(20), lineHeight: u(28) },
  pill: { paddingHorizontal: u(14), paddingVertical: u(4), borderRadius: u(14), backgroundColor: color.raised },
  pillText: { color: color.text, fontFamily: font.medium, fontSize: u(18), lineHeight: u(26) },
  empty: { flex: 1, alignItems: 'center', justifyContent: 'center' },
  emptyText: { color: color.muted, fontFamily: font.medium, fontSize: u(26) },
})
