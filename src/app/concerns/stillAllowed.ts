import { type KeptItem, keptItems } from '../../device/controls/keptItems'
import type { AppState } from '../state/appState'
import { withRecordingLock } from '../state/derived/recording'
import { controlledView } from '../state/derived/shown'
import { mayAdult } from '../state/derived/viewer'

/** Those that the viewer could start now. The others were hidden or locked while they played. */
export async function stillAllowed<Item extends KeptItem>(state: AppState, items: readonly Item[]): Promise<Item[]> {
  const controlled = controlledView(state)
  if (!state.view || !controlled) return [...items]
  const now = items.map(item => withRecordingLock(state, item))
  // What can't be looked up counts as forbidden: it may be a child who watches.
  const kept = await Promise.resolve(keptItems(state.view, controlled, now)).catch(() => [])
  return kept.filter(({ adult }) => !adult || mayAdult(state))
}
