// The one stream that plays: starts it, clears away what belonged to it, and moves its picture between the full screen
// and the preview window.

import type { CatalogBrowseHandle, PreviewRect } from '../../browse/types'
import { type Answer, answered, thenAnswer, whenAnswered } from '../../catalog/answer'
import { startStream } from '../../device/playbackGate'
import { favoriteSourceKey } from '../../household/favorites'
import type { PlaybackDescriptor } from '../../live/descriptor'
import type { SourceLoader } from '../../live/loader'
import type { NowNext, Source } from '../../live/records'
import type { PlaybackController } from '../../playback/controller'
import type { PlayItem } from '../../playback/playItem'
import type { PlaybackSplit } from '../../playback/split'
import type { AppState, AppStore } from '../state/appState'
import { descriptorOfNow } from '../state/derived/source'
import type { Multiview } from '../state/multiview'
import { NOTHING_PLAYING, type PlayFailure, type PlayMode } from '../state/player'

export type StreamsPorts = {
  store: AppStore
  controller: PlaybackController
  split: PlaybackSplit
  loader: Pick<SourceLoader, 'loadCatchUp' | 'loadNowNext'>
  /** What the guide knows to be on: the provider may not say, or not soon. */
  onAir(channelId: string): NowNext | undefined
  browse(): CatalogBrowseHandle | null
  remember(item: PlayItem): void
  /** Something else plays now than the tuned channel of My Channels, or nothing. */
  leaveTuned?(): void
}

export type Streams = ReturnType<typeof createStreams>

/** A live channel is never given up. With a password that its provider no longer takes it would be asked for in vain. */
export function asksWithFormerPassword(state: AppState): boolean {
  const { playback, playingItem } = state
  if (playback.status !== 'playing' || !playback.buffering || !playback.descriptor.live) return false
  return playingItem?.kind === 'live' && descriptorOfNow(state, playingItem.descriptor).url !== playback.descriptor.url
}

