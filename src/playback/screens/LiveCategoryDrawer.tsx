// The channels of the category being watched, beside the picture.

import { memo, useCallback, useEffect, useRef, useState, useSyncExternalStore } from 'react'
import { Animated, StyleSheet, TVFocusGuideView, View } from 'react-native'
import { idsAround } from '../../live/nowNextLoader'
import type { Guide, NowNext, Playable, Source } from '../../live/records'
import { useNowNext } from '../../live/useNowNext'
import { clockTime } from '../../ui/clock'
import { FixedList } from '../../ui/FixedList'
import { useFocusScroll } from '../../ui/glass/focusScroll'
import { GlassBar } from '../../ui/glass/GlassBar'
import { GlassPressable } from '../../ui/glass/GlassPressable'
import { GlassPanel } from '../../ui/glass/layers'
import { keyWords } from '../../ui/keyWords'
import { LogoTile } from '../../ui/LogoTile'
import { MarqueeText } from '../../ui/MarqueeText'
import { useReducedMotion } from '../../ui/motion/reduceMotion'
import { MediaBrandProvider } from '../../ui/theme/BrandContext'
import { BrandText } from '../../ui/theme/BrandText'
import { font } from '../../ui/theme/fonts'
import { u } from '../../ui/theme/layout'
import { color } from '../../ui/theme/palette'
import { focusMotion } from '../../ui/theme/timings'
import { useNow } from '../../ui/useNow'
import { useStableCallbacks } from '../../ui/useStableCallbacks'
import type { PlayItem } from '../playItem'
import { DRAWER_PAGE, type DrawerCategory, isPaged } from './drawerCategory'
import { useDrawerRows } from './drawerPages'
import { createFocusIndex, type FocusIndex } from './focusIndex'
import { minutesLeft, onAirAt, progressOf } from './onAir'

/**
 * The distance from one row to the next, gap included: the row style is ROW less u(8) high with a
 * margin of u(8). The list gets the same number as its pitch, so the three must change together.
 */
const ROW = u(124)
const REST_MS = 180
/**
 * Every tick passes a new `now` to the rows and the playing card, which moves their bars and
 * minutes on.
 */
const TICK_MS = 15_000
const ROWS_AHEAD = 6
/** More than the panel has room for. */
const FIRST_ROWS = 8
/**
 * The panel ends at u(28) + u(620) = u(648) from the left, so a shift of u(700) hides it
 * completely.
 */
const HIDDEN = -u(700)

type Props = {
  category: DrawerCategory['category']
  source: Source
  playing: PlayItem
  guide: Guide | null
  /**
   * Answers with a record, so the order of the ids and of the answers doesn't matter.
   */
  loadNowNext(source: Source, ids: readonly string[]): Promise<Record<string, NowNext>>
  onChoose(item: PlayItem): void
}

/**
 * The focused index lives in a small store outside React state. A move of the focus writes to it
 * through `land`, and three readers take from it what they need: the page to load, the place shown
 * in the heading, and the rows to fetch programmes for. Loaded rows and their entries then come
 * back down through renderRow.
 */
