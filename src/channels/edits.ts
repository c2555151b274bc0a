// What a viewer changes in the lineup. An edit that changes nothing, or that isn't possible, answers the very same
// lineup, so that callers can tell.

import type { MediaItemRef } from '../media/itemRef'
import { blockProblem } from './blocks'
import { onAirSince } from './grid'
import type { Channel, ChannelContent, Lineup, PlayOrder, TimeBlock } from './lineup'

export type ContentPart =
  { kind: 'title'; ref: MediaItemRef } | { kind: 'genre'; genre: string } | { kind: 'decade'; decade: number }

/**
 * For 'create', `channelId` is the id that the new channel gets; for the others it has to name a
 * channel that isn't deleted.
 */
export type LineupEdit = { channelId: string } & (
  | { kind: 'create'; name: string; logo: string }
  /** `to` counts the channels that aren't deleted. */
  | { kind: 'move'; to: number }
  | { kind: 'delete' }
  | ChannelEdit
)

/**
 * The edits that go through changedChannel and make the channel custom if they change anything.
 */
type ChannelEdit =
  | { kind: 'rename'; name: string }
  | { kind: 'hide'; hidden: boolean }
  | { kind: 'logo'; logo: string }
  /** null plays in the lineup's order again. */
  | { kind: 'order'; order: PlayOrder | null }
  /** `block` is the index of the time block whose content changes, instead of the channel's own. */
  | { kind: 'add' | 'remove'; part: ContentPart; block?: number }
  /** Without `index` a block is added; without `block` the one at `index` is removed. */
  | { kind: 'block'; index?: number; block?: TimeBlock | null }

/**
 * Creating comes first, as it is the one edit whose channel must not exist yet. The others look up
 * their channel, and each way out without a change hands back `lineup` itself.
 */
export function editLineup(lineup: Lineup, edit: LineupEdit, nowMs: number): Lineup {
  if (edit.kind === 'create') return withNewChannel(lineup, edit, nowMs)
  // Deleted channels aren't found, so no edit can bring one back.
  const channel = lineup.channels.find(({ id, deletedAt }) => id === edit.channelId && deletedAt === undefined)
  if (!channel) return lineup
  if (edit.kind === 'move') return moved(lineup, channel, edit.to, nowMs)
  // The channel stays in the list with a mark, which keeps its id taken. Its origin stays, too.
  if (edit.kind === 'delete') return replaced(lineup, channel, { ...channel, deletedAt: nowMs, editedAt: nowMs })
  const changed = changedChannel(channel, edit)
  // Text comparison depends on the order of the fields. A spread leaves a field that is set again
  // in its old place, so setting the same logo twice gives the same text.
  if (!changed || JSON.stringify(changed) === JSON.stringify(channel)) return lineup
  // Stamped only after the comparison: with `editedAt` set before, every edit would look like a
  // change.
  return replaced(lineup, channel, { ...changed, origin: 'custom', editedAt: nowMs })
}

/**
 * Finds the channel by identity, so it has to come from this very lineup and not be a copy. The
 * other channels stay the same objects.
 */
function replaced(lineup: Lineup, channel: Channel, by: Channel): Lineup {
  return { ...lineup, channels: lineup.channels.map(each => (each === channel ? by : each)) }
}

function withNewChannel(
  lineup: Lineup,
  { channelId, name, logo }: { channelId: string; name: string; logo: string },
  nowMs: number,
): Lineup {
  const shown = name.trim()
  // Looks through the deleted channels as well, so that an id is never there twice.
  if (!shown || lineup.channels.some(({ id }) => id === channelId)) return lineup
  const channel: Channel = {
    id: channelId,
    origin: 'custom',
    name: shown,
    logo,
    content: {},
    blocks: [],
    createdAt: onAirSince(nowMs),
    editedAt: nowMs,
  }
  return { ...lineup, channels: [channel, ...lineup.channels] }
}

/**
 * Turns a place among the live channels into one in the whole list, where deleted ones lie
 * between. With a, x, b, c, y and x and y deleted, moving 'a' to 1 finds 'c' as its follower and
 * gives x, b, a, c, y.
 */
function moved(lineup: Lineup, channel: Channel, to: number, nowMs: number): Lineup {
  const live = lineup.channels.filter(({ deletedAt }) => deletedAt === undefined)
  // A whole number within the live channels: 1.7 becomes 1, -5 becomes 0, and 99 the last place.
  // There is at least one, the channel itself.
  const target = Math.min(Math.max(Math.floor(to), 0), live.length - 1)
  if (live.indexOf(channel) === target) return lineup
  // Looked up without the channel itself; otherwise a move towards the end would stop one place
  // short.
  const follower = live.filter(each => each !== channel)[target]
  const channels = lineup.channels.filter(each => each !== channel)
  // Without a follower the channel goes to the very end, behind deleted ones, too.
  const at = follower ? channels.indexOf(follower) : channels.length
  // The filter above has made a new array, so splice leaves that of the lineup alone.
  channels.splice(at, 0, { ...channel, origin: 'custom', editedAt: nowMs })
  return { ...lineup, channels }
}

/**
 * Answers undefined for an edit that isn't possible. One that changes nothing may answer an equal
 * channel, which editLineup then finds out. The channel passed in is never written to.
 */