export function createStreams(ports: StreamsPorts) {
  const { store, controller, split, loader, onAir, browse, remember, leaveTuned } = ports
  /** Answers that belong to an older stream are dropped by this. */
  let stream = 0
  const current = () => store.getState()

  function refresh(): void {
    const playback = split.read(controller.getState())
    if (playback !== current().playback) store.setState({ playback })
  }

  function present(mode: PlayMode): void {
    const { previewRect } = current()
    store.setState({ inPreview: mode === 'preview' })
    if (mode === 'full') controller.present({ kind: 'full' })
    else if (previewRect) controller.present({ kind: 'window', ...previewRect })
  }

  /**
   * Clears all that belonged to the stream, and with it the tiles that it was opened from, if there are no others to take
   * its place. The controller is stopped by whoever needs it stopped.
   */
  function reset(multiview: Multiview | null = null): void {
    leaveTuned?.()
    stream += 1
    split.read({ status: 'idle' })
    store.setState({ ...NOTHING_PLAYING, multiview })
    if (!multiview) browse()?.hold()
  }

  /**
   * Whether the current source has the channel. Recents and the channel before this one may come from another source,
   * where the same id is some other channel.
   */
  function isListed(item: PlayItem): Answer<boolean> {
    const { source, view } = current()
    if (!source || !view) return answered(false)
    if (item.liveOrigin?.sourceKey === favoriteSourceKey(source)) return answered(true)
    return thenAnswer(view.listings('live', item.descriptor.url), listings => listings.length > 0)
  }

  /** Asks the provider about the playing channel, if it is one that the current source lists. */
  function whenListed(
    item: PlayItem,
    ask: (source: Source, channelId: string, isCurrent: () => boolean) => void,
  ): void {
    const { source } = current()
    const { channelId } = item
    if (!channelId || !source) return
    const of = stream
    const isCurrent = () => of === stream && current().source === source
    const askIf = (isThere: boolean) => {
      if (isThere && isCurrent()) ask(source, channelId, isCurrent)
    }
    // The name of the programme stands in the first picture when it is known.
    whenAnswered(isListed(item), askIf)
  }

  function play(descriptor: PlaybackDescriptor): void {
    const { bootstrap } = current()
    if (bootstrap) startStream(controller, bootstrap, descriptorOfNow(current(), descriptor))
    refresh()
  }

  /** What is on, and what can be caught up on. */
  function askAboutChannel(item: PlayItem): void {
    whenListed(item, (source, channelId, isCurrent) => {
      if (!current().playingNowNext) store.setState({ playingNowNext: onAir(channelId) ?? null })
      const tell = (told?: NowNext) => {
        if (!isCurrent()) return
        const entry = told?.now || told?.next ? told : onAir(channelId)
        if (entry) store.setState({ playingNowNext: entry })
      }
      loader.loadNowNext(source, [channelId]).then(
        entries => tell(entries[channelId]),
        () => tell(),
      )
      loader.loadCatchUp(source, channelId).then(
        catchUpProgrammes => {
          const { tracksOpen, tracksSection } = current()
          // In an open list the focus would come to stand on another programme, or on none.
          const isChosenFrom = tracksOpen && tracksSection === 'catch-up'
          if (isCurrent() && !isChosenFrom) store.setState({ catchUpProgrammes })
        },
        () => {},
      )
    })
  }

  return {
    refresh,
    present,
    reset,

    /** For channels that play for hours, and go on where the television slept for days. */
    askAgain(): void {
      const { playingItem } = current()
      if (playingItem) askAboutChannel(playingItem)
    },

    askWithNewPassword(): void {
      const { playingItem } = current()
      if (playingItem && asksWithFormerPassword(current())) play({ ...playingItem.descriptor, live: true })
    },

    start(item: PlayItem, mode: PlayMode, descriptor: PlaybackDescriptor, quiet: boolean): void {
      const { bootstrap, source, view } = current()
      if (!bootstrap) return
      stream += 1
      present(mode)
      const isOwnStream = descriptor === item.descriptor
      store.setState({
        scrubbing: false,
        drawerOpen: false,
        tracksOpen: false,
        playFailure: null,
        isLookingUp: false,
        liveBase: isOwnStream && item.kind === 'live' && source && view ? { source, view } : null,
        playingItem: item,
        playingNowNext: null,
        catchUpProgrammes: [],
        chromeShown: mode === 'full' && !quiet,
      })
      // The history and the favourites keep no more of a channel than its address. A film would be given up sooner.
      play(isOwnStream && item.kind === 'live' ? { ...descriptor, live: true } : descriptor)
      if (!descriptor.trailer && !item.descriptor.trailer) remember(item)
      askAboutChannel(item)
    },

    /** A programme of the playing channel's past. The channel stays the playing item. */
    startProgramme(descriptor: PlaybackDescriptor): void {
      const { bootstrap } = current()
      if (!bootstrap) return
      present('full')
      store.setState({
        liveBase: null,
        drawerOpen: false,
        tracksOpen: false,
        playFailure: null,
        isLookingUp: false,
        chromeShown: true,
      })
      play(descriptor)
    },

    /** Ends the old stream before the new item shows without one: left running, it would play under it. */
    showWithoutStream(item: PlayItem, mode: PlayMode, why: { playFailure: PlayFailure } | { isLookingUp: true }) {
      controller.stop()
      refresh()
      present(mode)
      store.setState({ playFailure: null, isLookingUp: false, playingItem: item, ...why })
    },

    expand(): void {
      present('full')
      store.setState({ chromeShown: true })
    },

    /** Shows at once what a call to the controller changes. */
    steer(act: () => void): void {
      act()
      refresh()
    },

    /** The browse layout moved the preview window. */
    movePreview(previewRect: PreviewRect): void {
      store.setState({ previewRect })
      if (current().inPreview) controller.present({ kind: 'window', ...previewRect })
    },
  }
}
