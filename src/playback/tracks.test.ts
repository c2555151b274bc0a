/*
 * Covers the choice of starting tracks from language tags, track names and the viewer's stored
 * choice. Most cases write their tracks as one short string, which tracksOf turns into objects,
 * and compare the name of the track that comes out.
 */
import { expect, test } from 'vitest'
import type { Track } from './adapter'
import { languageCode } from './languageCodes'
import { audioChoiceFor, pickAudio, pickSubtitle, trackRole } from './tracks'

// Case, spaces and region are dropped, and both three-letter codes for French end at the same
// short one. A tag that says nothing gives null, while gsw is kept as it is.
test.each([
  [' EN-us ', 'en'],
  ['pt_BR', 'pt'],
  ['fre', 'fr'],
  ['fra', 'fr'],
  ['fil', 'tl'],
  ['nob', 'nb'],
  ['bur', 'my'],
  ['und', null],
  ['', null],
  ['gsw', 'gsw'],
])('the language %j', (tag, code) => expect(languageCode(tag)).toBe(code))

/** "English en *" is a track with that name and language; the star marks the player's default. */
function tracksOf(list: string): Track[] {
  return list.split(', ').map(text => {
    // The name is matched lazily, so a trailing word of two or three small letters goes to the
    // language: "AD de *" gives AD, de and the star, while "Stereo" is all name.
    const [, name = '', language, star] = /^(.*?)(?: ([a-z]{2,3}))?( \*)?$/.exec(text) ?? []
    // The name doubles as the id, so names must differ within one list. Language and default are
    // left out altogether when not written.
    return { id: name, name, ...(language && { language }), ...(star && { default: true as const }) }
  })
}

// Accents don't matter, and AD counts only as a word of its own, so Adventure stays a main track.
test.each([
  ['Director’s Commentary', 'commentary'],
  ['Commentaire audio', 'commentary'],
  ['Hörfilm', 'description'],
  ['Audiodescripción', 'description'],
  ['Englisch AD', 'description'],
  ['AD', 'description'],
  ['Adventure', 'main'],
  ['Ádvance', 'main'],
])('a track named %s is %s', (name, role) => expect(trackRole({ id: '1', name })).toBe(role))

test.each([
  {
    why: 'the preferred language',
    tracks: 'English en *, Commentary fr, French fre',
    language: 'fr',
    picked: 'French',
  },
  {
    why: 'the default, without a track in that language',
    tracks: 'French fr, English en *',
    language: 'de',
    picked: 'English',
  },
  {
    why: 'the film in the language of the description that would start',
    tracks: 'AD de *, English en, Deutsch ger',
    language: null,
    picked: 'Deutsch',
  },
  {
    why: 'any film rather than a commentary',
    tracks: 'Commentary de *, English en',
    language: null,
    picked: 'English',
  },
  { why: 'the commentary when there is nothing else', tracks: 'Commentary de', language: 'de', picked: 'Commentary' },
])('audio starts with $why', ({ tracks, language, picked }) => {
  // With no current id, pickAudio starts from the default track, or else the first. For "AD de *"
  // that is the description, whose language then leads to Deutsch.
  expect(pickAudio(tracksOf(tracks), null, { language })?.name).toBe(picked)
})

test.each([
  { why: 'the same name in the language', language: 'en', name: 'SDH', tracks: 'English en, SDH en', picked: 'SDH' },
  {
    why: 'the language under another name',
    language: 'en',
    name: 'Signs',
    tracks: 'Full fr, English eng',
    picked: 'English',
  },
  { why: 'none in another language', language: 'en', name: 'Full', tracks: 'Full fr', picked: undefined },
  { why: 'the name, without a language', language: null, name: 'Two', tracks: 'One en, Two fr', picked: 'Two' },
])('subtitles come on with $why', ({ language, name, tracks, picked }) => {
  // A null result turns into undefined here, which is what the row without a match expects.
  expect(pickSubtitle(tracksOf(tracks), { on: true, language, name })?.name).toBe(picked)
  expect(pickSubtitle(tracksOf(tracks), { on: false })).toBeNull()
})

test('a commentary or a track without a language is no preference', () => {
  // Only the first is both a main track and has a language; Commentary fails on its role and
  // Stereo on its language.
  expect(tracksOf('English eng, Commentary en, Stereo').map(audioChoiceFor)).toEqual([{ language: 'en' }, null, null])
})
