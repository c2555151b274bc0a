// What films and series need before they play: a trailer's address, and where the viewer left off. And what follows an
// episode that wasn't opened from its series.

import { episodesAfter } from '../../browse/titles/episodes'
import type { ChannelSource } from '../../channels/sources'
import { isMediaUrl } from '../../household/titleUrl'
import type { PlaybackDescriptor } from '../../live/descriptor'
import type { SeriesDetail, Source } from '../../live/records'
import type { MediaClient } from '../../media/records'
import { watchFromReport } from '../../media/titles/playback'
import { loadMediaSeries } from '../../media/titles/series'
import { type TrailerResolver, youtubeTrailerIdOf } from '../../media/trailers'
import type { PlayItem } from '../../playback/playItem'
import { askResumeAt } from '../../playback/resumeQuestion'
import type { Holders } from '../holders'
import type { MediaReports } from '../mediaReports'
import type { AppStore } from '../state/appState'
import { step } from '../step'

type Ports = {
  store: AppStore
  trailers: TrailerResolver
  holders: Pick<Holders, 'resume'>
  mediaClient: Pick<MediaClient, 'children'>
  mediaReports: Pick<MediaReports, 'unheard'>
  loader: { loadSeries(source: Source, seriesId: string): Promise<SeriesDetail> }
  channelSource(): Pick<ChannelSource, 'resolve'>
  checkServers(): void
}

export function createTitles(ports: Ports) {
  const { store, trailers, holders, mediaClient, mediaReports, loader, channelSource, checkServers } = ports

  /** Of a media server, or of the provider. */
  async function loadSeries(source: Source | null, id: string): Promise<SeriesDetail> {
    if (isMediaUrl(id)) return loadMediaSeries(mediaClient, id)
    if (!source) throw new Error('No provider is open.')
    return loader.loadSeries(source, id)
  }

  /** A server that was off when its title was stopped knows an older place, or none. */
  function fromUnheardPlace(descriptor: PlaybackDescriptor): PlaybackDescriptor {
    const left = mediaReports.unheard()
    const seen = left && watchFromReport(left)
    if (seen?.url !== descriptor.url || descriptor.resumeMs !== undefined) return descriptor
    return { ...descriptor, resumeMs: seen.watch.watched ? 0 : left?.positionMs }
  }

  return {
    loadSeries,

    findTrailer(url: string): Promise<string> | undefined {
      const id = youtubeTrailerIdOf(url)
      return id === null ? undefined : trailers.resolve(id).then(resolution => resolution.url)
    },

    /** Finds the stream of a media server's title. */
    async resolveTitle(descriptor: PlaybackDescriptor): Promise<PlaybackDescriptor> {
      try {
        return await channelSource().resolve(fromUnheardPlace(descriptor))
      } catch (error) {
        // The settings, where the viewer is sent, would know of it minutes later, and the shelves of a title that is gone.
        checkServers()
        throw error
      }
    },

    /** The server's word, else what this television remembers. */
    resumeAt(item: PlayItem, { resumeMs, key, url }: PlaybackDescriptor): number | null {
      const watch = store.getState().watchMarks.get(item.descriptor.url) ?? item.watch
      return askResumeAt(resumeMs ?? holders.resume.current.read(key ?? url), watch)
    },

    async findNextEpisodes(): Promise<void> {
      const { playingItem: item, source } = store.getState()
      const series = item && seriesOf(item)
      if (!series || item.upNext) return
      const { id, name } = series
      const { url } = item.descriptor
      const show = { name, seriesId: id, adult: item.adult, ...(item.posterUrl && { posterUrl: item.posterUrl }) }
      try {
        // Another source may have another series under this id: that one doesn't have the episode.
        const upNext = episodesAfter(await loadSeries(source, id), show, url) ?? []
        const { playingItem: current } = store.getState()
        if (current?.descriptor.url === url && !current.upNext) store.setState({ playingItem: { ...current, upNext } })
      } catch {
        // The episode plays all the same, and is the last one.
      }
    },
  }
}

/** What was watched before remembers its series by the episode's place alone. */
function seriesOf({ series, episode }: PlayItem): PlayItem['series'] {
  return series ?? (episode?.seriesId ? { id: episode.seriesId, name: episode.show } : undefined)
}

export const FIND_NEXT_EPISODES = step(
  'find what follows the playing episode',
  state => [state.playingItem],
  ({ titles }) => void titles.findNextEpisodes(),
)
