import { memo, useCallback, useEffect, useMemo, useRef, useState } from 'react'
import { StyleSheet, type View } from 'react-native'
import type { CategorySummary } from '../../catalog/view'
import type { CatalogKind } from '../../live/records'
import { FixedList } from '../../ui/FixedList'
import { Dialog } from '../../ui/glass/Dialog'
import { useFocusScroll } from '../../ui/glass/focusScroll'
import { GlassPressable } from '../../ui/glass/GlassPressable'
import { LensBar } from '../../ui/glass/LensBar'
import { Icon } from '../../ui/Icon'
import { insistOnFocus } from '../../ui/insistOnFocus'
import { useTheme } from '../../ui/theme/BrandContext'
import { BrandText } from '../../ui/theme/BrandText'
import { font } from '../../ui/theme/fonts'
import { u } from '../../ui/theme/layout'
import { themedStyles } from '../../ui/theme/themedStyles'
import { useStableCallbacks } from '../../ui/useStableCallbacks'
import { useUncovered } from '../../ui/useUncovered'
import { type CategoryState, KIND_TABS, nextState, STATE_WORDS } from './categoryStates'

export type EditCategoriesProps = {
  sourceName: string
  categories(kind: CatalogKind): readonly CategorySummary[]
  stateOf(kind: CatalogKind, category: CategorySummary): CategoryState
  canLock: boolean
  onStep(kind: CatalogKind, category: CategorySummary, state: CategoryState, next: CategoryState): void
  startKind?: CatalogKind
  /** A question lies over the sheet. */
  covered?: boolean
}

/** All categories of the open source, each stepped through its states with OK. */
export function EditCategories(props: EditCategoriesProps) {
  const { sourceName, canLock, startKind = 'live' } = props
  const styles = useStyles()
  const [kind, setKind] = useState(startKind)
  const tab = useRef<View>(null)
  useEffect(() => insistOnFocus(tab), [])
  return (
    <Dialog trapsFocus style={styles.panel}>
      <BrandText style={styles.caption}>Edit categories</BrandText>
      <BrandText numberOfLines={1} style={styles.title}>
        {sourceName}
      </BrandText>
      <BrandText style={styles.hint}>{canLock ? LOCK_HINT : HIDE_HINT}</BrandText>
      <LensBar choices={KIND_TABS} chosen={kind} chosenRef={tab} onChoose={setKind} />
      <CategoryRows key={kind} {...props} kind={kind} />
    </Dialog>
  )
}

const LOCK_HINT =
  'OK changes each one: Shown, Hidden, Locked. Hidden is only for this profile; Locked asks every profile for its PIN.'
const HIDE_HINT = 'OK shows or hides each one, only for this profile.'

type Row = { category: CategorySummary; state: CategoryState; place: number }

function CategoryRows(props: EditCategoriesProps & { kind: CatalogKind }) {
  const { kind, categories, stateOf, canLock, onStep, covered = false } = props
  const styles = useStyles()
  const pressed = useRef<View>(null)
  useUncovered(covered, pressed)
  const { scrollToIndex, ...scrolls } = useFocusScroll<Row>()
  const listed = categories(kind)
  const rows = useMemo(
    () =>
      listed
        .filter(({ size }) => size > 0)
        .map((category, place): Row => ({ category, place, state: stateOf(kind, category) })),
    [listed, kind, stateOf],
  )
  const calls = useStableCallbacks({
    land: (place: number) => scrollToIndex({ index: place, viewPosition: 0.4, animated: true }),
    step(place: number, row: View | null) {
      pressed.current = row
      const chosen = rows[place]
      if (chosen) onStep(kind, chosen.category, chosen.state, nextState(chosen.state, canLock))
    },
  })
  const renderRow = useCallback(
    ({ item }: { item: Row }) => (
      <CategoryRow name={item.category.name} state={item.state} place={item.place} {...calls} />
    ),
    [calls],
  )
  if (rows.length === 0) return <BrandText style={styles.nothing}>No categories here.</BrandText>
  return (
    <FixedList
      {...scrolls}
      style={styles.list}
      data={rows}
      initialNumToRender={10}
      maxToRenderPerBatch={8}
      windowSize={5}
      keyExtractor={rowKey}
      pitch={PITCH}
      renderItem={renderRow}
    />
  )
}

type CategoryRowProps = {
  name: string
  state: CategoryState
  place: number
  land(place: number): void
  step(place: number, row: View | null): void
}

const CategoryRow = memo(function CategoryRow({ name, state, place, land, step }: CategoryRowProps) {
  const styles = useStyles()
  const { muted } = useTheme()
  const row = useRef<View>(null)
  return (
    <GlassPressable
      ref={row}
      tone="wash"
      accessibilityLabel={`${name}, ${STATE_WORDS[state]}`}
      accessibilityRole="button"
      style={styles.row}
      onFocus={() => land(place)}
      onPress={() => step(place, row.current)}
    >
      <BrandText numberOfLines={1} style={state === 'hidden' ? styles.hiddenName : styles.name}>
        {name}
      </BrandText>
      {state === 'locked' && <Icon name="lock" size={u(24)} color={muted} />}
      <BrandText style={styles.state}>{STATE_WORDS[state]}</BrandText>
    </GlassPressable>
  )
})

const ROW = u(76)
const PITCH = ROW + u(6)
// Providers repeat names, so a name alone would stand for two rows.
const rowKey = ({ category, place }: Row) => `${place} ${category.name}`

const useStyles = themedStyles(color => {
  const name = { flex: 1, color: color.ivory, fontFamily: font.medium, fontSize: u(28), lineHeight: u(38) }
  return StyleSheet.create({
    panel: { width: u(1120), height: u(940), padding: u(44) },
    caption: {
      color: color.muted,
      fontFamily: font.semi,
      fontSize: u(20),
      lineHeight: u(28),
      letterSpacing: u(3),
      textTransform: 'uppercase',
    },
    title: { color: color.ivory, fontFamily: font.display, fontSize: u(56), lineHeight: u(68) },
    hint: {
      marginTop: u(6),
      marginBottom: u(24),
      color: color.text,
      fontFamily: font.body,
      fontSize: u(24),
      lineHeight: u(34),
    },
    nothing: { marginTop: u(40), color: color.muted, fontFamily: font.body, fontSize: u(26), lineHeight: u(36) },
    list: { flex: 1, marginTop: u(20) },
    row: {
      height: ROW,
      marginBottom: PITCH - ROW,
      flexDirection: 'row',
      alignItems: 'center',
      gap: u(16),
      paddingHorizontal: u(28),
      borderRadius: u(14),
    },
    name,
    hiddenName: { ...name, color: color.muted },
    state: { color: color.muted, fontFamily: font.medium, fontSize: u(24), lineHeight: u(34) },
  })
})
