// What the settings screen shows of the app's state, one part a section. A part that is null has no section.

import { shallow } from 'zustand/shallow'
import type { SettingsState } from '../../settings/sections'
import { hasGuide } from '../concerns/guide'
import type { Root } from '../root'
import type { AppState } from '../state/appState'
import { builtChannels, lineupSettings } from '../state/derived/channels'
import { tvClaim, tvLink } from '../state/derived/device'
import { isMediaOnly } from '../state/derived/media'
import { viewerTimers } from '../state/derived/recording'
import { remembered } from '../state/derived/remembered'
import { currentGuide, menu, menuTabs } from '../state/derived/shown'
import { assignedSources } from '../state/derived/source'
import { currentProfile, isKids } from '../state/derived/viewer'

/**
 * Ties each section id to a reader of exactly that section's type, so a section added to
 * SettingsState does not compile until it has a reader here.
 */
type Parts = { [Id in keyof SettingsState]: (state: AppState) => SettingsState[Id] }

/**
 * Builds the readers once and returns a function that runs them all on a given state. The outer
 * object is new on each call, while a section keeps its object as long as its values stay equal,
 * so callers should compare section by section. That memory lives in the readers: calling this
 * again for the same root starts with new objects.
 */
export function createSettingsParts(root: Root): (state: AppState) => SettingsState {
  const { settings, media, mediaSetup, viewer, guide, sources, deviceCodes, pairing, pins, controls } = root
  const { channels, dvr, recording } = root
  // One function for all reads. The media section puts it among its values, where a new arrow on
  // each read would make the section look changed.
  const editLineup = () => channels.openEditor()
  const parts: Parts = {
    sources: part(
      state => ({
        assigned: assignedSources(state),
        personal: state.personalSources,
        current: state.source,
        mediaOnly: !!state.mediaServers?.length,
        notice: state.notice,
        opening: state.openingSource,
        onEditCategories: state.controls && currentProfile(state) ? controls.openEditor : undefined,
      }),
      { onOpen: settings.openSource, onRemove: settings.removeSource, onConnect: settings.connect },
    ),
    media: part(
      state =>
        isKids(state) || !state.mediaSettings
          ? null
          : {
              settings: state.mediaSettings,
              servers: state.mediaServers,
              unavailable: state.mediaCatalog?.unavailable ?? NONE,
              onEditLineup: lineupSettings(state).enabled && builtChannels(state) !== null ? editLineup : undefined,
            },
      {
        onChange: viewer.changeMedia,
        // Wrapped so that the argument stays 'settings', whatever the section passes to its
        // handler.
        onAdd: () => mediaSetup.add('settings'),
        onDisconnect: media.disconnect,
        onLibraries: mediaSetup.chooseLibraries,
      },
    ),
    channels: part(
      state =>
        isKids(state) || !state.channelSettings || !state.mediaServers?.length
          ? null
          : {
              lineup: lineupSettings(state),
              settings: state.channelSettings,
              channels: builtChannels(state),
              libraries: state.commercialChoices,
            },
      { onChange: channels.apply, onSettings: channels.setSettings, onEdit: editLineup },
    ),
    menu: part(state => ({ menu: menu(state), changes: state.menuChanges, tabs: menuTabs(state) }), {
      onChange: viewer.changeMenu,
    }),
    adult: part(
      state => {
        // Both are objects of their own, and part compares values by reference one level deep.
        // They therefore come from remembered selectors instead of being built here. The section
        // goes away only when both are null.
        const [adult, pinAsk] = [adultChoice(state), pinChoice(state)]
        return adult || pinAsk ? { adult, pinAsk } : null
      },
      {
        // Hiding takes effect without a question, while showing again first asks for the PIN.
        // While that question is open, adultChoice reports asking as true.
        onChange: (hide: boolean) => (hide ? viewer.hideAdult(true) : pins.ask({ kind: 'show-adult' })),
        // Both directions ask a PIN question, 'open' as well as 'locked'; the wanted value travels
        // along in the question.
        onPinAsk: (pinAsk: 'open' | 'locked') => pins.ask({ kind: 'pin-ask', pinAsk }),
      },
    ),
    guide: part(
      state => ({
        days: state.guideDays,
        catalogLoadedAtMs: state.catalogLoadedAtMs,
        guideLoadedAtMs: (state.source && hasGuide(state.source) && currentGuide(state)?.fetchedAtMs) || null,
      }),
      { onDays: guide.chooseDays, onRefresh: sources.refreshNow },
    ),
    dvr: part(
      state =>
        isMediaOnly(state)
          ? null
          : {
              settings: state.dvr.settings,
              schedules: viewerTimers(state),
              storageCheck: state.dvr.storageCheck,
              testingStorage: state.dvr.testingStorage,
            },
      {
        supportedStorageKinds: dvr.engine.supportedStorageKinds,
        platformNote: dvr.engine.platformNote,
        onSaveSettings: dvr.saveSettings,
        onTestStorage: dvr.testStorage,
        onListShares: dvr.engine.listShares,
        onOpenStorageWizard: recording.chooseStorage,
        onAddManualTimer: recording.newManual,
        onEditSchedule: recording.edit,
        onCancelSchedule: recording.cancel,
        onDismissFailedSchedule: recording.dismiss,
        onRetrySchedule: recording.retry,
      },
    ),
    audio: part(({ audio }) => audio, { onChoose: viewer.chooseAudio }),
    sports: part(state => (isMediaOnly(state) ? null : state.sports && { settings: state.sports }), {
      onChange: viewer.changeSports,
    }),
    'this-tv': part(
      state => {
        // Without a link the falsy value itself is returned, and the section is left out.
        const link = tvLink(state)
        return link && { link, claim: tvClaim(state) }
      },
      { onMove: deviceCodes.move, onUnlink: pairing.unlink },
    ),
    // Reads nothing from the state, so it skips part and returns one shared object.
    about: () => ABOUT,
  }
  // The list of ids and readers is fixed, so it is taken once and not on each read.
  // Object.fromEntries loses the type of the single keys, hence the cast below.
  const entries = Object.entries(parts)
  return state => Object.fromEntries(entries.map(([id, read]) => [id, read(state)])) as SettingsState
}

