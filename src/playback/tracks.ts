// Which subtitle and audio tracks a stream starts with.

import type { Track, TrackRole } from './adapter'
import { languageCode } from './languageCodes'
import type { AudioChoice, SubtitleChoice } from './languages'

/**
 * Both patterns are tested against names already in lower case and without accents, so they must
 * be written that way: horfilm, not hörfilm.
 */
const COMMENTARY = /commentary|commentaire|kommentar|commento|comentario|commentaar/
const DESCRIPTION = /audio description|descriptive|described|audiodescripcion|audiodescription|horfilm|\bad\b/

export function trackRole(track: Track): TrackRole {
  // A role given by the track wins over anything its name suggests.
  if (track.role) return track.role
  // NFD splits a letter from its accent, so that the replace can remove the accent and keep the
  // letter.
  const name = track.name
    .normalize('NFD')
    .replace(/[\u0300-\u036f]/g, '')
    .toLowerCase()
  if (COMMENTARY.test(name)) return 'commentary'
  return DESCRIPTION.test(name) ? 'description' : 'main'
}

/** The track that players begin with by themselves. */
export function startingTrack(tracks: readonly Track[]): Track | null {
  return tracks.find(track => track.default) ?? tracks[0] ?? null
}

/** null leaves subtitles off. */
export function pickSubtitle(tracks: readonly Track[], choice: SubtitleChoice): Track | null {
  if (!choice.on) return null
  const { language, name } = choice
  // A null language means any track will do. Otherwise tags are compared by code, so eng matches a
  // choice of en.
  const offered = language === null ? tracks : tracks.filter(track => languageCode(track.language) === language)
  // The name only decides among the offered tracks; if none has it the first is taken, and with
  // none offered subtitles stay off.
  return offered.find(track => track.name === name) ?? offered[0] ?? null
}

export function subtitleChoiceFor(track: Track | null): SubtitleChoice {
  return track ? { on: true, language: languageCode(track.language), name: track.name } : { on: false }
}

/** Commentary and descriptions are left to viewers who turn them on. */
export function pickAudio(tracks: readonly Track[], currentId: string | null, choice: AudioChoice): Track | null {
  // An id that is not in the list is treated like no id.
  const current = tracks.find(track => track.id === currentId) ?? startingTrack(tracks)
  if (!current) return null
  const main = tracks.filter(track => trackRole(track) === 'main')
  const inLanguage = (language: string | null) => main.filter(track => languageCode(track.language) === language)
  // Within the wanted language the default track comes before the first one.
  const wanted = choice.language === null ? null : startingTrack(inLanguage(choice.language))
  if (wanted) return wanted
  // Keeps the current track if it is a main one, or if there is no main track to move to.
  if (main.length === 0 || main.includes(current)) return current
  // The current track is a commentary or description here. The film's sound in its language comes
  // first, then any main track.
  return inLanguage(languageCode(current.language))[0] ?? main[0] ?? current
}

/** null when choosing the track says nothing about the next stream. */
export function audioChoiceFor(track: Track): AudioChoice | null {
  const language = languageCode(track.language)
  // A commentary is chosen for one title, so its language is not carried over.
  return language !== null && trackRole(track) === 'main' ? { language } : null
}
