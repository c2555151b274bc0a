// Between My Channels and the player: what is tuned, what is on it, the cards where nothing plays, and the way to the next
// channel.

import type { CatalogBrowseHandle } from '../../browse/types'
import { channelIdOf, channelUrl } from '../../channels/address'
import { channelGuide, channelInfo } from '../../channels/guide'
import { type ChannelPlayerState, createChannelPlayer } from '../../channels/player'
import type { ChannelSource } from '../../channels/sources'
import { MediaServerError } from '../../media/errors'
import { log } from '../../platform/log'
import type { PlayerError, StopReason } from '../../playback/adapter'
import type { PlaybackController } from '../../playback/controller'
import type { PlayItem } from '../../playback/playItem'
import type { ChannelCardInfo } from '../../playback/screens/ChannelCard'
import type { SurfBannerInfo } from '../../playback/screens/surfBannerInfo'
import {
  type ChannelTimeline,
  type channelOpens,
  nextChannelTimeline,
  reportChannelOpen,
  reportChannelSkip,
} from '../../telemetry/channelReports'
import { stopFacts } from '../../telemetry/playbackFacts'
import type { Telemetry } from '../../telemetry/telemetry'
import type { Clock } from '../ports'
import type { AppStore } from '../state/appState'
import { channelCatalog, listedMyChannels, playingChannelId } from '../state/derived/channels'
import { browseHidden } from '../state/derived/screen'
import { isKids } from '../state/derived/viewer'
import type { PlayMode } from '../state/player'
import { step } from '../step'
import type { Streams } from './streams'

/** Trying a broken film once more may change the libraries, which would have it tried again, and so on. */
const CHECK_APART_MS = 300_000

export type TunedChannelPorts = {
  store: AppStore
  clock: Clock
  controller: Pick<PlaybackController, 'getState'>
  telemetry: Pick<Telemetry, 'note' | 'failure'>
  channelSource(): ChannelSource
  channelOpens: Pick<ReturnType<typeof channelOpens>, 'track'>
  streams(): Pick<Streams, 'start' | 'showWithoutStream'>
  browse(): CatalogBrowseHandle | null
  checkServers(): void
}

type Tuned = {
  item: PlayItem
  mode: PlayMode
  quiet: boolean
  /** Something of it has played or shown: from then on it stays where the viewer put it. */
  started: boolean
  playedAtMs?: number
  timeline: ChannelTimeline | null
}

