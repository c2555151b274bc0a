// My Channels as a whole: which libraries feed them, their lineup and schedules, and what the viewer changes about them.

import { editLineup, type LineupEdit } from '../../channels/edits'
import { restartCut } from '../../channels/extension'
import { channelInfo } from '../../channels/guide'
import { kidsChannelsLater } from '../../channels/kids'
import type { Channel, Programming } from '../../channels/lineup'
import { kidsListedSoFar, listedChannels } from '../../channels/listed'
import { type LineupChange, refreshMyChannels, schedulesHold, withChange } from '../../channels/refresh'
import type { ChannelSource } from '../../channels/sources'
import type { ChannelSettings } from '../../household/channelSettings'
import { MediaServerError } from '../../media/errors'
import type { MediaClient } from '../../media/records'
import type { ReadTurns } from '../../platform/ports/readTurns'
import { createExclusive } from '../../platform/stores/exclusive'
import type { Telemetry } from '../../telemetry/telemetry'
import type { Clock, Stop } from '../ports'
import type { AppState, AppStore } from '../state/appState'
import { asksForChannels, channelCatalog, lineupSettings, usesDemoChannels } from '../state/derived/channels'
import { isMediaOnly } from '../state/derived/media'
import { settingsOpen } from '../state/derived/screen'
import { isKids } from '../state/derived/viewer'
import { NOTHING, step } from '../step'
import { whileActive } from '../whileActive'

const REFRESH_MS = 3_600_000
const LOOK_MS = 60_000

export type ChannelsPorts = {
  store: AppStore
  clock: Clock
  turns: ReadTurns
  telemetry: Pick<Telemetry, 'failure'>
  mediaClient: Pick<MediaClient, 'libraries'>
  channelSources: { household: ChannelSource; demo: ChannelSource }
  channelSettings: { get(): Promise<ChannelSettings>; set(settings: ChannelSettings): Promise<void> }
}

export function createChannels(ports: ChannelsPorts) {
  const { store, clock, turns, telemetry, mediaClient, channelSources, channelSettings } = ports
  const inTurn = createExclusive()
  /** Edits that show already and are still being stored. */
  let pendingEdits = 0
  let waiting = 0

  const source = () => (usesDemoChannels(store.getState()) ? channelSources.demo : channelSources.household)

  function refresh(change?: LineupChange, edit?: LineupEdit): Promise<void> {
    waiting += 1
    return inTurn(async () => {
      waiting -= 1
      const of = source()
      const { lineups, programmings, commercials } = of
      const isCurrent = () => of === source()
      try {
        const lineup = await refreshMyChannels({
          lineups,
          programmings,
          ...(commercials && { commercials }),
          catalog: channelCatalog(store.getState()),
          nowMs: clock.now(),
          turns,
          ...(change && { change }),
          ...(edit && { edit }),
          onProgress: state => {
            if (store.getState().channelBuild) store.setState({ channelBuild: state })
          },
          isFollowed: () => waiting > 0,
        })
        // A newer edit shows already, and this lineup doesn't know it.
        if (isCurrent() && pendingEdits === (edit ? 1 : 0)) store.setState({ lineup })
      } catch (error) {
        telemetry.failure('my-channels', error)
        await recover(error, of, isCurrent)
      }
      if (edit) pendingEdits -= 1
      const isWanted = store.getState().lineup?.enabled && store.getState().startupDone
      const programming = isWanted ? await programmings.get() : null
      if (isCurrent()) store.setState({ lineupRead: true, programming: programming && withFilmOnAir(programming) })
    })
  }

  /**
   * The libraries may become too small for the tuned channel in the middle of a film, which then plays to its end if it is
   * still there itself. A channel that the viewer deletes stops at once.
   */
  function withFilmOnAir(programming: Programming): Programming {
    const { tunedChannelId: id, lineup, programming: before } = store.getState()
    if (id === null || programming.channels[id]) return programming
    const isDeleted = lineup?.channels.some(channel => channel.id === id && channel.deletedAt !== undefined)
    const onAir = isDeleted ? null : restartCut(before?.channels[id] ?? [], clock.now())
    const catalog = channelCatalog(store.getState())
    if (!onAir || !catalog || !channelInfo(onAir.kept, catalog, clock.now())) return programming
    return { ...programming, channels: { ...programming.channels, [id]: onAir.kept } }
  }

  /** Nothing may stay on the screen that was not stored, and nobody waits for channels that don't come. */
  async function recover(error: unknown, of: ChannelSource, isCurrent: () => boolean): Promise<void> {
    const { channelBuild } = store.getState()
    const isServer = channelBuild && error instanceof MediaServerError
    store.setState({ channelBuild: isServer ? { phase: 'unavailable', count: channelBuild.count } : null })
    const stored = await of.lineups.load().catch(() => undefined)
    if (stored !== undefined && isCurrent()) store.setState({ lineup: stored })
  }

  return {
    source,
    refresh: () => refresh(),

    /** Shows at once; the schedules follow. */
    edit(edit: LineupEdit): Promise<void> {
      const { lineup } = store.getState()
      pendingEdits += 1
      if (lineup) store.setState({ lineup: editLineup(lineup, edit, clock.now()) })
      return refresh(undefined, edit)
    },

    /** A choice in the settings. Whoever asks for other channels sees them being built. */
    async apply(change: LineupChange): Promise<void> {
      const { lineupChange, mediaCatalog } = store.getState()
      if (asksForChannels(change)) {
        const { count } = withChange(lineupSettings(store.getState()), change)
        store.setState({ channelBuild: { phase: mediaCatalog ? 'channels' : 'libraries', count } })
      }
      const merged = { ...lineupChange, ...change }
      store.setState({ lineupChange: merged })
      await refresh(change)
      // Another choice may have followed, and is still being applied.
      if (store.getState().lineupChange === merged) store.setState({ lineupChange: null })
    },

    /** A household that watches its media servers alone gets channels made of them, unless it ever decided otherwise. */
    turnOnFirst: () => refresh({ enabled: true }),

    async findCommercials(): Promise<void> {
      const servers = store.getState().mediaServers ?? []
      const lists = await Promise.all(
        servers.map(async ({ id, serverId, name: server }) => {
          const libraries = serverId === undefined ? [] : await mediaClient.libraries(id).catch(() => [])
          return libraries.flatMap(({ id: libraryId, name, kind }) =>
            serverId === undefined || kind === 'series' ? [] : [{ serverId, libraryId, name, kind, server }],
          )
        }),
      )
      if (store.getState().mediaServers === servers) store.setState({ commercialChoices: lists.flat() })
    },

    /** Finds out bit by bit which channels are for kids, and lists those that are known to be. `onDone`: all are. */
    listForKids(onDone: () => void): Stop {
      const state = store.getState()
      const [{ lineup }, catalog] = [state, channelCatalog(state)]
      const stop = { aborted: false }
      const list = () => {
        const { kidsChannels } = store.getState()
        const listed = catalog ? kidsListedSoFar(lineup, catalog, kidsChannels) : []
        const isSame = listed.length === kidsChannels.length && listed.every((each, at) => each === kidsChannels[at])
        if (!isSame) store.setState({ kidsChannels: listed })
      }
      list()
      if (lineup?.enabled && catalog) {
        kidsChannelsLater(listedChannels(lineup), catalog, { signal: stop }).then(isDone => {
          if (!isDone) return
          list()
          onDone()
        }, ignored)
      }
      return () => {
        stop.aborted = true
      }
    },

    openEditor: (channelId?: string) => store.setState({ lineupEditor: channelId === undefined ? {} : { channelId } }),
    closeEditor: () => store.setState({ lineupEditor: null }),
    closeBuild: () => store.setState({ channelBuild: null }),

    async readSettings(): Promise<void> {
      const settings = await channelSettings.get()
      store.setState({ channelSettings: settings })
    },

    setSettings(settings: ChannelSettings): void {
      store.setState({ channelSettings: settings })
      channelSettings.set(settings).catch(ignored)
    },

    /** Televisions sleep for days, and their clocks jump: then nothing is on until the schedules are laid anew. */
    look(): void {
      const { programming } = store.getState()
      if (programming && !schedulesHold(programming, clock.now())) void refresh()
    },

    forget: () => store.setState({ lineupEditor: null, channelBuild: null }),
  }
}

