import { withRenewedLogin } from '../live/address'
import type { Source } from '../live/records'
import type { CatalogView } from './view'

/**
 * A provider's addresses carry the password, and are what its channels and films are known by. After a new password the
 * screens look for what they showed under the old one, and find it.
 */
export function foundByFormerLogin(view: CatalogView, former: Source, renewed: Source): CatalogView {
  const now = (id: string) => withRenewedLogin(former, renewed, id)
  return {
    ...view,
    title: (kind, id) => view.title(kind, now(id)),
    findCategory: (kind, id) => view.findCategory(kind, now(id)),
    listings: (kind, id) => view.listings(kind, now(id)),
    shelfRefs: (kind, id) => view.shelfRefs(kind, now(id)),
    neighbours: (kind, url, ...rest) => view.neighbours(kind, now(url), ...rest),
  }
}
