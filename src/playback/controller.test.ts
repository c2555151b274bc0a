/*
 * Drives the controller through an in-memory player that notes each command it gets and lets a
 * test report buffering, timelines and stops. The tests check both sides: the commands that reach
 * the player, in order, and what is left in the state and the stored preferences. Time comes from
 * a clock that a test sets by hand.
 */
import { expect, test } from 'vitest'
import type { Timeline, Track } from './adapter'
import { createPlaybackController } from './controller'
import { createInMemoryPlaybackAdapter } from './inMemoryAdapter'
import { createInMemoryAudioPreference, createInMemorySubtitlePreference } from './languages'
import { createInMemoryResumePositions } from './resumePositions'

const MINUTE = 60_000
const film = { url: 'http://a/film.mp4', key: 'film' }

function setUp() {
  const calls: string[] = []
  const player = createInMemoryPlaybackAdapter((call, argument) => calls.push(`${call} ${argument ?? ''}`.trim()))
  const clock = { now: 0 }
  const positions = createInMemoryResumePositions()
  const subtitles = createInMemorySubtitlePreference()
  const audio = createInMemoryAudioPreference()
  const controller = createPlaybackController(player.adapter, positions, () => clock.now, subtitles, audio)
  return {
    player,
    clock,
    positions,
    subtitles,
    audio,
    controller,
    // Hands over the calls since the last asking and empties the list, so each check covers only
    // what came after the one before.
    calls: () => calls.splice(0),
    /** The picture runs at a position, with the tracks that the player lists. */
    runs(positionMs: number, timeline: Partial<Timeline> = {}) {
      // The end of buffering has to come first: it marks the picture as having run, and without
      // that no position is kept.
      player.report.buffering(false)
      const nothing = { durationMs: 100 * MINUTE, audioTracks: [], subtitleTracks: [] }
      player.report.timeline({ positionMs, ...nothing, ...timeline })
    },
  }
}

test.each([
  { why: 'goes on where it was left', stored: 89, calls: [`play ${89 * MINUTE}`] },
  { why: 'starts over once watched', stored: 90, calls: [`play ${90 * MINUTE}`, 'seek 0'] },
  { why: 'goes where it is told', stored: 10, resumeMs: 95 * MINUTE, calls: [`play ${95 * MINUTE}`] },
  { why: 'starts at the beginning when told', stored: 10, resumeMs: 0, calls: ['play 0'] },
])('a title $why', ({ stored, resumeMs, calls }) => {
  const s = setUp()
  s.positions.write('film', stored * MINUTE)
  s.controller.play({ ...film, ...(resumeMs !== undefined && { resumeMs }) })
  // Without a length nobody can tell whether 90 minutes was the end, so the decision waits for the
  // second report. The third shows that the jump to 0 is not repeated.
  s.runs(stored * MINUTE, { durationMs: null })
  s.runs(stored * MINUTE)
  s.runs(stored * MINUTE)
  expect(s.calls()).toEqual(calls)
})

test.each([
  { why: 'half way', atMs: 50 * MINUTE, kept: 50 * MINUTE },
  { why: 'near its end', atMs: 91 * MINUTE, kept: 0 },
  { why: 'before its length is known', atMs: 50 * MINUTE, durationMs: null, kept: 7 },
])('the position of a title left $why', ({ atMs, kept, durationMs = 100 * MINUTE }) => {
  const s = setUp()
  // The 7 tells a position that was left alone from one that was written as 0.
  s.positions.write('film', 7)
  s.controller.play(film)
  s.runs(atMs, { durationMs })
  s.player.report.stop('ended')
  expect(s.positions.read('film')).toBe(kept)
  expect(s.controller.getState()).toEqual({ status: 'idle' })
})

test('a recording keeps its place near the end for as long as it grows', () => {
  const s = setUp()
  let grows = true
  s.positions.isGrowing = () => grows
  const watchTo = (atMs: number) => {
    s.controller.play(film)
    s.runs(atMs)
    s.controller.stop()
  }
  // 95 of 100 minutes would count as watched. While the title grows, the place is kept on leaving,
  // and coming back brings no jump to 0.
  watchTo(95 * MINUTE)
  expect(s.positions.read('film')).toBe(95 * MINUTE)
  s.calls()
  s.controller.play(film)
  s.runs(95 * MINUTE)
  expect(s.calls()).toEqual([`play ${95 * MINUTE}`])
  // The same place now counts as watched, so leaving stores 0.
  grows = false
  s.controller.stop()
  expect(s.positions.read('film')).toBe(0)
})

test('a title that another one replaces is kept where it was, once its picture had shown', () => {
  const s = setUp()
  s.controller.play(film)
  s.runs(40 * MINUTE)
  s.controller.play({ url: 'http://a/trailer.mp4' })
  // Nobody called stop: starting the next title is what writes this one down.
  expect(s.positions.read('film')).toBe(40 * MINUTE)

  s.controller.play(film)
  // The player opens a file at its beginning before it goes where it was told.
  s.player.report.timeline({ positionMs: 0, durationMs: 100 * MINUTE, audioTracks: [], subtitleTracks: [] })
  // No buffering report came, so the picture has not run, and the 0 from the timeline must not
  // replace the 40 minutes.
  s.controller.play({ url: 'http://a/1.m3u8', live: true })
  expect(s.positions.read('film')).toBe(40 * MINUTE)
})

