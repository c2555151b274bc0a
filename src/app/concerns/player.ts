// Starts streams, follows what becomes of them, and moves the picture between the full screen and the preview window.

import type { CatalogBrowseHandle, PreviewRect } from '../../browse/types'
import { startStream } from '../../device/playbackGate'
import type { SourceLoader } from '../../live/loader'
import type { NowNext } from '../../live/records'
import { isMediaUrl } from '../../media/titleUrl'
import type { PlayerError, StopReason } from '../../playback/adapter'
import type { PlaybackController } from '../../playback/controller'
import type { PlaybackDescriptor } from '../../playback/descriptor'
import type { PlayItem } from '../../playback/playItem'
import type { PlaybackSplit } from '../../playback/split'
import { stopFacts } from '../../telemetry/playbackFacts'
import type { Telemetry } from '../../telemetry/telemetry'
import { type AppStore, NOTHING_PLAYING } from '../state/appState'

/** Providers tell a few programmes ahead, and some channels stay on all day. */
export const ASK_AGAIN_MS = 1_800_000

export type PlayMode = 'full' | 'preview'

export type PlayerPorts = {
  store: AppStore
  controller: PlaybackController
  split: PlaybackSplit
  loader: Pick<SourceLoader, 'loadCatchUp' | 'loadNowNext'>
  telemetry: Pick<Telemetry, 'note'>
  /** What the guide knows to be on: the provider may not say, or not soon. */
  onAir(channelId: string): NowNext | undefined
  browse(): CatalogBrowseHandle | null
  remember(item: PlayItem): void
  /** Turns a title of a media server into a stream. Absent while the household has none. */
  resolveTitle?(descriptor: PlaybackDescriptor): Promise<PlaybackDescriptor>
}

