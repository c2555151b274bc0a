import type { RefObject } from 'react'
import type { View } from 'react-native'

/** What every pane gets besides its section's state. */
export type PaneProps = {
  /** For the pane's first control: it gets the focus when the pane opens. */
  firstRef: RefObject<View | null>
  /** What Back does while the pane shows a view of its own; null leaves Back to the settings. */
  registerBack(handler: (() => void) | null): void
  /** The form for a source of one's own, which takes the whole screen. */
  sourceForm: {
    open(): void
    /** The viewer has just come back from it. */
    wasOpen: boolean
  }
}
