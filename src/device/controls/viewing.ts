// Puts a source's controls and whoever watches together: what one viewer gets of the catalogue.

import type { CatalogView, CategorySummary } from '../../catalog/view'
import type { CatalogKind } from '../../live/records'
import type { CategoryState } from './categoryStates'
import { withCategoryControls } from './controlledView'
import { type ControlKeys, categoryName } from './keys'
import { type CategoryDecision, type Controls, categoryState, type Viewing } from './record'

/** The controls of one source. */
export type SourceControls = { keys: ControlKeys; record: Controls }

const idsOfKeys = new WeakMap<ControlKeys, Map<string, string>>()

/** Each name is worked out once: a television takes a tenth of a millisecond for it. */
export function categoryId(keys: ControlKeys, kind: CatalogKind, name: string): string {
  const ids = idsOfKeys.get(keys) ?? new Map<string, string>()
  idsOfKeys.set(keys, ids)
  const category = `${kind}\n${name}`
  const id = ids.get(category) ?? categoryName(keys.nameKey, kind, name)
  ids.set(category, id)
  return id
}

function decisionOf(
  { keys, record }: SourceControls,
  viewing: Viewing,
  kind: CatalogKind,
  { name, adult }: CategorySummary,
): CategoryDecision {
  return categoryState(record, viewing, categoryId(keys, kind, name), adult === true)
}

/** The view itself for a source or viewer without controls. */
export function viewOf(view: CatalogView, controls: SourceControls | null, viewing: Viewing): CatalogView {
  if (!controls || !hasSay(controls.record, viewing)) return view
  return withCategoryControls(view, (kind, category) => decisionOf(controls, viewing, kind, category))
}

function hasSay({ locks, hides }: Controls, { profileId }: Viewing): boolean {
  return !isEmpty(locks) || (profileId !== null && !isEmpty(hides[profileId] ?? {}))
}

function isEmpty(entries: object): boolean {
  for (const _ in entries) return false
  return true
}

export function stateOf(
  controls: SourceControls | null,
  viewing: Viewing,
  kind: CatalogKind,
  category: CategorySummary,
): CategoryState {
  if (!controls) return category.adult ? 'locked' : 'shown'
  const { hidden, locked } = decisionOf(controls, viewing, kind, category)
  if (hidden) return 'hidden'
  return locked ? 'locked' : 'shown'
}