export function createPlayer(ports: PlayerPorts) {
  const { store, controller, split, loader, telemetry } = ports

  /** Answers that belong to an older stream or request are dropped by these. */
  let stream = 0
  let request = 0
  let retry: (() => void) | null = null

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

  /** Clears all that belonged to the stream. The controller is stopped by whoever needs it stopped. */
  function reset(): void {
    stream += 1
    split.read({ status: 'idle' })
    store.setState(NOTHING_PLAYING)
    ports.browse()?.hold()
  }

  function stop(): void {
    request += 1
    controller.stop()
    reset()
  }

  function start(item: PlayItem, mode: PlayMode, descriptor: PlaybackDescriptor, quiet: boolean): void {
    const { bootstrap, source, view } = current()
    if (!bootstrap) return
    stream += 1
    const of = stream
    present(mode)
    const isOwnStream = descriptor === item.descriptor
    store.setState({
      scrubbing: false,
      drawerOpen: false,
      tracksOpen: false,
      playFailure: null,
      liveBase: isOwnStream && item.kind === 'live' && source && view ? { source, view } : null,
      playingItem: item,
      playingNowNext: (item.channelId && ports.onAir(item.channelId)) || null,
      catchUpProgrammes: [],
      chromeShown: mode === 'full' && !quiet,
    })
    startStream(controller, bootstrap, descriptor)
    refresh()
    if (!descriptor.trailer) ports.remember(item)
    if (!item.channelId || !source) return
    const { channelId } = item
    const isCurrent = () => of === stream && current().source === source
    loader.loadCatchUp(source, channelId).then(
      catchUpProgrammes => isCurrent() && store.setState({ catchUpProgrammes }),
      () => isCurrent() && store.setState({ catchUpProgrammes: [] }),
    )
    askNowNext()
  }

  function askNowNext(): void {
    const { source, playingItem } = current()
    const channelId = playingItem?.channelId
    if (!channelId || !source) return
    const of = stream
    const tell = (told?: NowNext) => {
      if (of !== stream || current().source !== source) return
      const entry = told?.now || told?.next ? told : ports.onAir(channelId)
      if (entry) store.setState({ playingNowNext: entry })
    }
    loader.loadNowNext(source, [channelId]).then(
      entries => tell(entries[channelId]),
      () => tell(),
    )
  }

  function playsAlready(item: PlayItem): boolean {
    const { inPreview, playback, playingItem } = current()
    if (!inPreview || playback.status !== 'playing') return false
    if (item.descriptor.trailer || item.descriptor.resumeMs !== undefined) return false
    const { url } = item.descriptor
    return playback.descriptor.url === url || playingItem?.descriptor.url === url
  }

  /** Answers whether the item plays, or will as soon as its address is known. */
  function play(item: PlayItem, mode: PlayMode = 'full', quiet = false): boolean {
    // Until PINs exist nobody can show that they may watch this.
    if (current().bootstrap?.status !== 'active' || item.adult) return false
    if (mode === 'full' && playsAlready(item)) {
      expand()
      return true
    }
    retry = () => play(item, mode)
    request += 1
    const of = request
    if (!isMediaUrl(item.descriptor.url)) {
      start(item, mode, item.descriptor, quiet)
      return true
    }
    const resolution = ports.resolveTitle?.(item.descriptor) ?? Promise.reject(new Error('No media server.'))
    resolution.then(
      descriptor => {
        if (of === request && current().bootstrap?.status === 'active') start(item, mode, descriptor, quiet)
      },
      () => {
        if (of !== request) return
        // The old stream went on while the title was looked up. Left running, it would play under the failure.
        controller.stop()
        refresh()
        present(mode)
        store.setState({ playingItem: item, playFailure: { cause: 'server' } })
      },
    )
    return true
  }

  function expand(): void {
    present('full')
    store.setState({ chromeShown: true })
  }

  function playNextEpisode(): boolean {
    const [next, ...upNext] = current().playingItem?.upNext ?? []
    return next !== undefined && play({ ...next, upNext })
  }

  return {
    play,
    stop,
    expand,
    present,
    refresh,

    /** Shows at once what a call to the controller changes. */
    steer(act: () => void): void {
      act()
      refresh()
    },

    reset,
    playNextEpisode,
    askNowNext,

    retry: () => retry?.(),

    /** Back on a failure drops a title that is still being looked up. */
    leaveFailure(): void {
      request += 1
      reset()
    },

    /** A catch-up programme of the playing channel. The channel stays the playing item. */
    playProgramme(descriptor: PlaybackDescriptor): void {
      const { bootstrap, playingItem } = current()
      if (bootstrap?.status !== 'active' || playingItem?.adult) return
      const again = () => {
        present('full')
        store.setState({ liveBase: null, drawerOpen: false, tracksOpen: false, playFailure: null, chromeShown: true })
        startStream(controller, bootstrap, descriptor)
        refresh()
      }
      retry = again
      again()
    },

    /** Closing the player keeps everything but a trailer playing in the preview window. */
    closeFullScreen(): void {
      const { playingItem, playback, livePosition } = current()
      const isTrailer = playback.status === 'playing' && playingItem?.descriptor.trailer === true
      const browse = ports.browse()
      if (isTrailer || !browse || !playingItem) {
        stop()
        return
      }
      if (playingItem.kind === 'live' && livePosition?.url === playingItem.descriptor.url) {
        browse.syncLiveChannel(livePosition.category, livePosition.position, true)
      }
      present('preview')
    },

    /** The browse layout moved the preview window. */
    movePreview(previewRect: PreviewRect): void {
      store.setState({ previewRect })
      if (current().inPreview) controller.present({ kind: 'window', ...previewRect })
    },

    onEnded(reason: StopReason, error?: PlayerError): void {
      if (reason === 'ended' && playNextEpisode()) return
      if (reason === 'ended' || reason === 'dismissed' || reason === 'left') {
        reset()
        return
      }
      const facts = stopFacts(reason, error)
      if (facts) telemetry.note('Playback failed', facts)
      refresh()
      store.setState({
        tracksOpen: false,
        playFailure: {
          ...(typeof reason === 'object' && { unsupported: reason }),
          ...(reason === 'local-network-blocked' && { cause: reason }),
        },
      })
    },
  }
}

export type Player = ReturnType<typeof createPlayer>
