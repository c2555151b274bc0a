/*
 * Lists the sources above the rows for editing categories and adding a source, and keeps the focus
 * in a sensible place as the list changes. `sourceRows` turns the props into rows with keys, and
 * each row's view is filed under its key. A removal has two halves: the press notes where the row
 * stood, and a layout effect moves the focus once the row is gone from the props.
 */
import { useImperativeHandle, useLayoutEffect, useMemo, useRef } from 'react'
import { StyleSheet, View } from 'react-native'
import { deviceWords } from '../../household/deviceWords'
import { useViewsByKey } from '../../ui/glass/viewsByKey'
import { LoadingWheel } from '../../ui/motion/LoadingWheel'
import { ActionRow, Chip } from '../../ui/rows/ActionRow'
import { Panel } from '../../ui/rows/Panel'
import { PaneText } from '../../ui/rows/PaneText'
import { useBrand, useTheme } from '../../ui/theme/BrandContext'
import { BrandText } from '../../ui/theme/BrandText'
import { font } from '../../ui/theme/fonts'
import { u } from '../../ui/theme/layout'
import { useStableCallbacks } from '../../ui/useStableCallbacks'
import type { PaneProps } from './pane'
import { SourceRow } from './SourceRow'
import { type SourcesSection, sourceRows } from './sources'

/**
 * Filed in the same map as the rows, so these must differ from the keys that `sourceRows` makes.
 */
const EDIT_CATEGORIES = 'edit categories'
const ADD_SOURCE = 'add a source'

export function SourcesPane(props: SourcesSection & PaneProps) {
  const { assigned, personal, current, mediaOnly, notice, opening, onEditCategories, firstRef, sourceForm } = props
  const { name } = useBrand()
  const rows = useMemo(
    () => sourceRows({ assigned, personal, current, mediaOnly }, name),
    [assigned, personal, current, mediaOnly, name],
  )
  const hasCategories = onEditCategories !== undefined && current !== null && current.kind !== 'media'
  const views = useViewsByKey()
  // The topmost control below the status line. The add row is drawn in every case, so it is the
  // last resort.
  const first = rows[0]?.key ?? (hasCategories ? EDIT_CATEGORIES : ADD_SOURCE)
  // Has no dependency list, so the view behind `firstRef` is worked out again after each render
  // and follows the rows. With `sourceForm.wasOpen` set it is the add row instead of the top one.
  useImperativeHandle(firstRef, () => views.get(sourceForm.wasOpen ? ADD_SOURCE : first) as View)

  // "Remove" takes its own row away. The focus stays at the same height, on the row that moves up.
  const removed = useRef<{ id: string; index: number } | null>(null)
  // While the row is still listed, the note is kept for the next change of `rows`. With three
  // sources, removing index 1 focuses the former third, now at index 1; removing index 2 finds
  // nothing there and falls back to the add row.
  useLayoutEffect(() => {
    if (!removed.current) return
    const { id, index } = removed.current
    if (rows.some(row => row.removeId === id)) return
    // Cleared first, so that later changes to the list don't pull the focus back here.
    removed.current = null
    views.get(rows[index]?.key ?? ADD_SOURCE)?.requestTVFocus()
  }, [rows, views])

  // These go to memoised rows, where a new function on each render would redraw the whole list.
  const { open, remove } = useStableCallbacks({
    open(source: SourceRowSource) {
      // A second opening would be dropped quietly, and look as if it had worked.
      if (!opening) props.onOpen(source)
    },
    remove(id: string) {
      // The index has to be read before `onRemove`, as it can't be found once the row is gone.
      removed.current = { id, index: rows.findIndex(row => row.removeId === id) }
      props.onRemove(id)
    },
  })
  return (
    <>
      <PaneText>{`Provider sources update on their own. Personal sources stay on ${deviceWords.thisDevice}.`}</PaneText>
      {/* Its place is kept, so that the rows don't move under the remote. */}
      <View style={styles.status}>
        {opening ? <LoadingWheel size={u(48)} /> : notice !== null && <PaneText kind="notice">{notice}</PaneText>}
      </View>
      <Panel>
        {rows.map(({ key, ...row }) => (
          <SourceRow key={key} rowRef={views.ref(key)} {...row} onOpen={open} onRemove={remove} />
        ))}
        {hasCategories && (
          <ActionRow ref={views.ref(EDIT_CATEGORIES)} title="Edit categories" onPress={onEditCategories}>
            <Chip label="Show, hide or lock" />
          </ActionRow>
        )}
        <ActionRow ref={views.ref(ADD_SOURCE)} title="Add a source" mark={<Plus />} onPress={sourceForm.open}>
          <Chip label="Xtream login" />
          <Chip label="M3U link" />
        </ActionRow>
      </Panel>
    </>
  )
}

/**
 * Taken from the callback's signature, so that the two can't drift apart.
 */
type SourceRowSource = Parameters<SourcesSection['onOpen']>[0]

/** As wide as the monograms above it. */
export function Plus() {
  // The colour is read while rendering because `styles` is built once, outside a component, where
  // hooks can't be used.
  return <BrandText style={[styles.plus, { color: useTheme().ivory }]}>+</BrandText>
}

const styles = StyleSheet.create({
  status: { minHeight: u(48), justifyContent: 'center', alignItems: 'flex-start' },
  plus: { width: u(84), textAlign: 'center', fontFamily: font.medium, fontSize: u(40), lineHeight: u(48) },
})
