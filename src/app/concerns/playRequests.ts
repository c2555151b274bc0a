// What lies between an item and its stream, in this order: its lock and the PIN, My Channels, the address of a trailer or
// of a media server's title, and the question where to resume. A channel chosen from its category passes all of it in the
// same turn.

import { fromTheStart } from '../../browse/titles/watch'
import { type Answer, answered, answerNow } from '../../catalog/answer'
import { isMediaUrl } from '../../household/titleUrl'
import type { PlaybackDescriptor } from '../../live/descriptor'
import { MediaServerError, mediaErrorLine } from '../../media/errors'
import type { PlayItem } from '../../playback/playItem'
import type { Clock } from '../ports'
import type { AppStore } from '../state/appState'
import type { PlayFailure, PlayMode } from '../state/player'
import { withLockOfNow } from './lockOfNow'
import type { Streams } from './streams'

/** How long a press on Play may seem to do nothing. */
const UNSEEN_MS = 1000

export type PlayHow = {
  mode?: PlayMode
  /** Without the player's controls, as when surfing. */
  quiet?: boolean
  /** Whether the viewer may be asked where to resume. */
  asksResume?: boolean
}

/** What somebody wants to see, for whoever decides whether they may. */
export type Wanted = { adult: boolean } & (
  | { kind: 'item'; item: PlayItem; mode: PlayMode }
  | { kind: 'programme'; descriptor: PlaybackDescriptor }
)

/** Each belongs to the concern that knows the answer. An absent one is passed by. */
export type PlayRequestPorts = {
  /** Answers false after opening whatever has to be answered first. */
  mayPlay(wanted: Wanted): boolean
  /** Tunes a My Channels channel, which brings its own streams. Answers whether the item was one. */
  tune?(item: PlayItem, mode: PlayMode, quiet: boolean): boolean
  leaveTuned?(): void
  /** Looks up a trailer of the video site. Answers undefined for any other address. */
  findTrailer?(url: string): Promise<string> | undefined
  /** Turns a title of a media server into a stream. */
  resolveTitle?(descriptor: PlaybackDescriptor): Promise<PlaybackDescriptor>
  /** Where the viewer left a resolved title, when that is worth a question. */
  resumeAt?(item: PlayItem, descriptor: PlaybackDescriptor): number | null
}

const REFUSALS = ['direct-play-unavailable', 'provider-not-found']
const SIGNED_OUT = 'Its media server needs signing in again. Open Settings → Media servers.'

/** A server that says no has answered, and the viewer needn't look whether it is on. */
function failureOf(error: unknown): PlayFailure {
  if (error instanceof MediaServerError) {
    if (REFUSALS.includes(error.code)) return { kind: 'refused', reason: mediaErrorLine(error) }
    // Recents and favourites may outlive the connection itself, which is then the one that isn't found.
    const isSignedOut = error.kind === 'reconnect' || error.code === 'not-found'
    if (isSignedOut) return { kind: 'refused', reason: SIGNED_OUT }
  }
  return { kind: 'unavailable', cause: 'server' }
}

type Ports = PlayRequestPorts & {
  store: AppStore
  clock: Pick<Clock, 'after'>
  streams: Streams
  playsAlready(item: PlayItem): boolean
}

