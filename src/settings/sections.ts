// The sections of the settings in their order. One is listed only while its state is there, so that a television without
// media servers or a recorder has no empty pages.

import type { ComponentType } from 'react'
import { DvrPane } from '../dvr/settings/DvrPane'
import { type DvrSection, dvrSummary } from '../dvr/settings/section'
import { deviceWords } from '../household/deviceWords'
import type { IconName } from '../ui/Icon'
import { AboutPane, type AboutSection } from './panes/AboutPane'
import { AdultPane } from './panes/AdultPane'
import { AudioPane } from './panes/AudioPane'
import { type AdultSection, adultSummary } from './panes/adult'
import { type AudioSection, audioLanguageLabel } from './panes/audio'
import { GuidePane } from './panes/GuidePane'
import { type GuideSection, guideSummary } from './panes/guide'
import { MediaServersPane } from './panes/MediaServersPane'
import { MenuPane } from './panes/MenuPane'
import { MyChannelsPane } from './panes/MyChannelsPane'
import { type MediaServersSection, mediaServersSummary } from './panes/mediaServers'
import { type MenuSection, menuSummary } from './panes/menu'
import { type MyChannelsSection, myChannelsSummary } from './panes/myChannels'
import type { PaneProps } from './panes/pane'
import { SourcesPane } from './panes/SourcesPane'
import { SportsPane } from './panes/SportsPane'
import { type SourcesSection, sourcesSummary } from './panes/sources'
import { type SportsSection, sportsSummary } from './panes/sports'
import { ThisTvPane } from './panes/ThisTvPane'
import { type ThisTvSection, thisTvSummary } from './panes/thisTv'

/** What each section shows and what its controls do. */
export type SettingsState = {
  /**
   * Sources, guide and about can't be null, so these three are listed on every TV. The others are
   * null where they don't apply, which takes them off the list.
   */
  sources: SourcesSection
  media: MediaServersSection | null
  channels: MyChannelsSection | null
  menu: MenuSection | null
  adult: AdultSection | null
  guide: GuideSection
  dvr: DvrSection | null
  audio: AudioSection | null
  sports: SportsSection | null
  'this-tv': ThisTvSection | null
  about: AboutSection
}

/**
 * Taken from the state's keys, so a new section starts there; the compiler then asks for its row
 * in `SECTIONS`.
 */
export type SectionId = keyof SettingsState

/**
 * `State` is the section's state without null. A summary or a pane therefore needn't check for it,
 * as long as whoever uses the row does so first, as `listed` does.
 */
export type SectionRow<Id extends SectionId, State = NonNullable<SettingsState[Id]>> = {
  label: string
  icon: IconName
  /** How things stand, on one line; empty when there is nothing to say. `operator` is the name of the TV's look. */
  summary(state: State, operator: string): string
  /**
   * Gets the section's state as its props, together with what every pane gets. A state must not
   * use the names in `PaneProps` for something else, or the two would clash.
   */
  Pane: ComponentType<State & PaneProps>
}

/**
 * The order of the keys is the order on the screen, so moving a row here moves the section. The
 * mapped type ties each row to its own state: a summary or pane of another section wouldn't
 * compile unless its props fit.
 */
export const SECTIONS: { [Id in SectionId]: SectionRow<Id> } = {
  sources: { label: 'IPTV sources', icon: 'tv', summary: sourcesSummary, Pane: SourcesPane },
  media: { label: 'Media servers', icon: 'server', summary: mediaServersSummary, Pane: MediaServersPane },
  channels: { label: 'My Channels', icon: 'channels', summary: myChannelsSummary, Pane: MyChannelsPane },
  menu: { label: 'Menu', icon: 'sliders', summary: menuSummary, Pane: MenuPane },
  adult: { label: 'Adult categories', icon: 'lock', summary: adultSummary, Pane: AdultPane },
  guide: { label: 'Guide & channels', icon: 'calendar', summary: guideSummary, Pane: GuidePane },
  dvr: { label: 'DVR', icon: 'record', summary: dvrSummary, Pane: DvrPane },
  audio: { label: 'Audio', icon: 'audio', summary: ({ language }) => audioLanguageLabel(language), Pane: AudioPane },
  sports: { label: 'Sports', icon: 'trophy', summary: sportsSummary, Pane: SportsPane },
  'this-tv': { label: deviceWords.ThisDevice, icon: 'monitor', summary: thisTvSummary, Pane: ThisTvPane },
  about: { label: 'About', icon: 'info', summary: () => '', Pane: AboutPane },
}

/**
 * What a list of sections needs, with the summary already worked out as text, so that it needn't
 * know the different states.
 */
export type SettingsSection = { id: SectionId; label: string; icon: IconName; summary: string }

export function settingsSections(state: SettingsState, operator: string): SettingsSection[] {
  // `flatMap` drops the sections that are away, as `listed` returns an empty array for them.
  return sectionIds.flatMap(id => listed(id, state, operator))
}

/**
 * `Object.keys` is typed as plain strings, hence the cast. It keeps the order in which the rows
 * are written, since none of the ids looks like a number.
 */
const sectionIds = Object.keys(SECTIONS) as SectionId[]

/**
 * Generic so that the row and the state belong to the same `Id`. With the bare union `SectionId`,
 * the compiler couldn't tell that `summary` fits the state beside it.
 */
function listed<Id extends SectionId>(id: Id, all: SettingsState, operator: string): SettingsSection[] {
  const { label, icon, summary }: SectionRow<Id> = SECTIONS[id]
  const state = all[id]
  // The summary is called only when there is a state. An empty summary doesn't hide a section:
  // "About" returns '' and is still listed.
  return state ? [{ id, label, icon, summary: summary(state, operator) }] : []
}