function changedChannel(channel: Channel, edit: ChannelEdit): Channel | undefined {
  switch (edit.kind) {
    case 'rename': {
      const name = edit.name.trim()
      return name ? { ...channel, name } : undefined
    }
    case 'hide': {
      const { hidden, ...shown } = channel
      // Without the field instead of with false, so that showing a channel that isn't hidden gives
      // the same text as before.
      if (!edit.hidden) return shown
      return hidden ? channel : { ...channel, hidden: true }
    }
    case 'logo':
      return { ...channel, logo: edit.logo }
    case 'order': {
      const { order: _, ...rest } = channel
      // With the field gone, the lineup's order counts again.
      return edit.order ? { ...channel, order: edit.order } : rest
    }
    case 'add':
    case 'remove':
      return withPart(channel, edit)
    case 'block':
      // null and undefined both mean that there is no block to put in.
      return withBlock(channel, edit.index, edit.block ?? undefined)
  }
}

function withPart(
  channel: Channel,
  { kind, part, block: index }: { kind: 'add' | 'remove'; part: ContentPart; block?: number },
): Channel | undefined {
  // The same change serves the channel's own content and that of a block.
  const change = (content: ChannelContent) => (kind === 'add' ? withAdded(content, part) : withRemoved(content, part))
  if (index === undefined) return { ...channel, content: change(channel.content) }
  if (!channel.blocks[index]) return undefined
  return {
    ...channel,
    blocks: channel.blocks.map((block, at) => (at === index ? { ...block, content: change(block.content) } : block)),
  }
}

function withBlock(channel: Channel, index: number | undefined, block: TimeBlock | undefined): Channel | undefined {
  const { blocks } = channel
  if (index !== undefined && !blocks[index]) return undefined
  // Without a block there is one to remove, or, without an index either, nothing to do.
  if (!block) return index === undefined ? undefined : { ...channel, blocks: blocks.filter((_, at) => at !== index) }
  // The index is passed on so that a block that is replaced doesn't count as an overlap with its
  // successor.
  if (blockProblem(blocks, block, index)) return undefined
  return {
    ...channel,
    blocks: index === undefined ? [...blocks, block] : blocks.map((old, at) => (at === index ? block : old)),
  }
}

function withAdded(content: ChannelContent, part: ContentPart): ChannelContent {
  const { include = [], exclude = [], genres = [], decades = [] } = content
  switch (part.kind) {
    case 'title': {
      const isIn = include.some(ref => isSame(ref, part.ref))
      // An added title must not stay among those left out, so both lists change at once. If it was
      // in neither, tidy drops the empty `exclude`.
      return tidy({
        ...content,
        include: isIn ? include : [...include, refOf(part.ref)],
        exclude: exclude.filter(ref => !isSame(ref, part.ref)),
      })
    }
    case 'genre':
      return genres.includes(part.genre) ? content : { ...content, genres: [...genres, part.genre] }
    case 'decade':
      if (decades.includes(part.decade)) return content
      // Sorted by number, so that the same decades give the same text in whatever order they were
      // added.
      return { ...content, decades: [...decades, part.decade].sort((a, b) => a - b) }
  }
}

function withRemoved(content: ChannelContent, part: ContentPart): ChannelContent {
  const { include = [], exclude = [], genres = [], decades = [] } = content
  switch (part.kind) {
    case 'title': {
      // Leaving the list of included titles is enough only if no filter finds the title as well.
      const rest = { ...content, include: include.filter(ref => !isSame(ref, part.ref)) }
      const isOut = exclude.some(ref => isSame(ref, part.ref))
      // The genres or decades would bring it back.
      if (hasFilter(content) && !isOut) return tidy({ ...rest, exclude: [...exclude, refOf(part.ref)] })
      return tidy(rest)
    }
    case 'genre':
      // tidy has to run first: it drops an empty genre list, and only then does withoutLoneKinds
      // see that the last filter is gone. { kinds: ['movie'], genres: ['Action'] } without
      // 'Action' ends as {}.
      return withoutLoneKinds(tidy({ ...content, genres: genres.filter(genre => genre !== part.genre) }))
    case 'decade':
      return withoutLoneKinds(tidy({ ...content, decades: decades.filter(decade => decade !== part.decade) }))
  }
}

/** With its last genre gone, a channel of action films must not turn into one of all films. */
function withoutLoneKinds(content: ChannelContent): ChannelContent {
  // Even an empty list counts as there, so the content has to be tidied before.
  if (content.genres || content.decades) return content
  // Left-out titles go as well, as no genre or decade is left to find them.
  const { kinds: _kinds, exclude: _exclude, ...rest } = content
  return rest
}

/**
 * Kinds alone count as a filter here, unlike in withoutLoneKinds.
 */
function hasFilter({ kinds, genres, decades }: ChannelContent): boolean {
  return Boolean(kinds || genres || decades)
}

/**
 * Drops null, undefined and empty lists but keeps false and 0. The fields stay in order, which the
 * comparison as text needs.
 */
function tidy(content: ChannelContent): ChannelContent {
  const isFilled = (value: unknown) => value != null && !(Array.isArray(value) && value.length === 0)
  return Object.fromEntries(Object.entries(content).filter(([, value]) => isFilled(value)))
}

// Contents are compared as text, so a reference is always written alike.
const refOf = ({ serverId, itemId }: MediaItemRef): MediaItemRef => ({ serverId, itemId })

/**
 * Compared field by field, as equal references may be different objects.
 */
const isSame = (a: MediaItemRef, b: MediaItemRef) => a.serverId === b.serverId && a.itemId === b.itemId
