import { createContext, type ReactNode, useCallback, useContext, useEffect, useRef, useSyncExternalStore } from 'react'
import { type FocusGuideMethods, TVFocusGuideView, type View } from 'react-native'
import { contentKey } from '../keys'
import type { Drawn } from './entries'
import type { FocusEntries, FocusMirror } from './mirror'
import type { FocusModel } from './model'

export type BrowseFocus = {
  mirror: FocusMirror
  model: FocusModel
  /** Where the viewer was last, by content key: anywhere, and in each live category. */
  memory: { lastContent: string | null; lastChannels: Map<number, string> }
  /** Something in the content area took focus. False means a stray: its view must not treat the focus as its own. */
  focusItem(key: string): boolean
  /** Tells the entries' rule what is drawn now. */
  describe(drawn: Drawn): void
}

const FocusContext = createContext<BrowseFocus | null>(null)

export function FocusProvider({ focus, children }: { focus: BrowseFocus; children: ReactNode }) {
  return <FocusContext value={focus}>{children}</FocusContext>
}

export function useBrowseFocus(): BrowseFocus {
  const focus = useContext(FocusContext)
  if (!focus) throw new Error('Focus is read outside the browse screen.')
  return focus
}

/** What `select` makes of the focused key. Only a change of the result redraws. */
export function useFocusAt<Value>(select: (key: string | null) => Value): Value {
  const { mirror } = useBrowseFocus()
  return useSyncExternalStore(mirror.subscribe, () => select(mirror.get()))
}

/** What `select` makes of the key that focus is being brought to. */
export function useArmedAt<Value>(select: (key: string | null) => Value): Value {
  const { model } = useBrowseFocus()
  return useSyncExternalStore(model.subscribe, () => select(model.armed()))
}

/** Registers a control under its key for as long as it is mounted. */
export function useRegistered(key: string) {
  const { model } = useBrowseFocus()
  return useCallback(
    (node: View | null) => {
      model.register(key, node)
    },
    [model, key],
  )
}

type EntryGuideProps = Omit<React.ComponentProps<typeof TVFocusGuideView>, 'destinations' | 'ref'> & {
  /** Which of the entry keys focus lands on when it moves in. */
  which: keyof FocusEntries
  /** Nothing in here can be entered now. */
  closed?: boolean
}

/** A region that focus enters at one chosen control. */
export function EntryGuide({ which, closed = false, ...guide }: EntryGuideProps) {
  const { mirror, model } = useBrowseFocus()
  const node = useSyncExternalStore(mirror.subscribe, () => model.node(mirror.entries()[which]))
  const entry = closed ? undefined : (node as View | undefined)
  const ref = useRef<(View & FocusGuideMethods) | null>(null)
  // An entry given before the guide was laid out would be forgotten by the platform.
  useEffect(() => {
    ref.current?.setDestinations(entry ? [entry] : [])
  }, [entry])
  return <TVFocusGuideView {...guide} ref={ref} focusable={!closed} destinations={entry ? [entry] : []} />
}

type KeyGuideProps = Omit<React.ComponentProps<typeof TVFocusGuideView>, 'destinations' | 'ref'> & {
  /** The content that focus lands on when it moves in; without it the nearest. */
  to: string | null | undefined
}

/** A row that focus enters at a control of its own choice. */
export function KeyGuide({ to, ...guide }: KeyGuideProps) {
  const { mirror, model } = useBrowseFocus()
  const node = useSyncExternalStore(mirror.subscribe, () => (to ? model.node(contentKey(to)) : undefined))
  const entry = node as View | undefined
  const ref = useRef<(View & FocusGuideMethods) | null>(null)
  useEffect(() => {
    ref.current?.setDestinations(entry ? [entry] : [])
  }, [entry])
  return <TVFocusGuideView {...guide} ref={ref} destinations={entry ? [entry] : []} />
}
