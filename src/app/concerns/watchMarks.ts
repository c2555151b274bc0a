// How far the household has watched its films: what is marked by hand, and what has just been played. The libraries say
// the same once they were loaded anew.

import type { createJsonLibraryChoice } from '../../household/libraryChoice'
import { isMediaUrl, parseMediaUrl } from '../../household/titleUrl'
import type { MediaClient, MediaTitles, WatchMarks } from '../../media/records'
import { loadMediaContinue } from '../../media/titles/continueWatching'
import { createMediaTitles } from '../../media/titles/mediaTitles'
import { watchFromReport } from '../../media/titles/playback'
import type { MediaReports } from '../mediaReports'
import type { Clock } from '../ports'
import type { AppState, AppStore } from '../state/appState'
import { mediaUse } from '../state/derived/media'
import { step } from '../step'
import type { Media } from './media'

type Ports = {
  store: AppStore
  mediaClient: MediaClient
  libraryChoice: ReturnType<typeof createJsonLibraryChoice>
  mediaReports: Pick<MediaReports, 'last' | 'overrule'>
  mediaReporter: { settled(): Promise<void> }
  media: Pick<Media, 'setContinuing' | 'keepMarks'>
  clock: Clock
}

export function createWatchMarks(ports: Ports) {
  const { store, mediaClient: client, libraryChoice, mediaReports, mediaReporter, media, clock } = ports
  const kept = () => store.getState().mediaCatalog?.continue ?? []

  function mark(marks: WatchMarks): void {
    store.setState(({ watchMarks }) => ({
      watchMarks: new Map([...watchMarks, ...marks]),
      watchMarkedAtMs: clock.now(),
    }))
    media.keepMarks()
  }

  const titles: MediaTitles = createMediaTitles({
    client,
    chosen: libraryChoice.load,
    kept,
    onMarks(marks) {
      mediaReports.overrule(marks.keys())
      mark(marks)
    },
    onContinue: media.setContinuing,
  })

  return {
    titles,

    /** A title has just stopped. Its server goes on from the last report, and so do the marks. */
    async played(url: string): Promise<void> {
      await mediaReporter.settled()
      const report = mediaReports.last()
      const seen = report && watchFromReport(report)
      if (seen?.url === url) mark(new Map([[url, seen.watch]]))
      try {
        media.setContinuing(await loadMediaContinue(client, { chosen: await libraryChoice.load(), kept: kept() }))
      } catch {
        // The next refresh brings it.
      }
    },

    /** Forgets the marks of each server whose libraries were all loaded after the last mark. */
    dropKnown(): void {
      const { mediaCatalog, watchMarks, watchMarkedAtMs } = store.getState()
      if (!mediaCatalog) return
      const behind = mediaCatalog.libraries.filter(({ loadedAt }) => loadedAt < watchMarkedAtMs)
      const isBehind = (url: string) =>
        behind.some(({ connectionId }) => connectionId === parseMediaUrl(url)?.connectionId)
      const waiting = new Map([...watchMarks].filter(([url]) => isBehind(url)))
      if (waiting.size === watchMarks.size) return
      store.setState({ watchMarks: waiting })
      media.keepMarks()
    },

    forget: () => store.setState({ watchMarks: new Map() }),
  }
}

/** The media title that plays, by its address. */
function playingTitle({ playback }: AppState): string | null {
  if (playback.status !== 'playing') return null
  const { key, url } = playback.descriptor
  return isMediaUrl(key ?? url) ? (key ?? url) : null
}

export const MARK_WHAT_WAS_PLAYED = step(
  'mark how far a title was watched',
  state => [playingTitle(state), mediaUse(state).shelves],
  ({ store, watchMarks }) => {
    const url = playingTitle(store.getState())
    if (url !== null && mediaUse(store.getState()).shelves) return () => void watchMarks.played(url)
  },
)

export const DROP_KNOWN_MARKS = step(
  'forget marks that the libraries carry',
  state => [state.mediaCatalog],
  ({ watchMarks }) => watchMarks.dropKnown(),
)
