// The innermost player layer: drives the host's video player.

import { NativeEventEmitter, type NativeModule } from 'react-native'
import { nativeModules, type PlaybackModule } from '../platform/native'
import {
  type OnBuffering,
  type OnStop,
  type OnTimeline,
  type PlaybackAdapter,
  type PlayerError,
  stopWith,
} from './adapter'
import { bufferingOf, stopOf, timelineOf } from './nativeEvents'
import { type DeviceProfile, playbackPlan, thisTv } from './plan'

export const STOPPED = 'onPlaybackStopped'
export const TIMELINE = 'onPlaybackTimeline'
export const BUFFERING = 'onPlaybackBuffering'

type Listen = (event: string, handler: (payload: unknown) => void) => void

/**
 * Connects the adapter to the linked module and to this device's profile. It throws when the
 * module is not linked, so a caller gets either a working adapter or an error at once.
 */
export function createNativePlaybackAdapter(onReconnect?: (error: PlayerError) => void): PlaybackAdapter {
  const { PlaybackModule: player } = nativeModules
  if (!player) throw new Error('PlaybackModule is not linked')
  const events = new NativeEventEmitter(player as unknown as NativeModule)
  return createModulePlaybackAdapter(
    player,
    (event, handler) => void events.addListener(event, handler),
    thisTv(),
    onReconnect,
  )
}

/**
 * Takes the player, the event source and the profile from outside, which lets it run without a
 * host. It subscribes once, here; the setters only swap the callbacks that these listeners call.
 */
export function createModulePlaybackAdapter(
  player: PlaybackModule,
  listen: Listen,
  profile: DeviceProfile,
  onReconnect: (error: PlayerError) => void = () => {},
): PlaybackAdapter {
  // Empty until set, so an event that comes before its setter was called is dropped rather than
  // kept.
  let onStop: OnStop = () => {}
  let onTimeline: OnTimeline = () => {}
  let onBuffering: OnBuffering = () => {}
  let refusal: ReturnType<typeof setTimeout> | undefined

  listen(STOPPED, payload => {
    const { reason, error } = stopOf(payload)
    stopWith(onStop, reason, error)
  })
  listen(TIMELINE, payload => {
    const timeline = timelineOf(payload)
    if (timeline) onTimeline(timeline)
  })
  // One event may carry both facts, and they are passed on separately. The flag is compared with
  // undefined because false, the end of buffering, has to be told too.
  listen(BUFFERING, payload => {
    const { buffering, retriedAfter } = bufferingOf(payload)
    if (retriedAfter) onReconnect(retriedAfter)
    if (buffering !== undefined) onBuffering(buffering)
  })

  return {
    play(request) {
      // A refusal still waiting belongs to the previous request and would otherwise be taken for
      // an answer to this one.
      clearTimeout(refusal)
      const plan = playbackPlan(request.format, profile, request)
      if (plan.kind === 'unsupported') {
        // The refused stream never reaches the player, so whatever played before has to be stopped
        // explicitly.
        player.stop()
        // Whoever asked is still busy starting it; the answer comes on a turn of its own, as the player's would.
        refusal = setTimeout(() => onStop(plan), 0)
        return
      }
      const mode = plan.kind === 'native' ? 'native' : 'stream'
      player.play(request.url, request.positionMs, mode, request.headers ?? null)
    },
    stop() {
      // After a stop nobody waits for the refusal any more; left alone, it would report a stop for
      // a request that was given up.
      clearTimeout(refusal)
      player.stop()
    },
    pause: () => player.pause(),
    resume: () => player.resume(),
    seek: positionMs => player.seek(positionMs),
    present(placement) {
      // Four zeros stand for the full screen; any other placement is passed on as it is.
      if (placement.kind === 'full') player.present(0, 0, 0, 0)
      else player.present(placement.x, placement.y, placement.width, placement.height)
    },
    selectAudio: trackId => player.selectAudio(trackId),
    // The host takes a text, so null, meaning no subtitles, goes over as an empty one.
    selectSubtitle: trackId => player.selectSubtitle(trackId ?? ''),
    setOnStop(callback) {
      onStop = callback
    },
    setOnTimeline(callback) {
      onTimeline = callback
    },
    setOnBuffering(callback) {
      onBuffering = callback
    },
  }
}
