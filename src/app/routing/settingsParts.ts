// What the settings screen shows of the app's state, one part a section. A part that is null has no section.

import { shallow } from 'zustand/shallow'
import type { SettingsState } from '../../settings/sections'
import { hasGuide } from '../concerns/guide'
import type { Root } from '../root'
import type { AppState } from '../state/appState'
import { currentGuide, menu, menuTabs, tvClaim, tvLink } from '../state/derived'

type Parts = { [Id in keyof SettingsState]: (state: AppState) => SettingsState[Id] }

export function createSettingsParts(root: Root): (state: AppState) => SettingsState {
  const { settings, viewer, guide, sources, deviceCodes, pairing } = root
  const parts: Parts = {
    sources: part(
      state => ({
        assigned: state.bootstrap?.status === 'active' ? state.bootstrap.assignedSources : NONE,
        personal: state.personalSources,
        current: state.source,
        mediaOnly: false,
        notice: state.notice,
        opening: state.openingSource,
      }),
      { onOpen: settings.openSource, onRemove: settings.removeSource, onConnect: settings.connect },
    ),
    media: () => null,
    menu: part(state => ({ menu: menu(state), changes: state.menuChanges, tabs: menuTabs(state) }), {
      onChange: viewer.changeMenu,
    }),
    adult: () => null,
    guide: part(
      state => ({
        days: state.guideDays,
        catalogLoadedAtMs: state.catalogLoadedAtMs,
        guideLoadedAtMs: (state.source && hasGuide(state.source) && currentGuide(state)?.fetchedAtMs) || null,
      }),
      { onDays: guide.chooseDays, onRefresh: sources.refreshNow },
    ),
    audio: part(({ audio }) => audio, { onChoose: viewer.chooseAudio }),
    sports: part(({ sports }) => sports && { settings: sports }, { onChange: viewer.changeSports }),
    'this-tv': part(
      state => {
        const link = tvLink(state)
        return link && { link, claim: tvClaim(state) }
      },
      { onMove: deviceCodes.move, onUnlink: pairing.unlink },
    ),
    about: () => ABOUT,
  }
  const entries = Object.entries(parts)
  return state => Object.fromEntries(entries.map(([id, read]) => [id, read(state)])) as SettingsState
}

const NONE: never[] = []
const ABOUT = {}

type Read<T> = (state: AppState) => T

/** What a section shows together with what it does; the same object until one of its values changes. */
function part<Values extends object, Actions extends object>(read: Read<Values>, does: Actions): Read<Values & Actions>
function part<Values extends object, Actions extends object>(
  read: Read<Values | null>,
  does: Actions,
): Read<(Values & Actions) | null>
function part<Values extends object, Actions extends object>(read: Read<Values | null>, does: Actions) {
  let last: { values: Values; whole: Values & Actions } | undefined
  return (state: AppState) => {
    const values = read(state)
    if (values === null) return null
    if (!last || !shallow(last.values, values)) last = { values, whole: { ...values, ...does } }
    return last.whole
  }
}