test('a live channel always starts at the live edge', () => {
  const s = setUp()
  const channel = { url: 'http://a/1.m3u8', live: true } as const
  // Without a key the address is the key. The 7 must neither be used as a start nor be overwritten
  // on leaving.
  s.positions.write(channel.url, 7)
  s.controller.play(channel)
  s.runs(40_000, { durationMs: 60_000 })
  s.controller.stop()
  expect(s.calls()).toEqual(['play 0', 'stop'])
  expect(s.positions.read(channel.url)).toBe(7)
})

test('seeking keeps inside the title, and does nothing where there is nowhere to go', () => {
  const s = setUp()
  s.controller.play(film)
  // The length is not known yet, so this seek is dropped and no command follows.
  s.controller.seekTo(MINUTE)
  s.runs(10 * MINUTE)
  // 10 minus 11 minutes is held at 0, and 101 below is held at the length of 100.
  s.controller.seekBy(-11 * MINUTE)
  s.controller.seekTo(101 * MINUTE)
  s.controller.seekTo(Number.NaN)
  s.controller.play({ url: 'http://a/1.ts', live: true })
  s.runs(MINUTE)
  s.controller.seekBy(MINUTE)
  expect(s.calls()).toEqual(['play 0', 'seek 0', `seek ${100 * MINUTE}`, 'play 0'])
})

test('only a running picture that stops for data is a stall', () => {
  const s = setUp()
  const stalls = () => {
    const state = s.controller.getState()
    return state.status === 'playing' ? state.recentStalls : null
  }
  s.controller.play(film)
  // Waiting before the first picture is loading, and waiting after the seek below belongs to the
  // seek. Neither counts.
  s.player.report.buffering(true)
  s.runs(0)
  s.controller.seekTo(MINUTE)
  s.player.report.buffering(true)
  s.runs(MINUTE)
  expect(stalls()).toBe(0)
  // Two reports in a row are one stall, as the picture was already waiting at the second.
  s.player.report.buffering(true)
  s.player.report.buffering(true)
  expect(stalls()).toBe(1)
  // While the count stays the same, asking again answers the same object, so comparing by identity
  // shows whether anything changed.
  expect(s.controller.getState()).toBe(s.controller.getState())
  // The stall at 0 is now exactly a minute old and falls out of the window.
  s.clock.now = 60_000
  expect(stalls()).toBe(0)
})

const track = (id: string, language: string, more: Partial<Track> = {}): Track => ({ id, name: id, language, ...more })

test('chosen tracks come back on the next stream, and after a stream is reopened', () => {
  const s = setUp()
  const audioTracks = [track('English', 'en', { default: true }), track('French', 'fr'), track('Kommentar', 'de')]
  const subtitleTracks = [track('English', 'eng'), track('English (SDH)', 'eng')]
  s.controller.play(film)
  s.runs(0, { audioTracks, subtitleTracks })
  // The default track is already playing, so it needs no command.
  expect(s.calls()).toEqual(['play 0'])
  s.controller.selectAudio('French')
  s.controller.selectAudio('Kommentar')
  // This track is not listed, so it reaches neither the player nor the preference.
  s.controller.selectAudio('Latin')
  s.controller.selectSubtitle('English (SDH)')
  expect(s.calls()).toEqual(['audio French', 'audio Kommentar', 'subtitle English (SDH)'])
  // The commentary was played but did not replace French as the kept language.
  expect(s.audio.read()).toEqual({ language: 'fr' })

  s.controller.play(film)
  s.runs(0, { audioTracks, subtitleTracks })
  s.runs(1, { audioTracks, subtitleTracks })
  // Subtitles are settled before audio. The second report lists the same tracks and sends nothing
  // more.
  const chosen = ['subtitle English (SDH)', 'audio French']
  expect(s.calls()).toEqual(['play 0', ...chosen])

  // Empty lists followed by full ones are how a reopened stream looks, so both choices are sent
  // again.
  s.runs(2)
  s.runs(3, { audioTracks, subtitleTracks })
  expect(s.calls()).toEqual(chosen)

  s.controller.selectSubtitle(null)
  // Turning subtitles off is a choice of its own and is stored as one.
  expect(s.subtitles.read()).toEqual({ on: false })
})

test('the player gets what it needs of a descriptor, and no more', () => {
  const s = setUp()
  s.controller.play({ ...film, headers: {}, trailer: true, resumeMs: 5, keepAlive: 'kavri-media://a/b' })
  // The strict comparison also notices keys that hold undefined. Empty headers and the trailer
  // mark stay behind, and `resumeMs` arrives as `positionMs`.
  expect(s.player.requests).toStrictEqual([{ ...film, keepAlive: 'kavri-media://a/b', positionMs: 5 }])
})