/** A child has no say in it, and nobody has before it was read. */
const adultChoice = remembered(
  state => [state.hideAdult, state.pinQuestion?.kind, currentProfile(state)?.kids],
  state =>
    state.hideAdult === null || currentProfile(state)?.kids !== false
      ? null
      : { hidden: state.hideAdult, asking: state.pinQuestion?.kind === 'show-adult' },
)

/**
 * The whole profile is listed as an input because three of its fields are read.
 */
const pinChoice = remembered(
  state => [currentProfile(state), state.pinQuestion?.kind],
  state => {
    // A profile without a PIN has nothing to ask for, and a child gets no say. With pinSet true
    // and no pinAsk stored, the value shown is 'open'.
    const profile = currentProfile(state)
    if (!profile?.pinSet || profile.kids) return null
    return { value: profile.pinAsk ?? 'open', asking: state.pinQuestion?.kind === 'pin-ask' }
  },
)

/**
 * Shared so that a missing list is the same array on each read. A literal [] in the reader would
 * fail the shallow comparison each time.
 */
const NONE: never[] = []
const ABOUT = {}

type Read<T> = (state: AppState) => T

/** What a section shows together with what it does; the same object until one of its values changes. */
function part<Values extends object, Actions extends object>(read: Read<Values>, does: Actions): Read<Values & Actions>
/**
 * For readers that may return null. The stricter signature stands first, so a section that is
 * always there keeps a type without null.
 */
function part<Values extends object, Actions extends object>(
  read: Read<Values | null>,
  does: Actions,
): Read<(Values & Actions) | null>
/**
 * Remembers one result, the latest. A null reading does not clear it, so a section that goes away
 * and comes back with equal values is the same object as before.
 */
function part<Values extends object, Actions extends object>(read: Read<Values | null>, does: Actions) {
  let last: { values: Values; whole: Values & Actions } | undefined
  return (state: AppState) => {
    const values = read(state)
    if (values === null) return null
    // For the guide section, the same days and load times on two reads give the first object
    // again; a change of days from 3 to 7 builds a new one. The actions are spread last and win
    // over a value of the same name.
    if (!last || !shallow(last.values, values)) last = { values, whole: { ...values, ...does } }
    return last.whole
  }
}
