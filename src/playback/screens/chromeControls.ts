// Which round controls the player shows, and what each does.

import type { IconName } from '../../ui/Icon'
import type { Track } from '../adapter'

export type ChromeInput = {
  live: boolean
  paused: boolean
  audioTracks: readonly Track[]
  subtitleTracks: readonly Track[]
  hasCatchUp: boolean
  favorite: boolean
  /** The live channel is being recorded. */
  recording?: boolean
  onPause(): void
  onResume(): void
  onOpenTracks(section: 'audio' | 'subtitles'): void
  onOpenCatchUp(): void
  /** Each of these has a control only where it is possible. */
  onWatchFromStart?(): void
  /**
   * This one, onOpenMultiview and onRecord take effect only while live is true, and onNextEpisode
   * only while it is false, even if the caller passes them all.
   */
  onOpenChannels?(): void
  onOpenMultiview?(): void
  onRecord?(): void
  onNextEpisode?(): void
  onToggleFavorite?(): void
}

/**
 * act takes no arguments, so a control can be triggered without knowing what it does. The ones
 * that open the track list wrap their callback to fix the section.
 */
export type ChromeControl = { id: string; icon: IconName; label: string; filled?: boolean; act(): void }

/**
 * Writes every possible control in the order of display, with false or undefined where a condition
 * fails, and then drops those. Audio needs two tracks, as a single one leaves nothing to choose,
 * while one subtitle track is enough.
 */
export function chromeControls(input: ChromeInput): ChromeControl[] {
  const { live, paused, favorite, recording = false } = input
  const { onWatchFromStart, onOpenChannels, onOpenMultiview, onRecord, onNextEpisode, onToggleFavorite } = input
  // Play and pause share the id "pause", so the control remains the same one when playback stops
  // or resumes; only its icon, label and action change.
  const controls: (ChromeControl | false | undefined)[] = [
    paused
      ? { id: 'pause', icon: 'play', label: 'Play', filled: true, act: input.onResume }
      : { id: 'pause', icon: 'pause', label: 'Pause', filled: true, act: input.onPause },
    onWatchFromStart && { id: 'start', icon: 'skip-back', label: 'Watch from the start', act: onWatchFromStart },
    live && onOpenChannels && { id: 'channels', icon: 'channels', label: 'Channels', act: onOpenChannels },
    live && onOpenMultiview && { id: 'multiview', icon: 'multiview', label: 'Multiview', act: onOpenMultiview },
    live &&
      onRecord && {
        id: 'record',
        icon: 'record',
        label: recording ? 'Recording' : 'Record',
        filled: recording,
        act: onRecord,
      },
    input.audioTracks.length > 1 && {
      id: 'audio',
      icon: 'audio',
      label: 'Audio',
      act: () => input.onOpenTracks('audio'),
    },
    input.subtitleTracks.length > 0 && {
      id: 'subtitles',
      icon: 'captions',
      label: live ? 'Closed captions' : 'Subtitles',
      act: () => input.onOpenTracks('subtitles'),
    },
    !live && onNextEpisode && { id: 'next', icon: 'skip-forward', label: 'Next episode', act: onNextEpisode },
    live && input.hasCatchUp && { id: 'catch-up', icon: 'catch-up', label: 'Catch-up', act: input.onOpenCatchUp },
    onToggleFavorite && {
      id: 'favorite',
      icon: 'heart',
      label: favorite ? 'In Favorites' : 'Add to Favorites',
      filled: favorite,
      act: onToggleFavorite,
    },
  ]
  // The first entry has no condition, so the result is never empty.
  return controls.filter(control => !!control)
}
