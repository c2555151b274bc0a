// The panes of the lineup editor lie on one another, and only the top one shows. Their channel or time block may go away
// under them: then they go, too.

import type { Channel, Lineup } from '../lineup'

export type Pane = (
  | { kind: 'list' }
  | { kind: 'channel' | 'logo' | 'blocks'; id: string }
  /** Of the channel, or of its time block with that number. */
  | { kind: 'content' | 'titles'; id: string; block?: number }
  | { kind: 'block'; id: string; block: number }
) & {
  /** The control that opened it, which gets the focus back. */
  from?: string
}

export function liveChannels({ channels }: Lineup): Channel[] {
  return channels.filter(({ deletedAt }) => deletedAt === undefined)
}

export function firstPanes(lineup: Lineup, start: string | undefined): Pane[] {
  const isThere = liveChannels(lineup).some(({ id }) => id === start)
  return isThere && start !== undefined ? [{ kind: 'channel', id: start }] : [{ kind: 'list' }]
}

export function channelOf(pane: Pane, lineup: Lineup): Channel | undefined {
  return 'id' in pane ? liveChannels(lineup).find(({ id }) => id === pane.id) : undefined
}

/** The panes whose channel and block are still there; the same list while all are. */
export function mended(panes: Pane[], lineup: Lineup): Pane[] {
  const isThere = (pane: Pane) => {
    if (pane.kind === 'list') return true
    const channel = channelOf(pane, lineup)
    const block = 'block' in pane ? pane.block : undefined
    return channel !== undefined && (block === undefined || channel.blocks[block] !== undefined)
  }
  const top = panes.at(-1)
  return top && isThere(top) ? panes : panes.filter(isThere)
}

/** What the focus lands on when nothing better is known. */
export const FIRST = 'first'
