// Providers cut streams, stall and refuse for a while. This layer tries again, so that the viewer sees a wheel and then
// the picture, without touching the remote. A live channel is never given up; a title is, after ten seconds.

import {
  type OnBuffering,
  type OnStop,
  type OnTimeline,
  type PlaybackAdapter,
  type PlaybackRequest,
  type PlayerError,
  type StopReason,
  stopWith,
  type Timeline,
} from './adapter'

const DEADLINE_MS = 10_000
/** Some channels take long to their first picture. Each time that nothing but waiting came of it they get more time. */
const LONGEST_DEADLINE_MS = 30_000
const FIRST_PAUSE_MS = 2000
const LONGEST_PAUSE_MS = 15_000
/** A deadline that comes this much too late slept with the device. */
const SLEPT_MS = 5000

type Timer = ReturnType<typeof setTimeout>

export type RecoveryHooks = {
  /** Takes what is to be called each time the app or the device wakes. */
  onWake?(woken: () => void): void
  /** Takes what is to be called when the device goes to sleep. */
  onSleep?(asleep: () => void): void
}

export function createRecoveringPlaybackAdapter(
  inner: PlaybackAdapter,
  { onWake, onSleep }: RecoveryHooks = {},
): PlaybackAdapter {
  let onStop: OnStop = () => {}
  let onTimeline: OnTimeline = () => {}
  let onBuffering: OnBuffering = () => {}

  let request: PlaybackRequest | null = null
  let isPaused = false
  let isAsleep = false
  /** A live channel left the screen with the app, and starts again when the app comes back. */
  let restartsOnWake = false

  let isBuffering = false
  /** The picture has run since the last start. */
  let isShown = false
  let seekTargetMs: number | null = null
  let lastTimeline: Timeline | null = null
  let lastError: PlayerError | undefined

  let deadline: { timer: Timer; dueAt: number } | null = null
  let reconnect: Timer | null = null
  let deadlineMs = DEADLINE_MS
  let pauseMs = FIRST_PAUSE_MS

  function cancel(): void {
    if (deadline) clearTimeout(deadline.timer)
    if (reconnect) clearTimeout(reconnect)
    deadline = null
    reconnect = null
    pauseMs = FIRST_PAUSE_MS
    deadlineMs = DEADLINE_MS
  }

  function forget(): void {
    cancel()
    request = null
  }

  function open(next: PlaybackRequest): void {
    lastTimeline = null
    isBuffering = true
    isShown = false
    seekTargetMs = null
    lastError = undefined
    wait(false)
    inner.play(next)
  }

  function reopen(): void {
    if (!request) return
    const positionMs = request.live ? 0 : (seekTargetMs ?? lastTimeline?.positionMs ?? request.positionMs)
    inner.play({ ...request, positionMs })
  }

  function wait(reconnecting: boolean): void {
    if (!request || isPaused || isAsleep) return
    // The wall clock: others stand still while the device sleeps, and sleep is what a late deadline shows.
    deadline ??= { timer: setTimeout(deadlinePassed, deadlineMs), dueAt: Date.now() + deadlineMs }
    if (reconnecting && !reconnect) scheduleReopen()
  }

  function scheduleReopen(): void {
    reconnect = setTimeout(() => {
      reopen()
      pauseMs = Math.min(pauseMs * 2, LONGEST_PAUSE_MS)
      scheduleReopen()
    }, pauseMs)
  }

  function deadlinePassed(): void {
    const sleptMs = deadline ? Date.now() - deadline.dueAt : 0
    deadline = null
    if (!request) return
    if (onSleep && sleptMs >= SLEPT_MS) {
      if (reconnect) clearTimeout(reconnect)
      reconnect = null
      reopen()
      wait(isShown)
    } else if (request.live) {
      if (!reconnect) {
        deadlineMs = Math.min(deadlineMs + DEADLINE_MS, LONGEST_DEADLINE_MS)
        reopen()
      }
      wait(false)
    } else {
      forget()
      inner.stop()
      stopWith(onStop, isShown ? undefined : 'no-frame', lastError)
    }
  }

  /** The stream is over: more time would not bring its picture. */
  function expectSooner(): void {
    if (deadlineMs === DEADLINE_MS) return
    deadlineMs = DEADLINE_MS
    if (deadline) clearTimeout(deadline.timer)
    deadline = null
  }

  function recover(error?: PlayerError): void {
    lastError = error
    expectSooner()
    showWheel()
    wait(true)
  }

  function showWheel(): void {
    isBuffering = true
    onBuffering(true)
  }

  inner.setOnBuffering(buffering => {
    if (!request) return
    isBuffering = buffering
    if (buffering) {
      wait(isShown && seekTargetMs === null)
    } else {
      isShown = true
      seekTargetMs = null
      lastError = undefined
      cancel()
    }
    onBuffering(buffering)
  })

  inner.setOnTimeline(timeline => {
    if (!request) return
    if (!isBuffering && seekTargetMs === null) lastTimeline = timeline
    onTimeline(timeline)
  })

  inner.setOnStop((reason, error) => {
    if (!request) return
    const isLive = request.live === true
    if (reason === 'left' && isLive) {
      cancel()
      restartsOnWake = true
      showWheel()
    } else if (reason === 'ended' && !isShown) {
      // Players call a stream that sent nothing ended. The deadline decides about it.
      expectSooner()
      wait(false)
    } else if (isFinal(reason, isLive)) {
      forget()
      onStop(reason)
    } else if (isLive || isShown || !isNotFoundError(error)) {
      recover(error)
    } else {
      forget()
      stopWith(onStop, 'no-frame', error)
    }
  })

  onWake?.(() => {
    const wasAsleep = isAsleep
    isAsleep = false
    if (!request) return
    if (restartsOnWake) {
      restartsOnWake = false
      open({ ...request, positionMs: 0 })
      if (isPaused) inner.pause()
    } else if (wasAsleep && isBuffering && !isPaused) {
      reopen()
      wait(isShown)
    }
  })

  onSleep?.(() => {
    isAsleep = true
    cancel()
  })

  return {
    ...inner,
    play(next) {
      cancel()
      request = next
      restartsOnWake = false
      isPaused = false
      open(next)
    },
    stop() {
      forget()
      restartsOnWake = false
      seekTargetMs = null
      inner.stop()
    },
    seek(positionMs) {
      if (request && !request.live) {
        const wasReconnecting = reconnect !== null
        cancel()
        seekTargetMs = positionMs
        // A player that has failed says nothing to a seek. Without a new wait the wheel would turn for ever.
        if (isBuffering) wait(wasReconnecting)
      }
      inner.seek(positionMs)
    },
    pause() {
      isPaused = true
      cancel()
      inner.pause()
    },
    resume() {
      isPaused = false
      if (isBuffering) wait(true)
      inner.resume()
    },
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

function isFinal(reason: StopReason, isLive: boolean): boolean {
  if (reason === 'ended') return !isLive
  return reason === 'left' || reason === 'dismissed' || reason === 'local-network-blocked' || typeof reason === 'object'
}

function isNotFoundError(error: PlayerError | undefined): boolean {
  return error !== undefined && (isNotFound(error) || (error.under !== undefined && isNotFound(error.under)))
}

function isNotFound({ domain, code }: { domain: string; code: number }): boolean {
  if (domain === 'HTTP') return code === 404 || code === 410
  return domain === 'NSURLErrorDomain' && (code === -1100 || code === -1008)
}
