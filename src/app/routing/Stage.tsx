// The television itself: the browse screen with everything that lies over it, from bottom to top.

import { type ReactNode, useCallback, useMemo } from 'react'
import { BackHandler, StyleSheet, View } from 'react-native'
import { useStore } from 'zustand'
import { useShallow } from 'zustand/react/shallow'
import { CatalogBrowse } from '../../browse/BrowseScreen'
import { sourceErrorLine } from '../../platform/deviceWords'
import { favoriteSaved, makeFavorite } from '../../platform/favorites'
import { thisTv, unsupportedMessage } from '../../playback/plan'
import { BufferingWheel } from '../../playback/screens/BufferingWheel'
import { ChannelSurfBanner } from '../../playback/screens/ChannelSurfBanner'
import { LiveCategoryDrawer } from '../../playback/screens/LiveCategoryDrawer'
import { PlayerChrome } from '../../playback/screens/PlayerChrome'
import { SeekPeek } from '../../playback/screens/SeekPeek'
import { StreamUnavailable } from '../../playback/screens/StreamUnavailable'
import { TitleUnsupported } from '../../playback/screens/TitleUnsupported'
import { TrackList } from '../../playback/screens/TrackList'
import { unavailableWords } from '../../playback/screens/unavailableWords'
import { SourceLoginPrompt } from '../../settings/onboarding/SourceLoginPrompt'
import { REFUSED_LOGIN, type Root } from '../root'
import type { AppState } from '../state/appState'
import {
  browseHidden,
  browseView,
  drawerAllowed,
  failedFullScreen,
  loginPromptShown,
  menu,
  playsFullScreen,
} from '../state/derived'
