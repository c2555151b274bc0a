import type { CatalogKind } from '../../live/records'

/** What a category is to a viewer. One that is both hidden and locked is hidden. */
export type CategoryState = 'shown' | 'hidden' | 'locked'

export const STATE_WORDS: Record<CategoryState, string> = { shown: 'Shown', hidden: 'Hidden', locked: 'Locked' }

export const KIND_TABS: readonly { id: CatalogKind; label: string }[] = [
  { id: 'live', label: 'Live' },
  { id: 'vod', label: 'Movies' },
  { id: 'series', label: 'Series' },
]

/** Where OK leads from a state. A child can't lock, and so steps past it. */
export function nextState(state: CategoryState, canLock: boolean): CategoryState {
  if (state === 'shown') return 'hidden'
  return state === 'hidden' && canLock ? 'locked' : 'shown'
}