export function createTunedChannel(ports: TunedChannelPorts) {
  const { store, clock, controller, telemetry, channelSource, channelOpens, streams, browse } = ports
  let tuned: Tuned | null = null
  let checkedAt = Number.NEGATIVE_INFINITY

  const slotsOf = (channelId: string) => store.getState().programming?.channels[channelId] ?? []
  const modeOf = ({ started, mode }: Tuned) => (started ? (store.getState().inPreview ? 'preview' : 'full') : mode)

  const player = createChannelPlayer({
    slotsFor: slotsOf,
    // Before the schedules are read nothing seems to be on, which only means that the channel is still loading.
    catalog: () => (store.getState().programming ? channelCatalog(store.getState()) : null),
    resolve: descriptor => channelOpens.track(descriptor.url, () => channelSource().resolve(descriptor)),
    place: descriptor => channelSource().place?.(descriptor) ?? descriptor,
    play(descriptor) {
      if (!tuned || store.getState().bootstrap?.status !== 'active') return
      streams().start(tuned.item, modeOf(tuned), descriptor, tuned.started || tuned.quiet)
      Object.assign(tuned, { started: true, playedAtMs: clock.now(), timeline: null })
    },
    stop() {},
    onChange(state) {
      const card = cardOf(state)
      if (card && tuned) {
        streams().showWithoutStream(tuned.item, modeOf(tuned), { playFailure: { kind: 'card', card } })
        store.setState({ chromeShown: false })
        tuned.started = true
      }
      tellWhatIsOn()
    },
    viewer: () => ({
      kids: isKids(store.getState()),
      report: channelSource().reports && store.getState().channelSettings?.reportWatchState === true,
    }),
    now: clock.now,
    setTimer: (action, ms) => clock.after(ms, action),
    failedToOpen({ channelId, url, slot, title }, error) {
      reportChannelOpen(error, { url, slot, listed: title !== undefined }, telemetry)
      const channel = store.getState().lineup?.channels.find(({ id }) => id === channelId)?.name ?? channelId
      const why = error instanceof MediaServerError ? error.code : String(error)
      log(
        'error',
        `[KavriPlayback] a channel item didn't open: ${why} (channel: ${channel}; title: ${title ?? 'unknown'})`,
      )
    },
    skipped(skip) {
      // The channel is tuned again once they are known to be back. Otherwise it would wait for its next film.
      if (skip.cause !== 'ended' && clock.elapsed() - checkedAt >= CHECK_APART_MS) {
        checkedAt = clock.elapsed()
        ports.checkServers()
      }
      const timeline = skip.cause === 'open' ? null : (tuned?.timeline ?? null)
      if (tuned) tuned.timeline = null
      reportChannelSkip(skip, timeline, clock.now(), telemetry)
      const seconds = (ms: number) => `${Math.round(ms / 1000)}s`
      const what = `${skip.slotKind}${skip.ending ? ', a title ending' : ''}${skip.part ? ', a later part' : ''}`
      const left = `${seconds(skip.shortMs)} of ${seconds(skip.slotMs)} left`
      log(
        'error',
        `[KavriPlayback] a channel slot was skipped: ${skip.cause} (${what}; played ${seconds(skip.playedMs)}, ${left})`,
      )
    },
  })

  /** The player's controls and the banner read it from here. */
  function tellWhatIsOn(): void {
    const catalog = channelCatalog(store.getState())
    const channelId = tuned && channelIdOf(tuned.item.descriptor.url)
    if (!channelId || !catalog) return
    const slots = slotsOf(channelId)
    const viewer = { kids: isKids(store.getState()) }
    const info = channelInfo(slots, catalog, clock.now(), viewer)
    const programmes = channelGuide(slots, catalog, viewer)
    const next = programmes[programmes.findIndex(({ startMs }) => startMs === info?.programme.startMs) + 1]
    store.setState({
      tunedInfo: info,
      playingNowNext: { now: info?.programme.title ?? null, next: next?.title ?? null, programmes },
    })
  }

  function leave(): void {
    if (!tuned) return
    tuned = null
    store.setState({ tunedChannelId: null, tunedInfo: null })
    player.leave()
  }

  return {
    leave,

    /** Answers whether the item is one of My Channels. */
    tune(item: PlayItem, mode: PlayMode, quiet: boolean): boolean {
      const channelId = channelIdOf(item.descriptor.url)
      if (channelId === null) return false
      tuned = { item, mode, quiet, started: false, timeline: null }
      store.setState({ tunedChannelId: channelId })
      telemetry.note('Tuned a Media channel')
      player.tune(channelId)
      return true
    },

    /** Takes the end of a channel's title. What ends the watching itself is left to the player. */
    takeEnd(reason: StopReason, error?: PlayerError): boolean {
      const channelId = tuned && channelIdOf(tuned.item.descriptor.url)
      if (!tuned || !channelId || reason === 'dismissed' || reason === 'left' || reason === 'local-network-blocked') {
        return false
      }
      if (reason === 'ended') {
        const playedMs = tuned.playedAtMs === undefined ? 0 : clock.now() - tuned.playedAtMs
        channelSource().onItemEnded(player, channelId, playedMs)
        return true
      }
      player.failed()
      const facts = stopFacts(reason, error)
      if (facts) telemetry.note('Channel item failed', { ...facts, step: 'died' })
      return true
    },

    /** Notes how the title keeps to the channel's clock. */
    followTimeline(): void {
      const state = controller.getState()
      if (!tuned || state.status !== 'playing' || state.buffering) return
      const isClockTracked = channelSource().place === undefined
      const { positionMs, durationMs, stream } = state
      tuned.timeline = nextChannelTimeline(tuned.timeline, positionMs, durationMs, clock.now(), isClockTracked, stream)
    },

    /** What a step leads to: the next (+1) or previous (-1) channel of the lineup, around its ends. */
    next(direction: 1 | -1): { item: PlayItem; banner: Omit<SurfBannerInfo, 'token'> } | null {
      const channelId = tuned && channelIdOf(tuned.item.descriptor.url)
      const listed = listedMyChannels(store.getState())
      const at = listed.findIndex(({ id }) => id === channelId)
      const place = (at + direction + listed.length) % listed.length
      const channel = listed[place]
      if (at < 0 || listed.length < 2 || !channel) return null
      return {
        item: myChannelItem(channel),
        banner: { channelName: channel.name, channelNumber: place + 1, categoryName: 'My Channels' },
      }
    },

    /** What could not be tuned may be on now, a film's server may be back, and a film may no longer be for this viewer. */
    reconsider(): void {
      const channelId = tuned && channelIdOf(tuned.item.descriptor.url)
      if (channelId) player.reconsider(channelId)
      tellWhatIsOn()
    },

    /** Keeps the browse screen's selection on the channel that fills the screen. */
    placeInList(): void {
      const channelId = playingChannelId(store.getState())
      if (channelId && browseHidden(store.getState())) browse()?.syncMyChannel(channelId)
    },
  }
}

export type TunedChannel = ReturnType<typeof createTunedChannel>

export function myChannelItem({ id, name }: { id: string; name: string }): PlayItem {
  return { name, kind: 'live', adult: false, descriptor: { url: channelUrl(id) } }
}

function cardOf(state: ChannelPlayerState): ChannelCardInfo | null {
  if (state.kind === 'waiting') {
    const { untilMs, title, failed } = state
    return { untilMs, ...(title !== undefined && { title }), ...(failed !== undefined && { failed }) }
  }
  if (state.kind !== 'idle' || state.channelId === undefined) return null
  return state.reason === 'loading' ? { loading: true } : { cantTune: state.reason }
}

export const RECONSIDER_CHANNEL = step(
  'tune again when something may be on now',
  state => [state.programming, channelCatalog(state), isKids(state)],
  ({ tunedChannel }) => tunedChannel.reconsider(),
)

export const PLACE_MY_CHANNEL = step(
  'place the playing channel among My Channels',
  state => [playingChannelId(state), browseHidden(state)],
  ({ tunedChannel }) => tunedChannel.placeInList(),
)