export type Channels = ReturnType<typeof createChannels>

export const READ_CHANNEL_SETTINGS = step('read how My Channels behave', NOTHING, ({ channels }) => {
  channels.readSettings().catch(ignored)
})

/** The lineup is known before the start is over, for the menu; its schedules are not worth waiting for. */
export const REFRESH_CHANNELS = step(
  'refresh My Channels',
  state => [channelCatalog(state), usesDemoChannels(state), state.startupDone],
  ({ channels }) => void channels.refresh(),
)

const isOn = (state: AppState) => state.lineup?.enabled === true

export const REFRESH_CHANNELS_HOURLY = step(
  'refresh My Channels every hour',
  state => [isOn(state)],
  ({ store, services, channels }) => {
    if (!isOn(store.getState())) return
    const { clock, life } = services
    const stops = [
      clock.every(REFRESH_MS, () => void channels.refresh()),
      whileActive(life, () => clock.every(LOOK_MS, channels.look), channels.look),
    ]
    return () => {
      for (const stop of stops) stop()
    }
  },
)

export const TURN_CHANNELS_ON = step(
  'make My Channels for a household without others',
  state => [isMediaOnly(state) && state.lineupRead && state.lineup === null],
  ({ store, channels }) => {
    const { source, lineupRead, lineup } = store.getState()
    if (source?.kind === 'media' && lineupRead && lineup === null) void channels.turnOnFirst()
  },
)

export const LIST_CHANNELS_FOR_KIDS = step(
  'find out which of My Channels are for kids',
  state => [isKids(state), isKids(state) && state.lineup, isKids(state) && channelCatalog(state)],
  ({ store, channels, player }) => {
    if (!isKids(store.getState())) {
      store.setState({ kidsChannels: [] })
      return
    }
    return channels.listForKids(() => {
      // A parent may make the viewer a child while something else plays, or the channel plays other titles now.
      // One that left the lineup only plays its film to the end.
      const { lineup, tunedChannelId, kidsChannels } = store.getState()
      const isTuned = ({ id }: Channel) => id === tunedChannelId
      if (lineup?.channels.some(isTuned) && !kidsChannels.some(isTuned)) player.stop()
    })
  },
)

const wantsCommercials = (state: AppState) =>
  state.panel === 'settings' && (state.lineupChange?.enabled ?? state.lineup?.enabled) === true

export const FIND_COMMERCIALS = step(
  'find the libraries that could fill the breaks',
  state => [wantsCommercials(state), state.mediaServers],
  ({ store, channels }) => {
    store.setState({ commercialChoices: null })
    if (wantsCommercials(store.getState()) && store.getState().mediaServers) void channels.findCommercials()
  },
)

export const CLOSE_LINEUP_EDITOR = step(
  'keep kids out of the lineup',
  state => [isKids(state)],
  ({ store, channels }) => {
    if (isKids(store.getState())) channels.closeEditor()
  },
)

export const CLOSE_CHANNEL_BUILD = step(
  'close the build screen with the settings',
  state => [settingsOpen(state)],
  ({ store, channels }) => {
    if (!settingsOpen(store.getState())) channels.closeBuild()
  },
)

function ignored(): void {}
