/*
 * Keeps the lineup as one stored text and checks its shape when it is read back. What was stored
 * passes through isLineup, which goes down into channels, library references and resumable runs.
 * One value that fails turns the whole lineup into null; nothing is repaired or dropped singly.
 */
import { createEnvelopeStore } from '../platform/stores/envelope'
import type { KeyedTextPort } from '../platform/stores/ports'
import { isFiniteNumber, isOneOf, isRecord, isText } from '../platform/stores/shapes'
import type { Channel, Lineup } from './lineup'

/**
 * Holds for the lineup's own order and for a channel's, which may be absent.
 */
const ORDERS = ['binge', 'random'] as const

export type LineupStore = ReturnType<typeof createJsonLineupStore>

export function createJsonLineupStore(files: KeyedTextPort) {
  // Half a lineup would be taken for the viewer's own, and what it lacks for channels that they removed.
  const { get, load, set } = createEnvelopeStore<Lineup>(files, 'my-channels-lineup', 'lineup', stored =>
    isLineup(stored) ? stored : null,
  )
  return { get, load, set: (lineup: Lineup) => set(lineup) }
}

/**
 * Counts must be whole numbers, so 2.5 or "3" fails. Fields that may be missing go through
 * isAbsentOr, and unfilled is either missing or true.
 */
function isLineup(value: unknown): value is Lineup {
  return (
    isRecord(value) &&
    isText(value.seed) &&
    typeof value.enabled === 'boolean' &&
    Number.isInteger(value.count) &&
    isAbsentOr(Number.isInteger, value.seriesCount) &&
    isAbsentOr(Number.isInteger, value.movieCount) &&
    isOneOf(ORDERS, value.order) &&
    isListOf(isLibraryRef, value.commercialLibraries) &&
    typeof value.breaksInside === 'boolean' &&
    isListOf(isChannel, value.channels) &&
    isFiniteNumber(value.editedAt) &&
    isAbsentOr(ids => isListOf(isText, ids), value.outdated) &&
    isAbsentOr(unfilled => unfilled === true, value.unfilled) &&
    isAbsentOr(runs => isListOf(isResumableRun, runs), value.resumable)
  )
}

function isResumableRun(value: unknown): boolean {
  return isRecord(value) && isText(value.channelId) && isText(value.serverId) && isFiniteNumber(value.createdAt)
}

function isChannel(value: unknown): value is Channel {
  return (
    isRecord(value) &&
    isText(value.id) &&
    isOneOf(['auto', 'custom'], value.origin) &&
    isText(value.name) &&
    isText(value.logo) &&
    isAbsentOr(order => isOneOf(ORDERS, order), value.order) &&
    isRecord(value.content) &&
    Array.isArray(value.blocks) &&
    isFiniteNumber(value.createdAt) &&
    isFiniteNumber(value.editedAt) &&
    isAbsentOr(isFiniteNumber, value.deletedAt)
  )
}

function isLibraryRef(value: unknown): boolean {
  return isRecord(value) && isText(value.serverId) && isText(value.libraryId)
}

/**
 * Only undefined is absent. A stored null goes on to the check, so a seriesCount of null fails.
 */
function isAbsentOr(matches: (value: unknown) => boolean, value: unknown): boolean {
  return value === undefined || matches(value)
}

/**
 * An empty list passes, as a lineup without channels or commercial libraries needs.
 */
function isListOf(matches: (value: unknown) => boolean, value: unknown): boolean {
  return Array.isArray(value) && value.every(matches)
}