export function createPlayRequests(ports: Ports) {
  const { store, clock, streams, playsAlready, mayPlay, tune, leaveTuned, findTrailer, resolveTitle, resumeAt } = ports

  /** What is found for an older request is dropped by this. */
  let request = 0
  let retry: (() => void) | null = null
  /** What was started last has shown its picture. */
  let hasBegun = false
  const isActive = () => store.getState().bootstrap?.status === 'active'

  /**
   * Starts what the viewer may see by the locks of now, and answers whether it does. There is no answer for whoever has
   * gone on before the lock was known.
   */
  function whenAllowed(item: PlayItem, wanted: (now: PlayItem) => Wanted, start: (now: PlayItem) => void) {
    request += 1
    const of = request
    const startIfAllowed = (now: PlayItem) => {
      const may = mayPlay(wanted(now))
      if (may) start(now)
      return may
    }
    const looked = withLockOfNow(store.getState(), item)
    const known = answerNow(looked)
    if (known) return answered(startIfAllowed(known.value))
    return new Promise<boolean>(answer => {
      looked.then(now => {
        if (of === request && isActive()) answer(startIfAllowed(now))
      })
    })
  }

  /** Answers whether the item plays, or will as soon as its address is known. */
  function play(item: PlayItem, how: PlayHow = {}): Answer<boolean> {
    const { mode = 'full' } = how
    store.setState({ resumeOffer: null })
    if (!isActive()) return answered(false)
    if (mode === 'full' && playsAlready(item)) {
      streams.expand()
      return answered(true)
    }
    return whenAllowed(item, wantedItem(mode), now => begin(now, how))
  }

  function begin(item: PlayItem, { mode = 'full', quiet = false, asksResume = false }: PlayHow): void {
    again(item, mode)
    if (tune?.(item, mode, quiet)) return
    leaveTuned?.()

    const { url } = item.descriptor
    const trailer = findTrailer?.(url)
    if (trailer) {
      streams.showWithoutStream(item, mode, { isLookingUp: true })
      whenFound(trailer, item, mode, address =>
        streams.start(item, mode, { url: address, trailer: true, resumeMs: 0 }, quiet),
      )
    } else if (isMediaUrl(url)) {
      const resolution = resolveTitle?.(item.descriptor) ?? Promise.reject(new Error('No media server.'))
      if (mode === 'full') showWaiting(resolution, item)
      whenFound(resolution, item, mode, descriptor => {
        const resumeMs = (asksResume && resumeAt?.(item, descriptor)) || null
        if (resumeMs === null) {
          streams.start(item, mode, descriptor, quiet)
          return
        }
        if (store.getState().isLookingUp) streams.reset()
        store.setState({ resumeOffer: { item, mode, quiet, descriptor, resumeMs } })
      })
    } else {
      streams.start(item, mode, item.descriptor, quiet)
    }
  }

  /** What "Try again" does. A title that had begun goes on where it stopped, also where it was to start over. */
  function again(item: PlayItem, mode: PlayMode): void {
    hasBegun = false
    retry = () => {
      const { resumeMs: _, ...anywhere } = item.descriptor
      play(hasBegun ? { ...item, descriptor: anywhere } : item, { mode })
    }
  }

  /** A slow server's film would otherwise begin out of nowhere, wherever the viewer has gone meanwhile. */
  function showWaiting(resolution: Promise<unknown>, item: PlayItem): void {
    const of = request
    const stop = clock.after(UNSEEN_MS, () => {
      if (of === request && isActive()) streams.showWithoutStream(item, 'full', { isLookingUp: true })
    })
    resolution.then(stop, stop)
  }

  function whenFound<T>(found: Promise<T>, item: PlayItem, mode: PlayMode, use: (found: T) => void): void {
    const of = request
    found.then(
      value => {
        if (of === request && isActive()) use(value)
      },
      error => {
        if (of === request) streams.showWithoutStream(item, mode, { playFailure: failureOf(error) })
      },
    )
  }

  function playProgramme(descriptor: PlaybackDescriptor): void {
    const { playingItem } = store.getState()
    if (!isActive() || !playingItem) return
    const wanted = ({ adult }: PlayItem): Wanted => ({ kind: 'programme', adult, descriptor })
    whenAllowed(playingItem, wanted, () => {
      retry = () => playProgramme(descriptor)
      streams.startProgramme(descriptor)
    })
  }

  return {
    play,

    /** A catch-up programme of the playing channel. */
    playProgramme,

    /** The answer to the question where to resume. */
    answerResume(startOver: boolean): void {
      const { resumeOffer } = store.getState()
      store.setState({ resumeOffer: null })
      if (!resumeOffer || !isActive()) return
      const { mode, quiet } = resumeOffer
      const { item, descriptor } = startOver
        ? fromTheStart({ ...resumeOffer, item: fromTheStart(resumeOffer.item) })
        : resumeOffer
      whenAllowed(item, wantedItem(mode), now => {
        again(now, mode)
        streams.start(now, mode, descriptor, quiet)
      })
    },

    closeResume: () => store.setState({ resumeOffer: null }),

    retry: () => retry?.(),

    /** What was started last has shown its picture. */
    noteBegun(): void {
      hasBegun = true
    },

    /** Whatever is still being looked up doesn't play any more. */
    drop(): void {
      request += 1
    },
  }
}

const wantedItem =
  (mode: PlayMode) =>
  (item: PlayItem): Wanted => ({ kind: 'item', adult: item.adult, item, mode })
