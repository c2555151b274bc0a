// What the browse screen draws from the root's state. Whatever changes in here draws all of it anew.

import { unavailableWords } from '../../../playback/screens/unavailableWords'
import type { AppState } from '../../state/appState'
import { cardShown, myChannels } from '../../state/derived/channels'
import { hasLibraries, mediaUse, newestMedia, shownMedia } from '../../state/derived/media'
import { browseHidden, covered } from '../../state/derived/screen'
import { browseView, currentGuide, menu, viewerFavorites, viewerRecents } from '../../state/derived/shown'
import { adultUnlocked, currentProfile, isKids } from '../../state/derived/viewer'
import type { PlayFailure } from '../../state/player'

export function browseInputs(state: AppState) {
  const { source, inPreview, playback, playFailure, playingItem } = state
  const { shelves } = mediaUse(state)
  const media = shownMedia(state)
  const playsHere = inPreview && playback.status === 'playing'
  return {
    ...steadyLists(state),
    source,
    guide: currentGuide(state),
    menu: menu(state),
    // Another viewer must not find pages, searches and places of the last one, nor whoever may see less from now on.
    startsAfresh: `${state.profileId} ${isKids(state) || state.hideAdult === true}`,
    profile: currentProfile(state)?.name ?? null,
    profileColour: currentProfile(state)?.colour ?? null,
    hasCategoryMenu: state.controls !== null && currentProfile(state) !== null,
    adultUnlocked: adultUnlocked(state),
    continueWatching: media?.continue,
    recentlyAdded: newestMedia(state),
    recentlyAddedLoading: shelves && state.mediaLoading && !hasLibraries(state),
    mediaLoading: shelves && state.mediaLoading && !hasLibraries(state) && !state.mediaRows,
    hasMedia: shelves,
    needsServer: media?.connections === 0,
    artworkHeaders: shelves ? state.artworkHeaders : null,
    covered: covered(state),
    hidden: browseHidden(state),
    preview: inPreview ? playingItem : null,
    previewWaiting: playsHere && playback.buffering && !playFailure,
    previewDown: inPreview && playFailure !== null,
    previewCard: inPreview ? cardShown(state) : null,
    myChannels: myChannels(state),
    previewUnsupported: inPreview && playFailure ? reasonOf(playFailure) : null,
  }
}

const listsOf = (state: AppState) => ({
  catalog: browseView(state),
  favorites: viewerFavorites(state),
  recents: viewerRecents(state),
})

// Behind the editor of categories the lists wait until it closes. Drawn anew with every press, they would hold up the one
// word that changes.
const steadyLists = (() => {
  let last: (Pick<AppState, 'source' | 'profileId'> & { lists: ReturnType<typeof listsOf> }) | undefined
  return (state: AppState) => {
    const { source, profileId, categorySheet } = state
    const isSame = last?.source === source && last.profileId === profileId
    if (!last || categorySheet?.kind !== 'edit' || !isSame) last = { source, profileId, lists: listsOf(state) }
    return last.lists
  }
})()

/** Why another try won't help, in the preview window. */
function reasonOf(failure: PlayFailure): string | null {
  if (failure.kind === 'refused') return failure.reason
  const isBlocked = failure.kind === 'unavailable' && failure.cause === 'local-network-blocked'
  return isBlocked ? unavailableWords('title', failure.cause).body : null
}
