// What the root does when it first shows and whenever something it watches changes, in this order. Each clean-up runs
// before the step runs again and when the root goes away. A step stands in the file of the concern that it drives.

import { HIDE_CHROME } from './concerns/chrome'
import { OPEN_CATALOGUE_STORE, SAMPLE_MEMORY, SAMPLE_NEW_CATALOGUE, SELECT_LAUNCHER_ICON } from './concerns/device'
import { FOLLOW_DEVICE_CODES, STOP_DEVICE_CODES } from './concerns/deviceCodes'
import { READ_GUIDE_DAYS, TOP_UP_GUIDE } from './concerns/guide'
import { KEEP_PAIRED } from './concerns/pairing'
import { STOP_PREVIEW_UNDER_PANELS } from './concerns/panel'
import { ASK_WHAT_IS_ON, STOP_AT_THE_END } from './concerns/player'
import { CHOOSE_SOURCE } from './concerns/sourceChoice'
import {
  CHECK_KEPT_CATALOGUE,
  CHECK_SOURCE_AFTER_FULL_SCREEN,
  CHECK_SOURCE_HOURLY,
  READ_CONNECTION_LIMIT,
  READ_PERSONAL_SOURCES,
} from './concerns/sources'
import {
  DEVICE_IS_READY,
  DONT_WAIT_FOR_ARTWORK,
  FETCH_ARTWORK,
  LOADING_IS_OVER,
  MEDIA_IS_READY,
  NO_ARTWORK,
  READ_FIRST_CHANNELS,
} from './concerns/startup'
import {
  CLOSE_DRAWER,
  FIND_LIVE_CATEGORY,
  FOLLOW_CHANNEL,
  FORGET_CHANNELS,
  HIDE_BANNER_AT_THE_END,
  PLACE_PLAYING_CHANNEL,
} from './concerns/surfing'
import { READ_DECLINED_UPDATE } from './concerns/updates'
import { CHOOSE_VIEWER, OPEN_VIEWER_STORES, READ_FAVORITES, READ_VIEWER, REFRESH_FAVORITES } from './concerns/viewer'
import type { Step } from './step'

export const STEPS: readonly Step[] = [
  OPEN_CATALOGUE_STORE,
  FOLLOW_DEVICE_CODES,
  STOP_DEVICE_CODES,
  READ_DECLINED_UPDATE,
  SELECT_LAUNCHER_ICON,
  SAMPLE_NEW_CATALOGUE,
  SAMPLE_MEMORY,
  READ_FIRST_CHANNELS,
  HIDE_BANNER_AT_THE_END,
  TOP_UP_GUIDE,
  READ_GUIDE_DAYS,
  STOP_AT_THE_END,
  FORGET_CHANNELS,
  OPEN_VIEWER_STORES,
  READ_FAVORITES,
  REFRESH_FAVORITES,
  READ_CONNECTION_LIMIT,
  STOP_PREVIEW_UNDER_PANELS,
  HIDE_CHROME,
  CHECK_KEPT_CATALOGUE,
  CHECK_SOURCE_HOURLY,
  CHECK_SOURCE_AFTER_FULL_SCREEN,
  READ_VIEWER,
  CHOOSE_VIEWER,
  READ_PERSONAL_SOURCES,
  CHOOSE_SOURCE,
  KEEP_PAIRED,
  FOLLOW_CHANNEL,
  DEVICE_IS_READY,
  LOADING_IS_OVER,
  MEDIA_IS_READY,
  NO_ARTWORK,
  FETCH_ARTWORK,
  DONT_WAIT_FOR_ARTWORK,
  ASK_WHAT_IS_ON,
  FIND_LIVE_CATEGORY,
  CLOSE_DRAWER,
  PLACE_PLAYING_CHANNEL,
]
