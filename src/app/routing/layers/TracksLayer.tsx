/*
 * Lists sound tracks, subtitles and a channel's past programmes while something plays and the list
 * is open. The tracks come from the playback state, and a pick goes through player.steer to the
 * controller.
 */
import { useStore } from 'zustand'
import { useShallow } from 'zustand/react/shallow'
import { TrackList } from '../../../playback/screens/TrackList'
import type { Root } from '../../root'
import { usePlaying } from './usePlaying'

export function TracksLayer({ root }: { root: Root }) {
  const { store, services, player, chrome, layerBacks } = root
  const item = usePlaying(root)
  const { open, playback, section, programs } = useStore(
    store,
    useShallow(state => ({
      open: state.tracksOpen,
      playback: state.playback,
      section: state.tracksSection,
      programs: state.catchUpProgrammes,
    })),
  )
  // The check on the status also narrows the type: the tracks are read from playback only when it
  // is 'playing'.
  if (!open || !item || playback.status !== 'playing') return null
  const { audioTracks, subtitleTracks, audioTrackId, subtitleTrackId } = playback
  // Another section mounts the list anew, so that its start props count again. 'catch-up' starts
  // in the past with 'audio' as the section.
  return (
    <TrackList
      key={section}
      startInPast={section === 'catch-up'}
      startSection={section === 'subtitles' ? 'subtitles' : 'audio'}
      live={item.kind === 'live'}
      programs={programs}
      audioTracks={audioTracks}
      subtitleTracks={subtitleTracks}
      audioTrackId={audioTrackId}
      subtitleTrackId={subtitleTrackId}
      onSelectAudio={id => player.steer(() => services.controller.selectAudio(id))}
      onSelectSubtitle={id => player.steer(() => services.controller.selectSubtitle(id))}
      onPlayProgram={player.playProgramme}
      onClose={chrome.closeTracks}
      registerBack={layerBacks.register('tracks')}
    />
  )
}
