import { useLayoutEffect, useMemo, useRef } from 'react'
import { StyleSheet, View } from 'react-native'
import { channelUrl } from '../../channels/address'
import { CHANNEL_LOGO_IMAGES } from '../../channels/logoImages'
import type { NowNext } from '../../live/records'
import { u } from '../../ui/theme/layout'
import { useStableCallbacks } from '../../ui/useStableCallbacks'
import { useBrowseFocus } from '../focus/context'
import { contentKey, contentKeyOf, MY_CHANNELS, myChannelKey } from '../keys'
import { LIVE_INSET } from '../sizes'
import type { CatalogBrowseProps, MyChannelsBrowse } from '../types'
import { ChannelList } from './ChannelList'
import { type ChannelRow, placeOf, playItemOf } from './channelRows'
import { useGuideWindow } from './guide/window'
import { ListPanel } from './ListPanel'
import { programmesNow } from './programmesNow'

type Props = CatalogBrowseProps & {
  /** The playing channel's row, while the list follows it. */
  synced: string | null
  /** A row that focus is being brought to. */
  armed: string | null
  focusItem(key: string): boolean
}

/** The household's own channels, in the same list as those of a provider. */
export function MyChannelsDestination({ myChannels, synced, armed, hidden, ...props }: Props) {
  const focus = useBrowseFocus()
  const { memory } = focus
  const rows = useRows(myChannels)
  const window = useGuideWindow(hidden)
  const programmesOf = myChannels?.programmesOf
  const { nowMs } = window
  const entryFor = useMemo(() => {
    // The same entry each time, so that a list that scrolls draws no row again.
    const entries = new Map<string, NowNext>()
    return (id: string) => {
      const entry = entries.get(id) ?? programmesNow(programmesOf?.(id) ?? [], nowMs)
      entries.set(id, entry)
      return entry
    }
  }, [programmesOf, nowMs])
  useLayoutEffect(() => {
    focus.describe({
      shown: 'my-channels',
      selectedCategory: MY_CHANNELS,
      lastChannel: memory.lastChannels.get(MY_CHANNELS),
      firstChannel: rows[0]?.key,
    })
  })
  useFollowRows(rows, props.covered)
  const calls = useStableCallbacks({
    focus(key: string) {
      if (!props.focusItem(key)) return false
      memory.lastChannels.set(MY_CHANNELS, key)
      return true
    },
    play(row: ChannelRow) {
      // Its id is none of the provider's, which must not be asked about it.
      const { channelId: _, ...item } = playItemOf(row)
      props.onPlay(item)
    },
    edit: (row: ChannelRow) => row.id && props.onEditChannel?.(row.id),
  })
  return (
    <ListPanel>
      {height => (
        <View style={styles.list}>
          <ChannelList
            category={MY_CHANNELS}
            channels={rows}
            empty={rows.length === 0}
            startKey={memory.lastChannels.get(MY_CHANNELS)}
            entryFor={entryFor}
            inset={0}
            height={height}
            scrollToKey={synced ?? armed}
            window={window}
            onFocusItem={calls.focus}
            onPlay={calls.play}
            {...(props.onEditChannel && { onEdit: calls.edit })}
          />
        </View>
      )}
    </ListPanel>
  )
}

/** Brings the viewer to the next channel when theirs was hidden or deleted. */
function useFollowRows(rows: readonly ChannelRow[], covered: boolean): void {
  const { mirror, model } = useBrowseFocus()
  const before = useRef(rows)
  useLayoutEffect(() => {
    // The editor may bring the channel back before it closes.
    if (covered) return
    const place = placeOf(before.current, contentKeyOf(mirror.get()))
    const was = before.current[place]
    before.current = rows
    if (!was || placeOf(rows, was.key) >= 0) return
    const next = rows[Math.min(place, rows.length - 1)]
    if (!next) return
    mirror.set(contentKey(next.key))
    model.arm(contentKey(next.key))
  }, [rows, covered, mirror, model])
}

function useRows(myChannels: MyChannelsBrowse | null): ChannelRow[] {
  const channels = myChannels?.channels
  return useMemo(
    () =>
      (channels ?? []).map(({ id, name, logo = '' }) => ({
        key: myChannelKey(id),
        name,
        id,
        logo: CHANNEL_LOGO_IMAGES[logo],
        adult: false,
        descriptor: { url: channelUrl(id) },
      })),
    [channels],
  )
}

const styles = StyleSheet.create({
  list: { position: 'absolute', top: u(22), bottom: u(22), left: LIVE_INSET, right: LIVE_INSET },
})
