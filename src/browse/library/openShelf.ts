import type { CatalogView } from '../../catalog/view'
import type { LibraryTab } from '../keys'

/** A category opened as a page of its own. */
export type OpenShelf = {
  /** As it was when the page opened, so that no refresh moves the posters under the viewer. */
  view: CatalogView
  destination: LibraryTab
  row: number
}
