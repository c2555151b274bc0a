// What the track list shows and offers, from what the stream has.

import type { CatchUpItem } from '../../live/records'
import type { Track } from '../adapter'

export type TrackListInput = {
  startSection: 'audio' | 'subtitles'
  startInPast: boolean
  live: boolean
  audioTracks: readonly Track[]
  subtitleTracks: readonly Track[]
  audioTrackId: string | null
  subtitleTrackId: string | null
  programs: readonly CatchUpItem[]
}

/**
 * Only a subtitle choice can have a null id, which means off. A programme is handed over whole,
 * not by an id.
 */
export type TrackChoice =
  { kind: 'audio'; id: string } | { kind: 'subtitle'; id: string | null } | { kind: 'programme'; item: CatchUpItem }

/**
 * The row carries its own choice, so whoever handles a press needs no lookup by key or name.
 */
export type TrackRow = { key: string; name: string; label: string; selected: boolean; choice: TrackChoice }

export type TrackSection = { title: string; message: string | null; rows: TrackRow[] }

export function trackSection(input: TrackListInput): TrackSection {
  // A channel without archived programmes still has a sound to choose.
  if (input.startInPast && input.programs.length > 0) return catchUp(input)
  // Also reached when the past was asked for but `programs` is empty; `startSection` then decides.
  return input.startSection === 'subtitles' ? subtitles(input) : audio(input)
}

function catchUp({ programs }: TrackListInput): TrackSection {
  // The index keeps keys apart when a programme is repeated: two called News at 0 and 3 become
  // News-0 and News-3.
  const rows = programs.map((item, index) => ({
    key: `${item.name}-${index}`,
    name: item.name,
    label: item.name,
    selected: false,
    choice: { kind: 'programme', item } as const,
  }))
  return { title: 'Catch-up', message: null, rows }
}

function subtitles({ subtitleTracks, subtitleTrackId, live }: TrackListInput): TrackSection {
  const title = live ? 'Closed captions' : 'Subtitles'
  const none = live ? 'This channel has no closed captions.' : 'This title has no subtitles.'
  // Off is a row like the others with a null id, so it is the selected one whenever
  // `subtitleTrackId` is null.
  const rows = [{ id: null, name: 'Off' }, ...subtitleTracks].map(({ id, name }) => ({
    key: id ?? 'off',
    name,
    label: `${title} ${name}`,
    selected: id === subtitleTrackId,
    choice: { kind: 'subtitle', id } as const,
  }))
  // Counts the tracks and not the rows, because the Off row means `rows` is never empty.
  return { title, message: subtitleTracks.length === 0 ? none : null, rows }
}

function audio({ audioTracks, audioTrackId }: TrackListInput): TrackSection {
  const rows = audioTracks.map(({ id, name }) => ({
    key: id,
    name,
    label: `Audio ${name}`,
    selected: id === audioTrackId,
    choice: { kind: 'audio', id } as const,
  }))
  // There is no Off row for audio, so here empty rows do mean that there are no tracks.
  return { title: 'Audio', message: rows.length === 0 ? 'No audio tracks to choose from.' : null, rows }
}