export function LiveCategoryDrawer({ category, source, playing, guide, loadNowNext, onChoose }: Props) {
  // A paged category states its size, since not all its rows need to be loaded; any other has all
  // its items at hand.
  const size = isPaged(category) ? category.size : category.items.length
  // Fixed at mount. If another channel starts to play while the drawer is open, the starting row
  // and the preferred focus stay where they were.
  const [start] = useState(() => startOf(category, playing))
  const [focus] = useState(() => createFocusIndex(start))
  // The snapshot is the page number and not the index, so the whole drawer renders again only when
  // the focus crosses into another page.
  const focusedPage = useSyncExternalStore(focus.subscribe, () => Math.floor(focus.get().index / DRAWER_PAGE))
  // A row may be undefined while its page is on the way. It keeps its place in the list and is
  // drawn as a skeleton.
  const rows = useDrawerRows(category, focusedPage)
  const now = useNow(TICK_MS)
  const entryFor = useEntries({ category, source, guide, rows, focus, now, loadNowNext })
  const { scrollToIndex, ...scrolls } = useFocusScroll<Playable | undefined>()
  const calls = useStableCallbacks({
    land(index: number) {
      // The store is written before the scroll, so its subscribers already have the new index. The
      // row then settles 40 percent of the way down the list, at once and without animation.
      focus.land(index)
      scrollToIndex({ index, viewPosition: 0.4, animated: false })
    },
    // Turns a row into something to play. The optional fields are left out when empty and not set
    // to undefined. The adult mark comes from the category, and liveOrigin is carried over from
    // what is playing now, because the row supplies neither.
    choose({ name, artworkUrl, descriptor, id }: Playable) {
      const { liveOrigin } = playing
      onChoose({
        name,
        kind: 'live',
        adult: category.adult === true,
        descriptor,
        ...(artworkUrl && { artworkUrl }),
        ...(id && { channelId: id }),
        ...(liveOrigin && { liveOrigin }),
      })
    },
  })

  // The list opens at the playing channel, while the panel still slides in.
  useEffect(() => scrollToIndex({ index: start, viewPosition: 0.4, animated: false }), [scrollToIndex, start])

  // Taking the string out lets renderRow depend on the address alone, so a new `playing` object
  // with the same address doesn't renew it.
  const playingUrl = playing.descriptor.url
  // A change in any dependency gives the list a new function and makes it draw its rows again;
  // DrawerRow's memo then skips those whose props are all the same. `calls` is spread into every
  // row, so it has to keep its identity for that to work.
  const renderRow = useCallback(
    ({ item, index }: { item: Playable | undefined; index: number }) => (
      <DrawerRow
        row={item}
        index={index}
        preferred={index === start}
        watching={item?.descriptor.url === playingUrl}
        entry={item?.id ? entryFor(item.id) : undefined}
        now={now}
        {...calls}
      />
    ),
    [calls, entryFor, now, playingUrl, start],
  )
  // useEntrance is a hook called inside this markup. An early return added above would change the
  // order of hooks between renders, which React doesn't allow.
  return (
    <MediaBrandProvider>
      <Animated.View style={[styles.panel, { transform: [{ translateX: useEntrance() }] }]}>
        <GlassPanel radius={u(28)} />
        <TVFocusGuideView trapFocusUp trapFocusDown trapFocusLeft trapFocusRight style={styles.content}>
          <BrandText style={styles.kicker}>IN THIS CATEGORY</BrandText>
          <BrandText numberOfLines={1} style={styles.heading}>
            {category.name}
          </BrandText>
          <View style={styles.counts}>
            <BrandText style={styles.count}>{`${size} channels`}</BrandText>
            <Place focus={focus} size={size} />
          </View>
          <FixedList
            {...scrolls}
            style={styles.list}
            data={rows}
            // Focus would go to the first row if the playing one were not among those drawn first. A list that needs no
            // scrolling for it must start at its top: it would never draw the rows above.
            initialScrollIndex={start < FIRST_ROWS ? 0 : start}
            initialNumToRender={FIRST_ROWS}
            maxToRenderPerBatch={6}
            windowSize={5}
            keyExtractor={placeKey}
            pitch={ROW}
            renderItem={renderRow}
          />
          <View style={styles.hints}>
            <BrandText style={styles.hint}>{`${keyWords.browse} Browse`}</BrandText>
            <BrandText style={styles.hint}>{`${keyWords.select} Watch`}</BrandText>
            <BrandText style={styles.hint}>{`${keyWords.close} Close`}</BrandText>
          </View>
        </TVFocusGuideView>
      </Animated.View>
      <PlayingCard playing={playing} entry={playing.channelId ? entryFor(playing.channelId) : undefined} now={now} />
    </MediaBrandProvider>
  )
}

function startOf(category: DrawerCategory['category'], playing: PlayItem): number {
  // A paged category brings the playing channel's place with it, as that row may not be loaded
  // yet.
  if (isPaged(category)) return category.playingAt
  // findIndex gives -1 when the playing channel isn't in the list, and the limit turns that into
  // the first row.
  return Math.max(
    0,
    category.items.findIndex(row => row.descriptor.url === playing.descriptor.url),
  )
}

type EntriesInput = Pick<Props, 'category' | 'source' | 'guide' | 'loadNowNext'> & {
  rows: readonly (Playable | undefined)[]
  focus: FocusIndex
  now: number
}

/**
 * Asks for the programmes of the rows around the focus and returns the lookup for them. It asks on
 * mount, on each move of the focus, and whenever the rows or the category change, as when a page
 * arrives.
 */
function useEntries({ category, source, guide, rows, focus, now, loadNowNext }: EntriesInput) {
  const { entryFor, isUncovered, want } = useNowNext({ guide, nowMs: now, loadNowNext, restMs: REST_MS })
  // biome-ignore lint/correctness/useExhaustiveDependencies: another category asks anew about its own rows.
  useEffect(() => {
    // The index is read from the store at the moment of asking. It is therefore never stale, and
    // it needn't be a dependency that would subscribe anew on each move.
    const ask = () =>
      want({ source, previewId: null, rowIds: idsAround(rows, focus.get().index, isUncovered, ROWS_AHEAD) })
    // subscribe reports later moves, so the rows around the starting place need this first call.
    ask()
    // Returns the unsubscribe function as the effect's cleanup, so an old `ask` with old rows
    // isn't called again.
    return focus.subscribe(ask)
  }, [category, focus, isUncovered, rows, source, want])
  return entryFor
}

