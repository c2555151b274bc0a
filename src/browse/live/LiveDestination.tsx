/*
 * Joins the catalogue, the favourites, the guide and the focus model into the props of the live
 * panel. The selected category first rests and then settles with its rows, so `drawn` may lag
 * behind `category`, and what concerns the visible channels goes by `drawn`. Effects keep focus on
 * a sensible row when rows or catalogue change, and the guide's place lives in a store that the
 * key handler and the callbacks read directly. The last channel of each category is kept in the
 * focus memory, which is changed in place.
 */
import { useEffect, useLayoutEffect, useMemo, useRef } from 'react'
import { whenAnswered } from '../../catalog/answer'
import type { CatalogView } from '../../catalog/view'
import type { DvrSchedule } from '../../dvr/records'
import { favoriteSourceKey } from '../../household/favorites'
import { useRested } from '../../ui/useRested'
import { useSettled } from '../../ui/useSettled'
import { useStableCallbacks } from '../../ui/useStableCallbacks'
import { useBrowseFocus, useFocusAt } from '../focus/context'
import {
  type ContentKey,
  channelKey,
  channelPosition,
  contentKey,
  contentKeyOf,
  FAVORITES_CATEGORY,
  isChannelKey,
  liveCategoryKey,
} from '../keys'
import type { CatalogBrowseProps } from '../types'
import { categoryAfterRefresh, favoriteAfterRefresh, positionAfterRefresh } from './afterRefresh'
import { type ChannelRow, firstFilled, placeOf, playItemOf } from './channelRows'
import { useGuideKeys, useGuidePlace, useGuidePlaces } from './guide/place'
import { afterLeft, afterRight, afterWaiting } from './guide/scrub'
import { type ChannelTimers, timersByChannel } from './guide/timers'
import { guideWindowAt, useGuideWindow } from './guide/window'
import { LivePanel } from './LivePanel'
import { useCategoryRows, useFavoriteRows, useOnAir } from './useLiveRows'

type Props = CatalogBrowseProps & {
  category: number
  onSelectCategory(category: number): void
  /** The playing channel's row, while the lists follow it. */
  synced: string | null
  /** A row that focus is being brought to. */
  armed: string | null
  focusItem(key: string): boolean
  /** The search lies over the channels. */
  searching: boolean
}

