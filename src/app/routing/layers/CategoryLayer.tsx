/*
 * Shows either the menu of one category or the editor of all of them, as the state's categorySheet
 * says. Both read whether a category is locked or hidden through the same stateOf, fed with the
 * controls and the current viewer, and hand each change to the controls concern. The changed state
 * then comes back through the store. A question on top takes the focus but leaves the sheet
 * mounted.
 */
import { useCallback } from 'react'
import { StyleSheet, TVFocusGuideView } from 'react-native'
import { useStore } from 'zustand'
import { useShallow } from 'zustand/react/shallow'
import type { CategorySummary } from '../../../catalog/view'
import { CategoryMenu } from '../../../device/controls/CategoryMenu'
import { EditCategories } from '../../../device/controls/EditCategories'
import { stateOf } from '../../../device/controls/viewing'
import type { CatalogKind, Source } from '../../../live/records'
import { sourceLabel } from '../../../settings/onboarding/sourceLabel'
import { editableCategories } from '../../concerns/controls'
import type { Root } from '../../root'
import { questionOpen } from '../../state/derived/screen'
import { isKids, viewing } from '../../state/derived/viewer'

/** The menu of one category, or the editor of all. */
export function CategoryLayer({ root }: { root: Root }) {
  // Three separate parts of the state in one object, compared field by field, so a change
  // elsewhere doesn't render the sheet.
  const { sheet, source, covered } = useStore(
    root.store,
    useShallow(state => ({ sheet: state.categorySheet, source: state.source, covered: questionOpen(state) })),
  )
  if (!sheet || !source) return null
  return (
    <TVFocusGuideView focusable={!covered} style={StyleSheet.absoluteFill}>
      {sheet.kind === 'menu' ? (
        <Menu root={root} name={sheet.name} />
      ) : (
        <Editor root={root} source={source} covered={covered} />
      )}
    </TVFocusGuideView>
  )
}

/**
 * Works on a live category known only by its name. Children see the state of the lock but can't
 * change it.
 */
function Menu({ root: { store, controls }, name }: { root: Root; name: string }) {
  const { locked, canLock } = useStore(
    store,
    useShallow(state => {
      const category = state.view?.categories('live').find(each => each.name === name) ?? { name, size: 0 }
      // Only two booleans leave the selector. Returning the category would defeat the shallow
      // comparison, as the fallback is a new object on each run.
      return {
        canLock: !isKids(state),
        locked: stateOf(state.controls, viewing(state), 'live', category) === 'locked',
      }
    }),
  )
  return (
    <CategoryMenu
      name={name}
      locked={locked}
      canLock={canLock}
      onHide={() => controls.hideFromMenu(name)}
      onLock={lock => controls.lockFromMenu(name, lock)}
      onEdit={controls.openEditor}
    />
  )
}

/**
 * Subscribes to controls and viewer, the two things that decide how each category stands.
 */
function Editor({ root: { store, controls }, ...props }: { root: Root; source: Source; covered: boolean }) {
  const held = useStore(store, state => state.controls)
  const viewer = useStore(store, viewing)
  const canLock = useStore(store, state => !isKids(state))
  // Gets a new identity exactly when the controls or the viewer change, which tells the editor
  // that earlier answers no longer hold.
  const read = useCallback(
    (kind: CatalogKind, category: CategorySummary) => stateOf(held, viewer, kind, category),
    [held, viewer],
  )
  // The categories are read from the store at the moment of the call, so the list isn't tied to
  // this component's last render.
  return (
    <EditCategories
      sourceName={sourceLabel(props.source)}
      covered={props.covered}
      categories={kind => editableCategories(store.getState(), kind)}
      stateOf={read}
      canLock={canLock}
      onStep={controls.change}
    />
  )
}
