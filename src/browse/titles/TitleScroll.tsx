// A title page scrolls as a whole. Each of its rows is entered where the viewer was last in it.

import { createContext, type ReactNode, useContext, useMemo, useRef, useState } from 'react'
import { ScrollView, StyleSheet } from 'react-native'
import { u } from '../../ui/theme/layout'
import { KeyGuide, useBrowseFocus, useFocusAt } from '../focus/context'
import { type ContentKey, contentKey, TITLE_ACTION_KEYS } from '../keys'
import { SHADOW_ROOM } from '../sizes'

export type TitleRowName = 'actions' | 'seasons' | 'cast'

type TitleFocus = { focus(row: TitleRowName, key: ContentKey): boolean; last: Map<TitleRowName, ContentKey> }

const TitleFocusContext = createContext<TitleFocus | null>(null)
const RowMemoryContext = createContext<Map<TitleRowName, ContentKey> | null>(null)

/** Remembers the rows for as long as one title is open, also while one of its seasons is in front. */
export function TitleMemory({ children }: { children: ReactNode }) {
  const [last] = useState(() => new Map<TitleRowName, ContentKey>())
  return <RowMemoryContext value={last}>{children}</RowMemoryContext>
}

export function TitleScroll({ children }: { children: ReactNode }) {
  const { focusItem } = useBrowseFocus()
  const scroller = useRef<ScrollView>(null)
  const kept = useContext(RowMemoryContext)
  const [own] = useState(() => new Map<TitleRowName, ContentKey>())
  const last = kept ?? own
  const value = useMemo<TitleFocus>(
    () => ({
      last,
      focus(row, key) {
        if (!focusItem(key)) return false
        last.set(row, key)
        // The name and what is told about the title stand above the buttons.
        if (row === 'actions') scroller.current?.scrollTo({ y: 0, animated: false })
        return true
      },
    }),
    [focusItem, last],
  )
  return (
    <TitleFocusContext value={value}>
      <ScrollView
        ref={scroller}
        showsVerticalScrollIndicator={false}
        style={styles.page}
        contentContainerStyle={styles.content}
      >
        {children}
      </ScrollView>
    </TitleFocusContext>
  )
}

export function useTitleFocus(): TitleFocus['focus'] {
  const context = useContext(TitleFocusContext)
  if (!context) throw new Error('A title’s row is drawn outside its page.')
  return context.focus
}

type RowProps = { row: TitleRowName; fallback?: readonly ContentKey[]; children: ReactNode }

export function TitleRow({ row, fallback = TITLE_ACTION_KEYS, children }: RowProps) {
  return (
    <KeyGuide to={useRowEntry(row, fallback)} trapFocusLeft trapFocusRight>
      {children}
    </KeyGuide>
  )
}

/** Where focus comes into the row: at the control focused last, else at the first of the others that is there. */
export function useRowEntry(row: TitleRowName, fallback: readonly ContentKey[]): ContentKey | null {
  const { model } = useBrowseFocus()
  const last = useContext(TitleFocusContext)?.last
  return useFocusAt(() => [last?.get(row), ...fallback].find(key => key && model.has(contentKey(key))) ?? null)
}

const styles = StyleSheet.create({
  page: { flex: 1, marginLeft: -SHADOW_ROOM },
  content: { paddingLeft: SHADOW_ROOM, paddingBottom: u(64) },
})
