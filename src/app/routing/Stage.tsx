// The television itself: the browse screen with everything that lies over it, from bottom to top. Each layer reads its
// own state and draws nothing while it isn't wanted.

import type { ComponentType } from 'react'
import { StyleSheet, View } from 'react-native'
import { ReadFailureContext } from '../../catalog/useAnswer'
import type { Root } from '../root'
import { AddServerLayer } from './layers/AddServerLayer'
import { BrowseLayer } from './layers/BrowseLayer'
import { CategoryLayer } from './layers/CategoryLayer'
import { CornerLogoLayer, StaticLayer } from './layers/ChannelLayers'
import { ChromeLayer } from './layers/ChromeLayer'
import { DrawerLayer } from './layers/DrawerLayer'
import { FailureLayer } from './layers/FailureLayer'
import { GameLayer } from './layers/GameLayer'
import { BuildLayer, EditorLayer } from './layers/LineupLayers'
import { MultiviewLayer } from './layers/MultiviewLayer'
import { BannerLayer, SeekLayer, WheelLayer } from './layers/overPicture'
import { PinLayer } from './layers/PinLayer'
import { ProfileSwitchLayer } from './layers/ProfileSwitchLayer'
import { ProfilesLayer } from './layers/ProfilesLayer'
import { PromptLayer } from './layers/PromptLayer'
import { NoticeLayer, RecordingSheetLayer, StorageSetupLayer } from './layers/RecordingLayers'
import { ResumeLayer } from './layers/ResumeLayer'
import { SettingsLayer } from './layers/SettingsLayer'
import { TracksLayer } from './layers/TracksLayer'

/**
 * Every layer takes the root and nothing else, which lets the list below treat them all alike.
 */
export type Layer = ComponentType<{ root: Root }>

/**
 * The order is the stacking order: later siblings are drawn over earlier ones. Browse lies at the
 * bottom, the settings cover the player's layers, the PIN question covers the settings and the
 * game sheet, and the profile switch covers everything. Moving an entry changes what hides what.
 */
const LAYERS: readonly Layer[] = [
  BrowseLayer,
  FailureLayer,
  StaticLayer,
  CornerLogoLayer,
  WheelLayer,
  ChromeLayer,
  BannerLayer,
  SeekLayer,
  DrawerLayer,
  TracksLayer,
  MultiviewLayer,
  SettingsLayer,
  ProfilesLayer,
  BuildLayer,
  EditorLayer,
  AddServerLayer,
  RecordingSheetLayer,
  StorageSetupLayer,
  CategoryLayer,
  GameLayer,
  ResumeLayer,
  PinLayer,
  PromptLayer,
  NoticeLayer,
  ProfileSwitchLayer,
]

/**
 * Mounts every layer all the time and leaves it to each one to return nothing. That keeps the
 * index keys valid: an entry added or dropped while running would shift the indexes after it, and
 * React would mount those layers anew, losing their state. The context wraps the whole stack, so a
 * failed read in any layer reaches the same handler.
 */
export function Stage({ root }: { root: Root }) {
  return (
    <ReadFailureContext value={root.services.catalogs.readFailed}>
      <View style={StyleSheet.absoluteFill}>
        {LAYERS.map((Layer, place) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: the list never changes.
          <Layer key={place} root={root} />
        ))}
      </View>
    </ReadFailureContext>
  )
}
