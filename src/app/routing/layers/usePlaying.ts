import { useStore } from 'zustand'
import type { PlayItem } from '../../../playback/playItem'
import type { Root } from '../../root'
import { playsFullScreen } from '../../state/derived/screen'

/** The item that fills the screen, or null while none does. A failure takes its place. */
export function usePlaying({ store }: Root): PlayItem | null {
  return useStore(store, state => (playsFullScreen(state) && !state.playFailure ? state.playingItem : null))
}