/** The panel slides in once it is known whether it may. */
function useEntrance(): Animated.Value {
  const reduced = useReducedMotion()
  const [offset] = useState(() => new Animated.Value(HIDDEN))
  // A ref and not state, because it only guards the effect and needn't cause a render.
  const entered = useRef(false)
  useEffect(() => {
    // While the setting is unknown the panel stays off the screen and the effect waits for the
    // next value. Once it has entered, a later change of the setting doesn't play the entrance
    // again.
    if (reduced === 'unknown' || entered.current) return
    entered.current = true
    if (reduced === 'on') offset.setValue(0)
    else Animated.timing(offset, { ...focusMotion, toValue: 0, useNativeDriver: true }).start()
  }, [reduced, offset])
  return offset
}

function Place({ focus, size }: { focus: FocusIndex; size: number }) {
  // Subscribes to the index itself, so a step within a page renders this text and not the drawer
  // around it.
  const index = useSyncExternalStore(focus.subscribe, () => focus.get().index)
  if (size === 0) return null
  // The index counts from 0 and the text from 1: index 4 of 50 reads "5 / 50". The limit keeps the
  // first number from passing the second if the category has become shorter.
  return <BrandText style={styles.count}>{`${Math.min(size, index + 1)} / ${size}`}</BrandText>
}

type RowProps = {
  row: Playable | undefined
  index: number
  preferred: boolean
  watching: boolean
  entry: NowNext | undefined
  now: number
  land(index: number): void
  choose(row: Playable): void
}

/**
 * The pressable is the same element whether the row is loaded or not, and only its content changes
 * from skeleton to channel. A row that isn't loaded can take the focus and so lead to its page
 * being loaded, but pressing it does nothing.
 */
const DrawerRow = memo(function DrawerRow({ row, index, preferred, watching, entry, now, land, choose }: RowProps) {
  return (
    <GlassPressable
      tone="wash"
      hasTVPreferredFocus={preferred}
      accessibilityLabel={row?.name}
      style={styles.row}
      onFocus={() => land(index)}
      onPress={() => row && choose(row)}
    >
      {({ focused }) =>
        row ? <RowContent row={row} focused={focused} watching={watching} entry={entry} now={now} /> : <Skeleton />
      }
    </GlassPressable>
  )
})

type ContentProps = { row: Playable; focused: boolean; watching: boolean; entry: NowNext | undefined; now: number }

/**
 * The detail line is kept short when it has to share its space. With a next programme and minutes
 * left, it shows only the minutes before the "Next" part; otherwise it shows the start and end
 * times, followed by the minutes if there are some. With no current programme the bar and the
 * separating dot go as well, and "Next" stands alone.
 */
function RowContent({ row, focused, watching, entry, now }: ContentProps) {
  const { programme, title, next } = onAirAt(entry, now)
  // Stays undefined without a programme. An empty result counts the same in the tests below, so no
  // dangling dot is drawn.
  const left = programme && minutesLeft(programme.endMs, now)
  return (
    <>
      <LogoTile label={row.name} uri={row.artworkUrl} size="row" />
      <View style={styles.texts}>
        <View style={styles.line}>
          <MarqueeText text={row.name} active={focused} style={title === '' ? styles.onlyName : styles.name} />
          {watching && (
            <View style={styles.watching}>
              <BrandText style={styles.watchingText}>Watching</BrandText>
            </View>
          )}
        </View>
        {title !== '' && <MarqueeText text={title} active={focused} style={styles.title} />}
        {(programme || next !== '') && (
          <View style={styles.line}>
            {programme && <Progress width={u(88)} percent={progressOf(programme, now)} />}
            {programme && (
              <BrandText style={styles.detail}>
                {next !== '' && left ? left : `${timesOf(programme)}${left ? ` · ${left}` : ''}`}
              </BrandText>
            )}
            {next !== '' && (
              <BrandText numberOfLines={1} style={[styles.detail, styles.shrinks]}>
                {`${programme ? '· ' : ''}Next: ${next}`}
              </BrandText>
            )}
          </View>
        )}
      </View>
    </>
  )
}

/**
 * Shares the `texts` column with the loaded row, so the bars stand where the channel's texts will.
 * The row's own style fixes the height, so nothing below moves when the content arrives.
 */
function Skeleton() {
  return (
    <>
      <View style={styles.boneLogo} />
      <View style={styles.texts}>
        <View style={[styles.bone, { width: u(220) }]} />
        <View style={[styles.bone, { width: u(320) }]} />
      </View>
    </>
  )
}

