// What this viewer may see. No screen reads `view`, `recents` or `favorites` itself.

import { withoutAdultCategories, withViewFirst } from '../../../catalog/layers'
import type { CatalogView } from '../../../catalog/view'
import { channelIdOf } from '../../../channels/address'
import { viewOf } from '../../../device/controls/viewing'
import { type Favorite, favoriteSaved, favoriteSourceKey } from '../../../household/favorites'
import { withLoginOfNow } from '../../../household/logins'
import { MENU_TABS, type Menu, type MenuTab, parseBrandingMenu, resolveMenu } from '../../../household/menu'
import { besideSource, playableNow, type Recent } from '../../../household/recents'
import { isMediaUrl } from '../../../household/titleUrl'
import { withoutPassword } from '../../../live/address'
import type { Guide } from '../../../live/records'
import type { AppState } from '../appState'
import type { Checked } from '../controls'
import { listedMyChannels } from './channels'
import { branding } from './device'
import { isMediaOnly, mediaUse, mediaView } from './media'
import { isForViewer } from './recording'
import { type Get, remembered } from './remembered'
import { sourcesOf } from './source'
import { guarded, isKids, viewing } from './viewer'

/** Those that exist for this viewer, whether or not the menu shows them. */
export const menuTabs: Get<readonly MenuTab[]> = remembered(
  state => [listedMyChannels(state).length > 0, isMediaOnly(state), state.dvr.hasTab],
  state => {
    const missing: Partial<Record<MenuTab, boolean>> = {
      live: isMediaOnly(state),
      recordings: isMediaOnly(state) || !state.dvr.hasTab,
      'my-channels': listedMyChannels(state).length === 0,
    }
    return MENU_TABS.filter(tab => !missing[tab])
  },
)

export const menu: Get<Menu> = remembered(
  state => [branding(state)?.menu, state.menuChanges, menuTabs(state)],
  state => resolveMenu(parseBrandingMenu(branding(state)?.menu), state.menuChanges, menuTabs(state)),
)

/** Without what the viewer hid, and with an adult flag on whatever is locked. */
export const controlledView: Get<CatalogView | null> = remembered(
  state => [state.view, state.controls, viewing(state)],
  state => state.view && viewOf(state.view, state.controls, viewing(state)),
)

/** With the household's locks alone, which are the same for every viewer. */
export const lockedView: Get<CatalogView | null> = remembered(
  state => [state.view, state.controls],
  ({ view, controls }) => view && viewOf(view, controls, { profileId: null, guarded: false }),
)

export const browseView: Get<CatalogView | null> = remembered(
  state => [controlledView(state), guarded(state), mediaUse(state).shelves && mediaView(state)],
  state => {
    const controlled = controlledView(state)
    const view = controlled && guarded(state) ? withoutAdultCategories(controlled) : controlled
    const media = mediaUse(state).shelves ? mediaView(state) : null
    return view && media ? withViewFirst(view, media) : view
  },
)

/** What this viewer played last, as it plays now. */
export const playableRecents: Get<readonly Recent[]> = remembered(
  state => [state.recents, sourcesOf(state)],
  state => playableNow(sourcesOf(state), state.recents),
)

export const viewerRecents: Get<readonly Recent[]> = remembered(
  state => [
    playableRecents(state),
    state.checkedRecents,
    state.profileId,
    state.source,
    guarded(state),
    isKids(state),
    isMediaOnly(state),
  ],
  state => {
    const { source } = state
    // New passwords and addresses must not empty the list until it is checked anew: the focus may lie in it.
    const played = new Set(playableRecents(state).flatMap(namesOf))
    const isGuarded = guarded(state)
    const shown = checkedFor(state, state.checkedRecents).filter(recent => {
      const { sourceKey, descriptor } = recent
      const { url } = descriptor
      return (
        namesOf(recent).some(name => played.has(name)) &&
        isForViewer(isGuarded, recent) &&
        // As with favourites: what the household locked of another source isn't known while this one is open.
        !(isGuarded && source && sourceKey !== undefined && sourceKey !== favoriteSourceKey(source)) &&
        // They may be from before the household made this viewer a child, who gets no films of its libraries.
        !(isKids(state) && isMediaUrl(url)) &&
        (!isMediaOnly(state) || isFromLibrary(url))
      )
    })
    return source ? shown.map(recent => besideSource(source, recent)) : shown
  },
)

/** What an entry of the history is still known by when its provider has sent another address or renamed it. */
const namesOf = ({ kind, name, descriptor }: Recent) => [`${kind} ${name}`, withoutPassword(descriptor.url)]

/** It comes from the household's media servers, itself or on one of My Channels. */
export const isFromLibrary = (url: string) => isMediaUrl(url) || channelIdOf(url) !== null

export const viewerFavorites: Get<readonly Favorite[]> = remembered(
  state => [state.favorites, state.plainFavorites, state.profileId, guarded(state), sourcesOf(state)],
  state => {
    const favorites = state.favorites.map(favorite => withLoginOfNow(sourcesOf(state), favorite))
    if (!guarded(state)) return favorites
    const plain = checkedFor(state, state.plainFavorites)
    return favorites.filter(favorite => favoriteSaved(plain, favorite))
  },
)

/** Until a list was checked for this viewer it is empty: a glimpse would be one too many. */
function checkedFor<Entry>({ profileId }: AppState, checked: Checked<Entry> | null): readonly Entry[] {
  return checked?.profileId === profileId ? checked.list : []
}

/** What is held of the guide, when it is the current source's. */
export const currentGuide: Get<Guide | null> = ({ heldGuide, source }) =>
  heldGuide && heldGuide.source === source ? heldGuide.guide : null