export function LiveDestination(props: Props) {
  const { catalog, source, favorites, category, synced, armed } = props
  const focus = useBrowseFocus()
  const { memory, model, mirror } = focus
  const categories = catalog.categories('live')

  // A fast run through the categories doesn't wait for the channels of each.
  const wanted = useRested(category)
  const favoriteRows = useFavoriteRows(catalog, source, favorites, props.adultUnlocked)
  // An index without a summary counts as open, since only `adult === true` locks.
  const isLocked = (index: number) => !props.adultUnlocked && categories[index]?.adult === true
  const listed = useCategoryRows(catalog, wanted, memory.lastChannels.get(wanted), isLocked(wanted))
  // False only for an unlocked category of the provider that reports a size but has no rows yet.
  // With a size of 40 and no rows it is still being read; with a size of 0 there is nothing to
  // wait for.
  const isRead = wanted === FAVORITES_CATEGORY || listed.length > 0 || isLocked(wanted) || !categories[wanted]?.size
  const { category: drawn, rows } = useSettled(wanted, wanted === FAVORITES_CATEGORY ? favoriteRows : listed, isRead)
  const { recording } = props
  const offset = useGuidePlace(place => place.offset)
  const window = useGuideWindow(props.hidden, offset)
  const entryFor = useOnAir({ ...props, rows, window })
  const timers = useTimers(recording?.schedules)
  const tucked = useFocusAt(isChannelKey)
  const latest = useRef(props)
  // Stands before the effect that follows the rows: layout effects run in the order they are
  // declared, so that one finds the current `covered` without running again whenever it changes.
  useLayoutEffect(() => {
    latest.current = props
  })

  // Has no dependency list because `lastChannels` is changed in place, and no dependency would
  // show that.
  useLayoutEffect(() => {
    focus.describe({
      shown: 'live',
      selectedCategory: category,
      lastChannel: memory.lastChannels.get(drawn),
      firstChannel: rows[0]?.key,
    })
  })
  useFollowRefresh(props, rows)
  const shown = useRef({ drawn, rows })
  // Runs when the drawn category or its rows change, and acts only if focus is on a channel and
  // nothing covers the screen. Within Favorites the old and new rows decide where focus goes;
  // otherwise a focused channel that still belongs here keeps it, and one that doesn't gives way
  // to the category's last channel, then to its first row. The snapshot is replaced before the
  // early return, so the next run compares with the rows just before it.
  useLayoutEffect(() => {
    const before = shown.current
    shown.current = { drawn, rows }
    const focused = mirror.get()
    if (!isChannelKey(focused) || latest.current.covered) return
    const areFavorites = drawn === FAVORITES_CATEGORY && before.drawn === drawn
    const moved = areFavorites && favoriteAfterRefresh(before.rows, rows, contentKeyOf(focused))
    // A quick Right came before the list did: it entered the channels of the category that is gone now.
    const isHere = channelPosition(focused, drawn) >= 0 || placeOf(rows, contentKeyOf(focused)) >= 0
    const key = moved || (isHere ? contentKeyOf(focused) : (memory.lastChannels.get(drawn) ?? rows[0]?.key))
    if (key && contentKey(key) !== focused) model.arm(contentKey(key))
  }, [drawn, rows, memory, mirror, model])

  const hasFavorites = favoriteRows.length > 0
  const { onSelectCategory } = props
  // Without favourites their category can't stay selected, so the first filled one takes over.
  const favoritesGone = category === FAVORITES_CATEGORY && !hasFavorites
  useEffect(() => {
    if (favoritesGone) onSelectCategory(firstFilled(catalog.categories('live')))
  }, [favoritesGone, catalog, onSelectCategory])

  const places = useGuidePlaces()
  // Elsewhere the guide is at now again.
  useEffect(() => () => void places.backToNow(), [places])
  const isOff = !recording || props.covered || props.hidden || props.searching
  const programmesOf = ({ id }: ChannelRow) => (id && entryFor(id)?.programmes) || []
  useGuideKeys(!isOff, key => {
    // Focus that is on no listed channel gives no row, and the key is then ignored.
    const row = rows[placeOf(rows, contentKeyOf(mirror.get()))]
    if (!row) return
    const place = places.get()
    // A key held down comes faster than the list is drawn.
    const at = { row: row.key, programmes: programmesOf(row), window: guideWindowAt(window.nowMs, place.offset) }
    places.set(key === 'left' ? afterLeft(place, at) : afterRight(place, at))
  })
  // Runs after every commit, so a scrubbed row is looked at again once its programmes or the
  // window have changed. A row that is no longer listed is left alone.
  useLayoutEffect(() => {
    const place = places.get()
    const row = rows[placeOf(rows, place.scrubbed?.row)]
    if (row) places.set(afterWaiting(place, { row: row.key, programmes: programmesOf(row), window }))
  })

  const calls = useStableCallbacks({
    focusCategory: props.focusItem,
    // A locked category asks for the unlock instead of moving focus. The channels may have no
    // entry to arm, and then nothing happens.
    open(index: number) {
      if (isLocked(index)) return props.onUnlockAdult()
      const { channels } = mirror.entries()
      if (channels) model.arm(channels)
    },
    menu(index: number) {
      const summary = categories[index]
      if (summary) props.onCategoryMenu?.(summary)
    },
    // A refused focus returns false before anything is stored, and the list then doesn't scroll.
    // Moving to another row drops the scrubbed programme but keeps the guide's offset.
    focusChannel(key: string) {
      if (!props.focusItem(key)) return false
      memory.lastChannels.set(drawn, key)
      const place = places.get()
      if (place.scrubbed && place.scrubbed.row !== key) places.set({ ...place, scrubbed: null })
      return true
    },
    // A programme scrubbed on this very row goes to `recording.onChoose` instead of starting the
    // channel. It is found by its exact start, so if the entry no longer lists that start, the
    // channel plays.
    play(row: ChannelRow) {
      const { scrubbed } = places.get()
      const programme =
        scrubbed?.row === row.key &&
        row.id &&
        entryFor(row.id)?.programmes?.find(each => each.startMs === scrubbed.startMs)
      if (recording && programme) return recording.onChoose(row, programme)
      const name = categories[drawn]?.name
      // Left out altogether when the drawn category has no summary to take a name from.
      const liveOrigin = name !== undefined && { sourceKey: favoriteSourceKey(source), category: drawn, name }
      props.onPlay({ ...playItemOf(row), ...(liveOrigin && { liveOrigin }) })
    },
  })
  return (
    <LivePanel
      categories={categories}
      favoritesShown={hasFavorites}
      locksShown={!props.adultUnlocked}
      locked={isLocked(drawn)}
      selected={category}
      followSelected={synced !== null}
      drawn={drawn}
      channels={rows}
      empty={isRead && rows.length === 0}
      startKey={memory.lastChannels.get(drawn)}
      entryFor={entryFor}
      window={window}
      timers={timers}
      scrollToKey={synced ?? armed}
      tucked={tucked}
      onFocusCategory={calls.focusCategory}
      onSelectCategory={onSelectCategory}
      onOpenCategory={calls.open}
      onCategoryMenu={calls.menu}
      onFocusChannel={calls.focusChannel}
      onPlay={calls.play}
    />
  )
}

