// The way to the screen that adds a media server, and what follows when it closes.

import { sourceErrorLine } from '../../household/deviceWords'
import { MEDIA_ONLY_SOURCE } from '../../live/records'
import type { MediaClient, MediaConnection } from '../../media/records'
import type { AppStore } from '../state/appState'
import type { AddingServer } from '../state/media'
import type { Media } from './media'
import type { Sources } from './sources'
import type { Viewer } from './viewer'

type Ports = {
  store: AppStore
  mediaClient: Pick<MediaClient, 'connections'>
  media: Pick<Media, 'connected' | 'reload'>
  sources: Pick<Sources, 'open' | 'signal'>
  viewer: Pick<Viewer, 'turnMediaOn'>
}

export function createMediaSetup({ store, mediaClient, media, sources, viewer }: Ports) {
  // Whether a server was connected since the screen last opened; close needs it to tell a finished
  // setup from an abandoned one.
  let hasConnected = false

  async function watchMediaOnly(): Promise<void> {
    // Taken before the wait, so that a household that has left meanwhile gets no notice about a
    // source it no longer has.
    const household = sources.signal()
    try {
      await sources.open(MEDIA_ONLY_SOURCE, false)
    } catch (error) {
      if (!household.aborted) store.setState({ notice: sourceErrorLine(error) })
    }
  }

  function open(addingServer: AddingServer): void {
    hasConnected = false
    store.setState({ addingServer })
  }

  return {
    add: (from: AddingServer['from']) => open({ from }),
    chooseLibraries: (start: MediaConnection) => open({ from: 'settings', start }),

    /** "Your media servers", where the television has no source yet. */
    async chooseAsSource(): Promise<void> {
      const household = sources.signal()
      // Servers that can't be read count as none, which leads to the screen for adding one.
      const servers = await mediaClient.connections().catch(() => [])
      if (household.aborted) return
      if (servers.length > 0) await watchMediaOnly()
      else open({ from: 'setup' })
    },

    connected(server: MediaConnection): void {
      hasConnected = true
      viewer.turnMediaOn()
      // With a start server only the choice of libraries changed, so a reload is enough. Otherwise
      // the server is noted as signed in anew, which lasts until a load has reached it.
      if (store.getState().addingServer?.start) media.reload()
      else media.connected(server.id)
    },

    close(): void {
      // Read before it is cleared, because where the screen was opened from decides what follows.
      const { addingServer } = store.getState()
      store.setState({ addingServer: null })
      if (addingServer?.from === 'setup' && hasConnected) void watchMediaOnly()
    },
  }
}
