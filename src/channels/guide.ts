// What the guide and the player's controls say about a channel.

import { titleUrl } from '../household/titleUrl'
import type { Programme } from '../live/records'
import { createSlices } from '../live/slices'
import { inSlices } from '../live/steps'
import { type MediaItemRef, titleKey } from '../media/itemRef'
import type { MediaCatalog, MediaItem } from '../media/records'
import type { ReadTurns } from '../platform/ports/readTurns'
import { channelUrl } from './address'
import type { Programming, Slot } from './lineup'
import { isForKids, itemsByKey, itemsByKeySteps } from './pool'
import { isWholeProgramme, tuneIn } from './slots'

export type ChannelViewer = {
  /** Kids wait through commercials, and through what is not for them. */
  kids?: boolean
  /** The media server is told what is watched. */
  report?: boolean
}

export type ChannelInfo = {
  programme: Programme
  watchFromStart?: { url: string; resumeMs: 0 }
  /** What plays between two programmes. */
  filler?: { kind: 'bonus' | 'commercial'; title?: string }
}

/** An entry lasts until the next programme begins: breaks, fillers and what this viewer waits through are part of it. */
export function channelGuide(slots: readonly Slot[], catalog: MediaCatalog, viewer: ChannelViewer = {}): Programme[] {
  const programmes: Programme[] = []
  let open: Programme | undefined
  for (const slot of slots) {
    if (isWholeProgramme(slot) && !waits(slot, catalog, viewer)) {
      const item = itemOf(slot, catalog)
      open = item && { title: displayTitle(item), startMs: slot.startMs, endMs: slot.endMs }
      if (open && item?.overview) open.description = item.overview
      if (open) programmes.push(open)
    } else if (open) {
      open.endMs = slot.endMs
    }
  }
  return programmes
}

/** Finding the titles of a large library by their keys takes several frames when a guide is the first to do it. */
export async function prepareGuides(catalog: MediaCatalog, turns: ReadTurns): Promise<void> {
  await inSlices(itemsByKeySteps(catalog), createSlices(turns))
}

/** The guides of all channels, each made when it is first asked for. */
export function createChannelGuides(
  programming: Programming | null,
  catalog: MediaCatalog,
  viewer: ChannelViewer,
): (channelId: string) => Programme[] {
  const guides = new Map<string, Programme[]>()
  return channelId => {
    const guide = guides.get(channelId) ?? channelGuide(programming?.channels[channelId] ?? [], catalog, viewer)
    guides.set(channelId, guide)
    return guide
  }
}

export function channelInfo(
  slots: readonly Slot[],
  catalog: MediaCatalog,
  nowMs: number,
  viewer: ChannelViewer = {},
): ChannelInfo | null {
  const programme = channelGuide(slots, catalog, viewer).find(({ startMs, endMs }) => startMs <= nowMs && nowMs < endMs)
  if (!programme) return null
  const begun = slots.find(slot => isWholeProgramme(slot) && slot.startMs === programme.startMs)
  const url = begun?.item && addressOf(begun.item, catalog)
  const onAir = tuneIn(slots, nowMs)?.slot
  const info: ChannelInfo = url ? { programme, watchFromStart: { url, resumeMs: 0 } } : { programme }
  if (onAir?.kind !== 'bonus' && onAir?.kind !== 'commercial') return info
  const title = waits(onAir, catalog, viewer) ? undefined : channelSlotTitle(onAir, catalog)
  return { ...info, filler: title === undefined ? { kind: onAir.kind } : { kind: onAir.kind, title } }
}

export function channelSlotTitle(slot: Slot, catalog: MediaCatalog): string | undefined {
  const item = itemOf(slot, catalog)
  return item && displayTitle(item)
}

/** What to play now, and where in it; null where there is nothing for this viewer. */
export function channelTuneIn(
  slots: readonly Slot[],
  catalog: MediaCatalog,
  nowMs: number,
  viewer: ChannelViewer = {},
): { url: string; key: string; resumeMs: number } | null {
  const onAir = tuneIn(slots, nowMs)
  if (!onAir?.slot.item || waits(onAir.slot, catalog, viewer)) return null
  const url = addressOf(onAir.slot.item, catalog)
  return url ? { url, key: channelUrl(onAir.slot.channelId), resumeMs: onAir.offsetMs } : null
}

/** What the viewer waits for, and until when; null where something is on. */
export function channelUpNext(
  slots: readonly Slot[],
  catalog: MediaCatalog,
  nowMs: number,
  viewer: ChannelViewer = {},
): { untilMs: number; title?: string } | null {
  const onAir = tuneIn(slots, nowMs)?.slot
  if (!onAir || !waits(onAir, catalog, viewer)) return null
  let at = slots.indexOf(onAir)
  let untilMs = onAir.endMs
  for (let next = slots[at + 1]; next?.startMs === untilMs && waits(next, catalog, viewer); next = slots[at + 1]) {
    untilMs = next.endMs
    at += 1
  }
  const next = slots.find(({ startMs, item }) => startMs === untilMs && item)
  const title = next && !waits(next, catalog, viewer) ? channelSlotTitle(next, catalog) : undefined
  return title === undefined ? { untilMs } : { untilMs, title }
}

function waits({ kind, item }: Slot, catalog: MediaCatalog, { kids }: ChannelViewer): boolean {
  if (kind === 'up-next') return true
  if (kids) return kind === 'commercial' || !item || !isForKids(item, catalog)
  // A film goes on after its break, though the server of the commercials is gone.
  return kind === 'commercial' && !(item && addressOf(item, catalog))
}

function itemOf({ item }: Slot, catalog: MediaCatalog): MediaItem | undefined {
  return item && itemsByKey(catalog).get(titleKey(item))
}

function displayTitle({ kind, title, seriesTitle }: MediaItem): string {
  return kind === 'episode' && seriesTitle ? `${seriesTitle}: ${title}` : title
}

function addressOf({ serverId, itemId }: MediaItemRef, { servers }: MediaCatalog): string | undefined {
  const server = servers.find(each => each.serverId === serverId)
  return server && titleUrl(server.id, itemId)
}
