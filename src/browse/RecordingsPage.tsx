/*
 * Gives the optional recording feature its focus callbacks and draws what it returns, turning
 * plain keys into content keys for the model and the mirror.
 */
import { useStableCallbacks } from '../ui/useStableCallbacks'
import { useBrowseFocus } from './focus/context'
import { contentKey } from './keys'
import type { CatalogBrowseProps } from './types'

export function RecordingsPage({ props: { recording } }: { props: Pick<CatalogBrowseProps, 'recording'> }) {
  const { model, mirror, focusItem } = useBrowseFocus()
  const focus = useStableCallbacks({
    registerItem: (key: string, control: Parameters<typeof model.register>[1]) =>
      model.register(contentKey(key), control),
    onFocusItem: (key: string) => void focusItem(key),
    onReplaced(key: string, next: string): void {
      // Follows a replacement only while the mirror still holds the old key, so replacing some
      // other item doesn't move it.
      if (mirror.get() === contentKey(key)) mirror.set(contentKey(next))
    },
  })
  return recording?.drawRecordings(focus)
}