/**
 * Name and logo come from the item being played, and only the programme comes from the entry. The
 * card therefore stays up with the name alone when the item has no channel id or no entry has been
 * found.
 */
function PlayingCard({ playing, entry, now }: { playing: PlayItem; entry: NowNext | undefined; now: number }) {
  const { programme, title } = onAirAt(entry, now)
  const left = programme && minutesLeft(programme.endMs, now)
  return (
    <View pointerEvents="none" style={styles.playing}>
      <GlassBar glass style={styles.playingCard}>
        <LogoTile label={playing.name} uri={playing.artworkUrl} size="row" />
        <View style={styles.texts}>
          <BrandText numberOfLines={1} style={styles.onlyName}>
            {playing.name}
          </BrandText>
          {title !== '' && (
            <BrandText numberOfLines={1} style={styles.title}>
              {title}
            </BrandText>
          )}
          {programme && (
            <View style={styles.line}>
              <Progress width={u(160)} percent={progressOf(programme, now)} />
              <BrandText style={styles.detail}>{`${timesOf(programme)}${left ? ` · ${left}` : ''}`}</BrandText>
            </View>
          )}
        </View>
      </GlassBar>
    </View>
  )
}

/**
 * The width arrives already scaled by u(). The track clips its fill, so a percentage above 100
 * would not spill over the texts beside it.
 */
function Progress({ width, percent }: { width: number; percent: number }) {
  return (
    <View style={[styles.track, { width }]}>
      <View style={[styles.fill, { width: `${percent}%` }]} />
    </View>
  )
}

function timesOf({ startMs, endMs }: { startMs: number; endMs: number }): string {
  return `${clockTime(startMs)} – ${clockTime(endMs)}`
}

// A row keeps its control, and its focus, when its page arrives.
const placeKey = (_: unknown, index: number) => String(index)

/**
 * The base for both name styles. With a programme title the name is small and muted above it;
 * without one, onlyName overrides the colour and size to make it the main line. The overrides must
 * follow the spread, or the base would win.
 */
const name = { color: color.muted, fontFamily: font.medium, fontSize: u(21), lineHeight: u(28) }
const styles = StyleSheet.create({
  panel: { position: 'absolute', top: u(28), bottom: u(28), left: u(28), width: u(620), borderRadius: u(28) },
  content: { flex: 1, paddingTop: u(32), paddingBottom: u(24), paddingHorizontal: u(20) },
  kicker: { marginHorizontal: u(16), color: color.muted, fontFamily: font.semi, fontSize: u(18), letterSpacing: u(3) },
  heading: {
    marginHorizontal: u(16),
    color: color.ivory,
    fontFamily: font.display,
    fontSize: u(46),
    lineHeight: u(56),
  },
  counts: { flexDirection: 'row', justifyContent: 'space-between', marginHorizontal: u(16), marginBottom: u(16) },
  count: { color: color.muted, fontFamily: font.body, fontSize: u(20) },
  list: { flex: 1 },
  row: {
    height: ROW - u(8),
    marginBottom: u(8),
    flexDirection: 'row',
    alignItems: 'center',
    gap: u(18),
    paddingHorizontal: u(16),
    borderRadius: u(16),
  },
  texts: { flex: 1, minWidth: 0, gap: u(2) },
  line: { flexDirection: 'row', alignItems: 'center', gap: u(10) },
  name,
  onlyName: { ...name, color: color.ivory, fontSize: u(28), lineHeight: u(36) },
  title: { color: color.ivory, fontFamily: font.medium, fontSize: u(25), lineHeight: u(32) },
  detail: { color: color.muted, fontFamily: font.body, fontSize: u(18), lineHeight: u(24) },
  shrinks: { flexShrink: 1 },
  watching: { paddingHorizontal: u(10), borderRadius: u(10), backgroundColor: color.raised },
  watchingText: { color: color.text, fontFamily: font.medium, fontSize: u(16), lineHeight: u(24) },
  track: { height: u(4), borderRadius: u(2), backgroundColor: color.track, overflow: 'hidden' },
  fill: { height: '100%', backgroundColor: color.ivory },
  bone: { height: u(18), marginVertical: u(5), borderRadius: u(6), backgroundColor: color.raised },
  boneLogo: { width: u(64), height: u(64), borderRadius: u(12), backgroundColor: color.raised },
  hints: { flexDirection: 'row', gap: u(28), marginTop: u(16), marginHorizontal: u(16) },
  hint: { color: color.muted, fontFamily: font.medium, fontSize: u(19) },
  playing: { position: 'absolute', right: u(96), bottom: u(64), maxWidth: u(760) },
  playingCard: { flexDirection: 'row', alignItems: 'center', gap: u(20), padding: u(22), borderRadius: u(24) },
})