/**
 * Each result is handed to the next call as the previous map. Rows compare their timers by
 * identity, so an array that stays the same spares its row a redraw.
 */
function useTimers(schedules: readonly DvrSchedule[] = NONE): ChannelTimers {
  const last = useRef<ChannelTimers>(new Map())
  return useMemo(() => {
    last.current = timersByChannel(schedules, last.current)
    return last.current
  }, [schedules])
}

/**
 * One shared array, since a default of `[]` would be new on each render and run the memo again.
 */
const NONE: never[] = []

/** Keeps the viewer on the same category and channel when a refreshed catalogue lists them elsewhere. */
function useFollowRefresh({ catalog, category, covered, onSelectCategory }: Props, rows: readonly ChannelRow[]): void {
  const { memory, model, mirror } = useBrowseFocus()
  const before = useRef<{ catalog: CatalogView; rows: readonly ChannelRow[] }>({ catalog, rows })
  useEffect(() => {
    const { catalog: oldCatalog, rows: oldRows } = before.current
    before.current = { catalog, rows }
    // Rows may change under the same catalogue. The snapshot above has taken them in by then, so a
    // later refresh starts from the latest ones.
    if (oldCatalog === catalog) return
    const next = categoryAfterRefresh(oldCatalog.categories('live'), catalog.categories('live'), category)
    // The remembered keys are built from positions, which another catalogue may have given to
    // other channels.
    memory.lastChannels.clear()
    if (next !== category) onSelectCategory(next)
    const focused = mirror.get()
    // While something covers the screen only the mirror is changed; otherwise the model is armed
    // to bring focus there.
    const moveTo = (key: ContentKey) => {
      if (contentKey(key) === focused) return
      if (covered) mirror.set(contentKey(key))
      else model.arm(contentKey(key))
    }
    if (contentKeyOf(focused) === liveCategoryKey(category)) {
      moveTo(liveCategoryKey(next))
      return
    }
    const row = oldRows[placeOf(oldRows, contentKeyOf(focused))]
    // Favorites are left to the layout effect that compares the old and new favourite rows.
    if (!row || next === FAVORITES_CATEGORY) return
    const move = (position: number) => {
      // Focus may have gone on while the place was looked up.
      if (position < 0 || mirror.get() !== focused) return
      const key = channelKey(next, position)
      memory.lastChannels.set(next, key)
      moveTo(key)
    }
    whenAnswered(positionAfterRefresh(catalog, next, row), move)
  })
}
