// What films and series need before they play: a trailer's address, and where the viewer left off.

import type { PlaybackDescriptor } from '../../live/descriptor'
import { type TrailerResolver, youtubeTrailerIdOf } from '../../media/trailers'
import type { PlayItem } from '../../playback/playItem'
import { askResumeAt } from '../../playback/resumeQuestion'
import type { Holders } from '../holders'
import type { AppStore } from '../state/appState'

type Ports = { store: AppStore; trailers: TrailerResolver; holders: Pick<Holders, 'resume'> }

export function createTitles({ store, trailers, holders }: Ports) {
  return {
    findTrailer(url: string): Promise<string> | undefined {
      const id = youtubeTrailerIdOf(url)
      return id === null ? undefined : trailers.resolve(id).then(resolution => resolution.url)
    },

    /** The server's word, else what this television remembers. */
    resumeAt(item: PlayItem, { resumeMs, key, url }: PlaybackDescriptor): number | null {
      const watch = store.getState().watchMarks.get(item.descriptor.url) ?? item.watch
      return askResumeAt(resumeMs ?? holders.resume.current.read(key ?? url), watch)
    },
  }
}
