// What the household hides and locks: the menu of a category, the editor of all of them, and the lists that were kept
// before something changed.

import { whenAnswered } from '../../catalog/answer'
import type { CatalogView, CategorySummary } from '../../catalog/view'
import { answerInTime } from '../../device/answerInTime'
import type { DeviceClient } from '../../device/client'
import type { CategoryState } from '../../device/controls/categoryStates'
import { createHeldControls } from '../../device/controls/heldControls'
import { keptItems } from '../../device/controls/keptItems'
import { type Controls, withHidden, withLock } from '../../device/controls/record'
import type { ControlsStore } from '../../device/controls/store'
import { controlsRemote } from '../../device/controls/sync'
import { categoryId, stateOf } from '../../device/controls/viewing'
import { ControlPlaneError } from '../../device/errors'
import { viewFavorites } from '../../household/viewFavorites'
import { CATALOG_KINDS, type CatalogKind, type Source } from '../../live/records'
import type { Clock, Stop } from '../ports'
import type { AppStore } from '../state/appState'
import type { CategorySheet } from '../state/controls'
import { accountId } from '../state/derived/device'
import { controlledView, playableRecents } from '../state/derived/shown'
import { adultUnlocked, currentProfile, guarded, isKids, viewing } from '../state/derived/viewer'
import type { PinQuestion } from '../state/pins'
import { NOTHING, step } from '../step'

export type ControlsPorts = {
  store: AppStore
  clock: Clock
  categoryControls: ControlsStore
  deviceClient: Pick<DeviceClient, 'getCategoryControls' | 'putCategoryControls'>
  deviceSession: { get(): Promise<string | null> }
  sealNonce(): Promise<Uint8Array>
  askPin(question: PinQuestion): void
}

export function createControls(ports: ControlsPorts) {
  const { store, clock, categoryControls, deviceClient, deviceSession, sealNonce, askPin } = ports
  const current = () => store.getState()

  async function remote() {
    const deviceId = await deviceSession.get()
    if (!deviceId) throw new ControlPlaneError('unknown-device', 'Not paired.')
    return controlsRemote(deviceClient, deviceId)
  }

  const held = createHeldControls({
    categoryControls,
    after: clock.after,
    sync() {
      const account = accountId(current())
      if (account === null) return null
      return {
        account,
        nonce: sealNonce,
        remote: {
          // The next sync waits for this one to end.
          get: async lookupId => answerInTime((await remote()).get(lookupId), clock.after),
          put: async (lookupId, sealed) => answerInTime((await remote()).put(lookupId, sealed), clock.after),
        },
      }
    },
    onChange(controls) {
      if (current().controls?.keys.lookupId === controls.keys.lookupId) store.setState({ controls })
    },
  })

  function edit(kind: CatalogKind, name: string, change: (record: Controls, id: string) => Controls): void {
    const { controls } = current()
    if (controls) held.edit(controls.keys, record => change(record, categoryId(controls.keys, kind, name)))
  }

  function setHidden(kind: CatalogKind, name: string, hidden: boolean): void {
    const profile = currentProfile(current())
    if (profile) edit(kind, name, (record, id) => withHidden(record, profile.id, id, hidden, clock.now()))
  }

  /** Locking needs a PIN to lock with, unlocking the PIN itself. `next` runs once the lock is as wanted. */
  function setLocked(kind: CatalogKind, name: string, locked: boolean, next?: () => void): void {
    const profile = currentProfile(current())
    if (!profile || profile.kids) return
    store.setState({ notice: null })
    const apply = () => {
      edit(kind, name, (record, id) => withLock(record, id, locked ? 'locked' : 'shown', clock.now()))
      next?.()
    }
    if (locked ? profile.pinSet : adultUnlocked(current())) apply()
    else askPin({ kind: locked ? 'new-pin' : 'controls', next: apply })
  }

  function openSheet(categorySheet: CategorySheet): void {
    const state = current()
    if (state.controls && currentProfile(state)) store.setState({ categorySheet, notice: null })
  }

  const closeSheet = () => store.setState({ categorySheet: null })

  return {
    prepare: held.prepare,
    of: held.of,
    stop: held.stop,

    /** Answers false where the household has locked something of the new source already. A guess hands on locks only. */
    inherit(source: Source, former: Source, view: CatalogView, isGuess = false): Promise<boolean> {
      const categories = CATALOG_KINDS.flatMap(kind => view.categories(kind).map(({ name }) => ({ kind, name })))
      return held.inherit(source, former, categories, isGuess)
    },

    openMenu: (name: string) => openSheet({ kind: 'menu', name }),
    openEditor: () => openSheet({ kind: 'edit' }),
    closeSheet,

    hideFromMenu(name: string): void {
      closeSheet()
      setHidden('live', name, true)
    },

    lockFromMenu(name: string, locked: boolean): void {
      closeSheet()
      setLocked('live', name, locked)
    },

    /** One press in the editor. */
    change(kind: CatalogKind, { name }: CategorySummary, from: CategoryState, to: CategoryState): void {
      if (to === 'hidden') setHidden(kind, name, true)
      else if (to === 'locked') setLocked(kind, name, true, () => setHidden(kind, name, false))
      else if (from === 'hidden') setHidden(kind, name, false)
      else setLocked(kind, name, false)
    },

    /** Hears what other televisions of the household changed. */
    pull(): void {
      const { controls } = current()
      if (controls) void held.requestSync(controls.keys)
    },

    checkRecents(): Stop | undefined {
      const { view, profileId } = current()
      const recents = playableRecents(current())
      const controlled = controlledView(current())
      if (!view || !controlled) return undefined
      let left = false
      const show = (list: typeof recents) => {
        if (!left) store.setState({ checkedRecents: { profileId, list } })
      }
      whenAnswered(keptItems(view, controlled, recents), show)
      return () => {
        left = true
      }
    },

    checkFavorites(): Stop | undefined {
      const { source, favorites, profileId } = current()
      const controlled = controlledView(current())
      if (!source || !controlled || !guarded(current())) return undefined
      let left = false
      viewFavorites(controlled, source, favorites).then(({ plain }) => {
        if (!left) store.setState({ plainFavorites: { profileId, list: plain } })
      }, ignored)
      return () => {
        left = true
      }
    },
  }
}

export type ControlsConcern = ReturnType<typeof createControls>

/** What the editor lists. It alone shows what is hidden, so that it can be brought back. */
export function editableCategories(
  state: ReturnType<AppStore['getState']>,
  kind: CatalogKind,
): readonly CategorySummary[] {
  const all = state.view?.categories(kind) ?? []
  if (!guarded(state)) return all
  const plain = all.filter(({ adult }) => !adult)
  return isKids(state)
    ? plain.filter(category => stateOf(state.controls, viewing(state), kind, category) !== 'locked')
    : plain
}

export const PULL_CONTROLS = step(
  'hear what other televisions hide and lock',
  state => [state.controls?.keys, accountId(state), state.catalogLoadedAtMs],
  ({ controls }) => controls.pull(),
)

export const STOP_PUSHING_CONTROLS = step('push no controls at the end', NOTHING, ({ controls }) => controls.stop)

export const CHECK_RECENTS = step(
  'check the recents against the catalogue',
  state => [playableRecents(state), state.view, controlledView(state)],
  ({ controls }) => controls.checkRecents(),
)

export const CHECK_FAVORITES = step(
  'find the favourites that a guarded viewer may see',
  state => [state.favorites, state.source, controlledView(state), guarded(state)],
  ({ controls }) => controls.checkFavorites(),
)

function ignored(): void {}
