// What the settings do with the television's sources.

import { deviceWords, sourceErrorLine } from '../../household/deviceWords'
import type { PersonalSources } from '../../household/sources'
import type { Source } from '../../live/records'
import type { SectionId } from '../../settings/sections'
import type { AppStore } from '../state/appState'
import type { FormerSources } from './formerSources'
import type { Panel } from './panel'
import type { Sources } from './sources'
import type { Viewer } from './viewer'

type Ports = {
  store: AppStore
  panel: Panel
  sources: Sources
  formerSources: Pick<FormerSources, 'dropUnused'>
  personalSources: PersonalSources
  viewer: Pick<Viewer, 'readAudio'>
}

export function createSettings({ store, panel, sources, formerSources, personalSources, viewer }: Ports) {
  return {
    open(section?: SectionId): void {
      viewer.readAudio()
      panel.open('settings', section)
    },

    /** Once it is open its channels show, and the settings have closed. Until then everything stays as it was. */
    async openSource(source: Source): Promise<void> {
      if (store.getState().openingSource) return
      const household = sources.signal()
      store.setState({ openingSource: true, notice: null })
      try {
        await sources.open(source, false)
      } catch (error) {
        if (!household.aborted) store.setState({ notice: sourceErrorLine(error, deviceWords) })
      } finally {
        store.setState({ openingSource: false })
      }
    },

    /** A source that was typed here. Its failure goes back to the form. */
    connect: (source: Source) => sources.open(source, true),

    /** The channels of a removed source go on for as long as they are watched. */
    async removeSource(id: string): Promise<void> {
      try {
        const removed = (await personalSources.list()).find(entry => entry.id === id)
        await personalSources.remove(id)
        await sources.readPersonal()
        store.setState({ notice: null })
        if (removed) void formerSources.dropUnused(removed.source)
      } catch {
        store.setState({ notice: 'Personal Source could not be removed.' })
      }
    },
  }
}
