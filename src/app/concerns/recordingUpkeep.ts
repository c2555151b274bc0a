// Keeps timers and recordings true to what they were made from. Sources, channels, locks and the guide change afterwards,
// and what viewers keep of recordings has to follow these.

import type { CatalogView } from '../../catalog/view'
import { keptItems } from '../../device/controls/keptItems'
import type { DvrController } from '../../dvr/controller'
import type { DvrChannelRef, DvrLocks, DvrRecording } from '../../dvr/records'
import { isSeriesRule } from '../../dvr/series'
import { isDvrConfigured } from '../../dvr/state'
import { channelRef, schedulesOf } from '../../dvr/targets'
import { favoriteSourceKey } from '../../household/favorites'
import { findAgain } from '../../household/foundAgain'
import type { PersonalSources } from '../../household/sources'
import { streamOfNow } from '../../live/address'
import type { Source } from '../../live/records'
import type { AppStore } from '../state/appState'
import { profilesOf } from '../state/derived/device'
import { guardedView } from '../state/derived/recording'
import { currentGuide, lockedView } from '../state/derived/shown'
import { renewedSource, sourcesOf } from '../state/derived/source'
import { step } from '../step'
import type { GuideConcern } from './guide'
import type { KeptTitles } from './keptTitles'

type Ports = {
  store: AppStore
  dvr: DvrController
  personalSources: Pick<PersonalSources, 'list'>
  guide: Pick<GuideConcern, 'storedProgrammes'>
  keptTitles: Pick<KeptTitles, 'keptAddresses' | 'forget' | 'lockRecordings'>
}

export function createRecordingUpkeep({ store, dvr, personalSources: stored, guide, keptTitles }: Ports) {
  const current = () => store.getState()

  /** Timers wait for sources that are gone, and go on with a login that was renewed. */
  async function followSources(): Promise<void> {
    // Another page of this television shares the timers, and may know a newer password.
    const personalSources = await stored.list().catch(() => current().personalSources)
    const now = { ...current(), personalSources }
    // Of two passwords it may be the one watched last that counts: a recording that runs would change over to the other.
    const isStarting = !now.source && !now.choosing
    if (now.bootstrap?.status !== 'active' || isStarting) return
    const renewed = renewedSource(now)
    await dvr.followSources([...(renewed ? [renewed] : []), ...sourcesOf(now)])
  }

  /** Providers number their channels anew, and playlists bring other addresses. */
  async function followChannels(): Promise<void> {
    const { source, view, dvr: state } = current()
    if (!source || !view) return
    const timers = schedulesOf(state.schedules, favoriteSourceKey(source))
    const known = new Map(timers.map(({ channelId: id, channelName: name }) => [id, { id, name }]))
    const channels = await findAgain(view, source, 'live', [...known.values()])
    const moved = new Map<string, DvrChannelRef>()
    for (const timer of timers) {
      const channel = channels.get(timer.channelId)
      const isMoved = channel && channel.descriptor.url !== streamOfNow(source, timer.streamUrl)
      if (isMoved) moved.set(timer.id, channelRef(source, channel))
    }
    if (moved.size === 0) return
    await dvr.followChannels(moved)
    // The catalogue may be older than the login.
    await followSources()
  }

  /** A series goes on being recorded after its channel was locked. */
  async function followLocks(): Promise<void> {
    const { source, view, dvr: state } = current()
    if (!source || !view) return
    const timers = schedulesOf(state.schedules, favoriteSourceKey(source))
    const follow = async (lock: keyof DvrLocks, controlled: CatalogView | null) => {
      const items = timers.map(timer => ({
        id: timer.id,
        adult: timer[lock] ?? false,
        kind: 'live' as const,
        descriptor: { url: streamOfNow(source, timer.streamUrl) },
      }))
      const changed = (await keptItems(view, controlled ?? view, items)).filter(item => !items.includes(item))
      await dvr.setLock(lock, new Map(changed.map(({ id, adult }) => [id, adult])))
    }
    await Promise.all([follow('adult', lockedView(current())), follow('guarded', guardedView(current()))])
  }

  /** What the provider has changed about the channels of timers, and the household about their locks. */
  async function followCatalogue(): Promise<void> {
    await dvr.isRead
    await followChannels()
    await followLocks()
  }

  return {
    followSources,
    followLocks,
    followCatalogue,

    /** A provider came back under another address. */
    async moveTimers(former: Source, source: Source): Promise<void> {
      await dvr.moveSource(favoriteSourceKey(former), favoriteSourceKey(source))
      await followCatalogue()
    },

    /** What viewers keep of recordings. The recorder deletes some by itself, also while the television is off. */
    async followRecordings(): Promise<void> {
      await keptTitles.lockRecordings(new Map(dvr.recordings.getState().map(each => [each.playbackUrl, each])))
      const deleted = await dvr.engine.deletedAmong?.(await keptTitles.keptAddresses())
      if (deleted?.length) await keptTitles.forget(deleted)
    },

    /** Looks for airings of the viewer's series through all the days of the guide that are stored. */
    async syncSeries(): Promise<void> {
      const { source, dvr: state } = current()
      if (!source || !isDvrConfigured(state)) return
      const sourceId = favoriteSourceKey(source)
      const rules = schedulesOf(state.schedules, sourceId).filter(isSeriesRule)
      if (rules.length === 0) return
      const channels = await guide.storedProgrammes([...new Set(rules.map(({ channelId }) => channelId))])
      if (current().source === source) await dvr.syncSeriesFromGuide(sourceId, channels)
    },
  }
}

export type RecordingUpkeep = ReturnType<typeof createRecordingUpkeep>

export const RECORD_FROM_SOURCES = step(
  'record from the sources as the household has them now',
  state => [state.bootstrap, state.personalSources, state.source, state.choosing],
  ({ recordingUpkeep }) => void recordingUpkeep.followSources(),
)

export const FOLLOW_RECORDINGS = step(
  'bring what was watched of recordings in line with them',
  state => [profilesOf(state)],
  ({ dvr, recordingUpkeep, services }) => {
    const follow = () => {
      recordingUpkeep.followRecordings().catch(error => services.telemetry.failure('recording', error))
    }
    // Those that run are told of every few seconds.
    const facts = (list: readonly DvrRecording[]) => list.map(({ id, adult, guarded }) => [id, adult, guarded]).join()
    follow()
    return dvr.recordings.subscribe((list, before) => {
      if (facts(list) !== facts(before)) follow()
    })
  },
)

export const FIND_SERIES = step(
  'find new airings of the viewer’s series',
  state => [state.source, currentGuide(state)?.fetchedAtMs, state.dvr.schedules, isDvrConfigured(state.dvr)],
  ({ recordingUpkeep, services }) => {
    recordingUpkeep.syncSeries().catch(error => services.telemetry.failure('recording', error))
  },
)

export const FOLLOW_CATALOGUE = step(
  'bring timers in line with the catalogue and its locks',
  // Not with the timers, which televisions share: two that know of different locks would answer each other for ever.
  state => [state.source, lockedView(state)],
  ({ recordingUpkeep, services }) => {
    recordingUpkeep.followCatalogue().catch(error => services.telemetry.failure('recording', error))
  },
)
