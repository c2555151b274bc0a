import { useStableCallbacks } from '../ui/useStableCallbacks'
import { useBrowseFocus } from './focus/context'
import { contentKey } from './keys'
import type { CatalogBrowseProps } from './types'

export function RecordingsPage({ props: { recording } }: { props: Pick<CatalogBrowseProps, 'recording'> }) {
  const { model, focusItem } = useBrowseFocus()
  const focus = useStableCallbacks({
    registerItem: (key: string, control: Parameters<typeof model.register>[1]) =>
      model.register(contentKey(key), control),
    onFocusItem: (key: string) => void focusItem(key),
  })
  return recording?.drawRecordings(focus)
}
