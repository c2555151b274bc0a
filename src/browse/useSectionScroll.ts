import { useRef, useState } from 'react'
import type { LayoutChangeEvent, ScrollView } from 'react-native'

/** A page of sections that scrolls to the one with the focus. One that hasn't been measured stands at the top. */
export function useSectionScroll() {
  const scroller = useRef<ScrollView>(null)
  const [tops] = useState(() => new Map<string, number>())
  const focused = useRef<string>(undefined)
  function scroll(section: string, animated: boolean): void {
    scroller.current?.scrollTo({ y: tops.get(section) ?? 0, animated })
  }
  /** Focus came before the sections had their places, or a section came later, without which the page was too short. */
  function stay(): void {
    if (focused.current !== undefined) scroll(focused.current, false)
  }
  return {
    page: { ref: scroller, onContentSizeChange: stay },
    measured:
      (section: string) =>
      ({ nativeEvent }: LayoutChangeEvent) => {
        tops.set(section, nativeEvent.layout.y)
        if (section === focused.current) stay()
      },
    show(section: string): void {
      if (section !== focused.current) scroll(section, true)
      focused.current = section
    },
    /** At once, and also where the page only lies a little off. */
    jumpTo(section: string): void {
      scroll(section, false)
      focused.current = section
    },
  }
}
