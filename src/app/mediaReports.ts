// What the player tells media servers. The player is built before the client that reaches them.

import { titleUrl } from '../household/titleUrl'
import { DEMO_MEDIA_SERVER } from '../media/demoServer'
import type { MediaClient, PlaybackReport } from '../media/records'

type Reporting = Pick<MediaClient, 'report' | 'keepAlive'>

export type MediaReports = ReturnType<typeof createMediaReports>

export function createMediaReports(client: () => Reporting) {
  let last: PlaybackReport | null = null
  let unheard: PlaybackReport | null = null
  return {
    /** Says how far the title that played last has been watched. */
    last: () => last,
    /** The last one, as long as its server has not taken it: it is off, or slow. */
    unheard: () => unheard,

    /** A title was marked by hand, which counts more than how far it had been watched before. */
    overrule(urls: Iterable<string>): void {
      if (unheard && [...urls].includes(titleUrl(unheard.connectionId, unheard.itemId))) unheard = null
    },

    async send(report: PlaybackReport): Promise<void> {
      const { connectionId, itemId, ...progress } = report
      if (connectionId === DEMO_MEDIA_SERVER.id) return
      last = report
      unheard = report
      await client().report(connectionId, itemId, progress)
      if (unheard === report) unheard = null
    },

    async keepAlive({ connectionId, itemId }: { connectionId: string; itemId: string }): Promise<void> {
      if (connectionId !== DEMO_MEDIA_SERVER.id) await client().keepAlive?.(connectionId, itemId)
    },
  }
}
