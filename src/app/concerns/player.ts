// Plays what the viewer chose, follows what becomes of it, and closes the full screen.

import { whenAnswered } from '../../catalog/answer'
import type { PlaybackDescriptor } from '../../live/descriptor'
import type { PlayerError, StopReason } from '../../playback/adapter'
import { thisTv, unsupportedMessage } from '../../playback/plan'
import type { PlayItem } from '../../playback/playItem'
import { stopFacts } from '../../telemetry/playbackFacts'
import type { Telemetry } from '../../telemetry/telemetry'
import type { Clock } from '../ports'
import { tunedOrPlaying } from '../state/derived/channels'
import type { Multiview } from '../state/multiview'
import type { PlayFailure } from '../state/player'
import { step } from '../step'
import { whileActive } from '../whileActive'
import { createPlayRequests, type PlayHow, type PlayRequestPorts } from './playRequests'
import { asksWithFormerPassword, createStreams, type StreamsPorts } from './streams'

/** Providers tell a few programmes ahead, and some channels stay on all day. */
const ASK_AGAIN_MS = 1_800_000

export type PlayerPorts = StreamsPorts &
  PlayRequestPorts & {
    clock: Pick<Clock, 'after'>
    telemetry: Pick<Telemetry, 'note'>
    /** Takes the end of a title of the tuned channel, which goes on by itself. */
    takeTunedEnd?(reason: StopReason, error?: PlayerError): boolean
    /** Leads back to the tiles that the full screen was opened from. Answers whether there are any. */
    reopenTiles?(): boolean
  }

export type Player = ReturnType<typeof createPlayer>

export function createPlayer(ports: PlayerPorts) {
  const { store, controller, telemetry, browse } = ports
  const streams = createStreams(ports)
  const requests = createPlayRequests({ ...ports, streams, playsAlready })
  /** A programme of the channel's past plays in the place of the channel itself. */
  let programme: PlaybackDescriptor | null = null

  const current = () => store.getState()

  function playsAlready({ descriptor }: PlayItem): boolean {
    const { inPreview, playback, playingItem } = current()
    if (!inPreview || playback.status !== 'playing' || descriptor.trailer || descriptor.resumeMs !== undefined)
      return false
    if (playback.descriptor.url === descriptor.url) return true
    // Titles of media servers play under another address than their item's, and so does the channel's past.
    return playingItem?.descriptor.url === descriptor.url && playback.descriptor.url !== programme?.url
  }

  /** Ends what plays in one change of the state with what takes its place. */
  function giveWay(multiview: Multiview | null): void {
    requests.drop()
    controller.stop()
    streams.reset(multiview)
  }

  const stop = () => giveWay(null)

  /** Answers whether there is one. */
  function playNextEpisode(): boolean {
    const [next, ...upNext] = current().playingItem?.upNext ?? []
    if (!next) return false
    whenAnswered(requests.play({ ...next, upNext }), plays => {
      if (!plays) closeEnded()
    })
    return true
  }

  /** An episode that has ended stays on the screen until the next one begins. Answers whether there was one. */
  function closeEnded(): boolean {
    const { playback, tunedChannelId } = current()
    const hasEnded = playback.status === 'playing' && controller.getState().status === 'idle'
    // My Channels go on from there by themselves.
    if (!hasEnded || tunedChannelId !== null) return false
    streams.reset()
    return true
  }

  return {
    ...streams,
    stop,
    giveWay,

    forget(): void {
      stop()
      store.setState({ playingItem: null })
    },

    play: (item: PlayItem, how?: PlayHow) => requests.play(item, how),
    answerResume: requests.answerResume,
    closeResume: requests.closeResume,
    retry: requests.retry,
    playNextEpisode,

    playProgramme(descriptor: PlaybackDescriptor): void {
      programme = descriptor
      requests.playProgramme(descriptor)
    },

    /** Whatever is still being looked up plays no more. Answers whether a picture that waited for it closed too. */
    endSearch(): boolean {
      requests.drop()
      return closeEnded()
    },

    /** Back on a failure drops a title that is still being looked up. */
    leaveFailure(): void {
      requests.drop()
      const channelId = current().inPreview ? null : tunedOrPlaying(current())
      if (channelId) browse()?.syncMyChannel(channelId, true)
      streams.reset()
    },

    /** Closing the player keeps everything but a trailer playing in the preview window. */
    closeFullScreen(): void {
      const { playingItem, playback, livePosition } = current()
      const isTrailer = playback.status === 'playing' && playingItem?.descriptor.trailer === true
      const lists = browse()
      if (!isTrailer && ports.reopenTiles?.()) return
      if (isTrailer || !lists || !playingItem) {
        stop()
        return
      }
      const channelId = tunedOrPlaying(current())
      if (channelId) lists.syncMyChannel(channelId, true)
      if (playingItem.kind === 'live' && livePosition?.url === playingItem.descriptor.url) {
        lists.syncLiveChannel(livePosition.category, livePosition.position, true)
      }
      streams.present('preview')
    },

    onEnded(reason: StopReason, error?: PlayerError): void {
      if (ports.takeTunedEnd?.(reason, error)) return
      if (reason === 'ended' && playNextEpisode()) return
      if (reason === 'ended' || reason === 'dismissed' || reason === 'left') {
        streams.reset()
        return
      }
      // One that never showed a picture is told apart from one that lost it.
      if (reason === undefined) requests.noteBegun()
      const facts = stopFacts(reason, error)
      if (facts) telemetry.note('Playback failed', facts)
      streams.refresh()
      store.setState({ tracksOpen: false, playFailure: failureAfter(reason) })
    },
  }
}

function failureAfter(reason: StopReason): PlayFailure {
  if (typeof reason === 'object') return { kind: 'refused', reason: unsupportedMessage(thisTv(), reason) }
  return { kind: 'unavailable', cause: reason === 'local-network-blocked' ? reason : 'no-picture' }
}

export const STOP_AT_THE_END = step(
  'stop playing at the end',
  () => [],
  ({ services }) =>
    () =>
      services.controller.stop(),
)

export const ASK_WHAT_IS_ON = step(
  'keep asking what is on the playing channel',
  state => [state.playingItem, state.playback.status],
  ({ store, services: { clock, life }, player }) => {
    if (store.getState().playback.status !== 'playing') return
    return whileActive(life, () => clock.every(ASK_AGAIN_MS, player.askAgain), player.askAgain)
  },
)

export const ASK_WITH_NEW_PASSWORD = step(
  'ask for a silent channel with the new password',
  state => [asksWithFormerPassword(state)],
  ({ player }) => player.askWithNewPassword(),
)
