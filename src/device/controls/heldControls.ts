// The household's category controls in memory, which are the truth for this television. Files keep a copy, and the control
// plane a sealed one for the other televisions; both are joined into the record here whenever they can be read.

import { favoriteSourceKey } from '../../household/favorites'
import type { CatalogKind, Source } from '../../live/records'
import type { ReadTurns } from '../../platform/ports/readTurns'
import { soonOr } from '../../platform/soonOr'
import { ControlPlaneError } from '../errors'
import { type ControlKeys, controlKeys } from './keys'
import { type Controls, mergeControls, NO_CONTROLS, sameControls, underIds } from './record'
import type { ControlsStore } from './store'
import { type ControlsSync, syncControls } from './sync'
import { categoryId, type SourceControls } from './viewing'

/** Several edits in a row travel together. */
const PUSH_AFTER_MS = 1500

/** How long channels wait for what other televisions locked. */
const HEAR_MS = 3000

export type NamedCategory = { kind: CatalogKind; name: string }

export type HeldControlsPorts = {
  categoryControls: ControlsStore
  /** null while this TV belongs to no account. `account` names it. */
  sync(): (ControlsSync & { account: string }) | null
  after(ms: number, run: () => void): () => void
  turns?: ReadTurns
  /** A record changed here or on another television. */
  onChange(controls: SourceControls): void
}

export function createHeldControls({ categoryControls, sync, after, turns, onChange }: HeldControlsPorts) {
  /** Once for each source: a pasted playlist takes seconds to hash. */
  const preparing = new WeakMap<Source, Promise<void>>()
  const keysOf = new WeakMap<Source, ControlKeys>()
  /** By lookup id: an address typed another way is the same source. */
  const records = new Map<string, SourceControls>()
  const toSync = new Set<ControlKeys>()
  let syncing: Promise<void> | null = null
  let refusedBy: string | null = null
  let stopPush = () => {}

  async function prepare(source: Source): Promise<void> {
    const keys = await controlKeys(source, turns)
    if (!keys) return
    if (!records.has(keys.lookupId)) {
      const record = await categoryControls.get(keys.lookupId)
      if (!records.has(keys.lookupId)) records.set(keys.lookupId, { keys, record })
    }
    keysOf.set(source, keys)
    // Another television may have locked something. While the channels load there is time to hear of it.
    void requestSync(keys)
  }

  /** Joins what came from elsewhere with the record held now, so that no edit made meanwhile is lost. */
  function join(keys: ControlKeys, controls: Controls): void {
    const held = records.get(keys.lookupId)?.record
    const record = held ? mergeControls(held, controls) : controls
    if (!held || !sameControls(held, record)) hold({ keys, record })
  }

  function hold(controls: SourceControls): void {
    records.set(controls.keys.lookupId, controls)
    onChange(controls)
  }

  function keep(keys: ControlKeys): void {
    const record = records.get(keys.lookupId)?.record
    if (!record) return
    // It holds in memory, and is written with the next change.
    categoryControls.set(keys.lookupId, record).then(kept => join(keys, kept), ignored)
  }

  /** One at a time. What is asked for meanwhile runs once more after it. */
  function requestSync(keys: ControlKeys): Promise<void> {
    toSync.add(keys)
    syncing ??= syncAll()
    return syncing
  }

  async function syncAll(): Promise<void> {
    for (const next of toSync) {
      toSync.delete(next)
      await syncOnce(next)
    }
    syncing = null
  }

  async function syncOnce(keys: ControlKeys): Promise<void> {
    const by = sync()
    const local = records.get(keys.lookupId)?.record
    if (!by || !local || !keys.syncs || by.account === refusedBy) return
    try {
      const { controls } = await syncControls({ ...by, keys, local, isStale: error => isKind(error, 'stale') })
      join(keys, controls)
      keep(keys)
    } catch (error) {
      // The record waits here for the next edit or opening.
      if (isKind(error, 'no-account')) refusedBy = by.account
    }
  }

  function edit(keys: ControlKeys, change: (record: Controls) => Controls): void {
    const held = records.get(keys.lookupId)
    if (!held) return
    hold({ keys: held.keys, record: change(held.record) })
    keep(keys)
    stopPush()
    stopPush = after(PUSH_AFTER_MS, () => void requestSync(keys))
  }

  function prepareOnce(source: Source): Promise<void> {
    const known = preparing.get(source) ?? prepare(source)
    preparing.set(source, known)
    return known
  }

  /** Answers when the household was heard, or soon: a control plane that is away must not keep the channels away. */
  function heard(...all: ControlKeys[]): Promise<void> {
    return soonOr(Promise.all(all.map(requestSync)), HEAR_MS, after)
  }

  return {
    /** Reads what is controlled of a source, before anything of it shows. */
    prepare: prepareOnce,

    /** What is held of a prepared source. */
    of(source: Source): SourceControls | null {
      return records.get(keysOf.get(source)?.lookupId ?? '') ?? null
    },

    edit,

    /**
     * Says of a source what was said of the former one, for the categories that both have by name. Answers false, and
     * changes nothing, where the household had locked something else of it already. Where it is a guess that one came in
     * place of the other, only the locks go along.
     */
    async inherit(
      source: Source,
      former: Source,
      categories: readonly NamedCategory[],
      isGuess = false,
    ): Promise<boolean> {
      await Promise.all([prepareOnce(source), prepareOnce(former)])
      const [own, old] = [keysOf.get(source), keysOf.get(former)]
      if (!own || !old || own.lookupId === old.lookupId) return false
      await heard(own, old)
      const isRenewed = favoriteSourceKey(source) === favoriteSourceKey(former)
      const { locks, hides } = records.get(own.lookupId)?.record ?? NO_CONTROLS
      const ids = new Map(
        categories.map(({ kind, name }) => [categoryId(old, kind, name), categoryId(own, kind, name)]),
      )
      const said = underIds(records.get(old.lookupId)?.record ?? NO_CONTROLS, ids)
      // Another television of the household may have been here first, and brought the same locks. More may have come since.
      const formerLocks = Object.keys(said.locks)
      const isTakenOver = formerLocks.length === 0 || formerLocks.some(id => id in locks)
      if (!isRenewed && !isTakenOver && Object.keys(locks).length > 0) return false
      // Whoever hid something of this source has chosen what to see of it. With a lock that the former one never had, it was
      // in use beside it, and everybody has.
      const wasBeside = Object.keys(locks).some(id => !(id in said.locks))
      const hasChosen = (profileId: string) => wasBeside || Object.keys(hides[profileId] ?? {}).length > 0
      const inherited = Object.entries(said.hides).filter(
        ([profileId]) => isRenewed || (!isGuess && !hasChosen(profileId)),
      )
      edit(own, record => mergeControls(record, { ...said, hides: Object.fromEntries(inherited) }))
      return true
    },

    requestSync,
    stop: () => stopPush(),
  }
}

function isKind(error: unknown, kind: string): boolean {
  return error instanceof ControlPlaneError && error.kind === kind
}

function ignored(): void {}
