// My Channels as a whole: which libraries feed them, their lineup and schedules, and what the viewer changes about them.

import { editLineup, type LineupEdit } from '../../channels/edits'
import { type LineupChange, refreshMyChannels, schedulesHold } from '../../channels/refresh'
import type { ChannelSource } from '../../channels/sources'
import type { ChannelSettings } from '../../household/channelSettings'
import type { ReadTurns } from '../../live/records'
import { createExclusive } from '../../platform/stores/exclusive'
import type { Telemetry } from '../../telemetry/telemetry'
import type { Clock } from '../ports'
import type { AppState, AppStore } from '../state/appState'
import { channelCatalog, settingsOpen, usesDemoChannels } from '../state/derived'
import { NOTHING, step } from '../step'

const REFRESH_MS = 3_600_000
const LOOK_MS = 60_000

export type ChannelsPorts = {
  store: AppStore
  clock: Clock
  turns: ReadTurns
  telemetry: Pick<Telemetry, 'failure'>
  channelSources: { household: ChannelSource; demo: ChannelSource }
  channelSettings: { get(): Promise<ChannelSettings>; set(settings: ChannelSettings): Promise<void> }
}

export function createChannels({ store, clock, turns, telemetry, channelSources, channelSettings }: ChannelsPorts) {
  const inTurn = createExclusive()
  /** Edits that show already and are still being stored. */
  let pendingEdits = 0

  const source = () => (usesDemoChannels(store.getState()) ? channelSources.demo : channelSources.household)

  function refresh(change?: LineupChange, edit?: LineupEdit): Promise<void> {
    return inTurn(async () => {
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
        })
        // A newer edit shows already, and this lineup doesn't know it.
        if (isCurrent() && pendingEdits === (edit ? 1 : 0)) store.setState({ lineup })
      } catch (error) {
        telemetry.failure('my-channels', error)
        await recover(of, isCurrent)
      }
      if (edit) pendingEdits -= 1
      const isWanted = store.getState().lineup?.enabled && store.getState().startupDone
      const programming = isWanted ? await programmings.get() : null
      if (isCurrent()) store.setState({ lineupRead: true, programming })
    })
  }

  /** Nothing may stay on the screen that was not stored, and nobody waits for channels that don't come. */
  async function recover(of: ChannelSource, isCurrent: () => boolean): Promise<void> {
    const { channelBuild } = store.getState()
    if (channelBuild && channelBuild.phase !== 'unavailable') store.setState({ channelBuild: null })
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
    const stops = [
      services.clock.every(REFRESH_MS, () => void channels.refresh()),
      services.clock.every(LOOK_MS, channels.look),
    ]
    return () => {
      for (const stop of stops) stop()
    }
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
