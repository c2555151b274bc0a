// Keeps the TV paired with its household and its configuration current: one loop for the life of the app.

import { ANSWER_MS, answerInTime } from '../../device/answerInTime'
import type { Bootstrap, DeviceClient, InstalledApp, Profile } from '../../device/client'
import { localDeadline } from '../../device/codeDeadline'
import { ControlPlaneError, SLOW_DOWN_MS } from '../../device/errors'
import { syncPlayback } from '../../device/playbackGate'
import { CONFIGURATION_POLL_FAST_MS, configurationPollMs } from '../../device/pollCadence'
import { deviceWords } from '../../household/deviceWords'
import type { Clock, Life, Stop } from '../ports'
import type { AppStore } from '../state/appState'
import { codePending } from '../state/derived/device'
import { NOTHING, step } from '../step'

export const UNREACHABLE_NOTICE = `Can't reach the service. Check ${deviceWords.thisDevice}'s network.`

export type PairingPorts = {
  store: AppStore
  deviceClient: Pick<DeviceClient, 'createSession' | 'bootstrap' | 'redeemSetupCode' | 'unlink'>
  deviceSession: { get(): Promise<string | null>; set(id: string): Promise<void>; clear(): Promise<void> }
  clock: Clock
  life: Life
  installed?: InstalledApp
  player: { stop(): void }
  /** Drops all that came from the household this TV belonged to: streams, overlays, sources, kept catalogues. */
  forgetHousehold(): Promise<void>
}

export function createPairing(ports: PairingPorts) {
  const { store, deviceClient, deviceSession, clock, life } = ports

  let deviceId: string | null = null
  /** Set while a code is on the screen; the setup code goes to this device. */
  let pendingId: string | null = null
  let requestingSession = false
  let sessionEnds = Number.NEGATIVE_INFINITY
  let slowDownEnds = Number.NEGATIVE_INFINITY
  let paired = false
  let active = false
  let failed = false
  let waitingSince = clock.elapsed()
  let lastPoll = Number.NEGATIVE_INFINITY
  let polls = 0
  let newestSuccess = 0
  let redeeming = false
  let redeemed = false
  let stopped = false

  async function requestSession(): Promise<void> {
    requestingSession = true
    try {
      // Another code is asked for only once this request has ended.
      const answer = await answerInTime(deviceClient.createSession(), clock.after)
      if (stopped) return
      deviceId = answer.deviceId
      pendingId = answer.deviceId
      // The code runs out by the server's clock, and televisions are often minutes or years off.
      const expiresAt = localDeadline(answer, clock.now())
      sessionEnds = clock.elapsed() + (expiresAt - clock.now())
      store.setState({ pairing: { code: answer.code, expiresAt }, loading: false })
      clearUnreachable()
    } catch (error) {
      if (!(error instanceof ControlPlaneError) || error.kind !== 'slow-down') throw error
      slowDownEnds = clock.elapsed() + (error.retryAfterMs ?? SLOW_DOWN_MS)
      if (stopped) return
      store.setState({ loading: false })
      clearUnreachable()
    } finally {
      requestingSession = false
    }
  }

  function showUnreachable(): void {
    if (!stopped) store.setState({ loading: false, notice: UNREACHABLE_NOTICE })
  }

  /** Other notices tell what happened, and stay until the viewer has acted on them. */
  function clearUnreachable(): void {
    if (store.getState().notice === UNREACHABLE_NOTICE) store.setState({ notice: null })
  }

  async function pairAgain(): Promise<void> {
    waitingSince = clock.elapsed()
    // A code is asked for below; a tick that comes before must not ask for another one.
    requestingSession = true
    // Forgotten before the first wait, so that a poll still under way can't undo the reset.
    deviceId = null
    pendingId = null
    paired = false
    active = false
    redeemed = false
    sessionEnds = Number.NEGATIVE_INFINITY
    // The old code was used: whoever types it now is turned away.
    store.setState({ bootstrap: null, knownDeviceId: null, connected: false, pairing: null, notice: null })
    await ports.forgetHousehold()
    await deviceSession.clear().catch(ignored)
    if (stopped) return
    await requestSession().catch(showUnreachable)
  }

  async function poll(): Promise<void> {
    const id = deviceId
    if (!id) return
    polls += 1
    const number = polls
    let answer: Bootstrap
    try {
      answer = await deviceClient.bootstrap(id, ports.installed)
    } catch (error) {
      if (isOutdated(id, number)) return
      if (error instanceof ControlPlaneError && error.kind === 'unknown-device') return pairAgain()
      failed = !(error instanceof ControlPlaneError)
      return showUnreachable()
    }
    if (isOutdated(id, number)) return
    failed = false
    newestSuccess = number
    await applyBootstrap(id, answer)
  }

  /**
   * On a slow line polls overlap. An "unpaired" from just before the household typed the code may come after the news
   * that it did, and would throw the household out again.
   */
  function isOutdated(id: string, number: number): boolean {
    return stopped || id !== deviceId || number < newestSuccess
  }

  async function applyBootstrap(id: string, bootstrap: Bootstrap): Promise<void> {
    const isActive = bootstrap.status === 'active'
    if (active && !isActive) waitingSince = clock.elapsed()
    active = isActive
    if (bootstrap.status === 'unpaired') {
      if (paired) return pairAgain()
    } else {
      if (!paired) {
        paired = true
        store.setState({ notice: null })
        if (isActive) store.setState({ connected: true })
        deviceSession.set(id).catch(ignored)
      }
      store.setState({ knownDeviceId: id })
    }
    clearUnreachable()
    syncPlayback(ports.player, bootstrap)
    if (bootstrap.status === 'revoked') {
      await pairAgain()
      if (!stopped) store.setState({ notice: `${deviceWords.ThisDevice} was removed. Pair it again to keep watching.` })
      return
    }
    // An unchanged poll keeps the same record: everything that follows the configuration compares by identity.
    const held = store.getState().bootstrap
    const changed = JSON.stringify(held) !== JSON.stringify(bootstrap)
    store.setState({ ...(changed && { bootstrap }), ...(!isActive && { loading: false }) })
  }

  function tick(): void {
    const now = clock.elapsed()
    const cadence = configurationPollMs({
      paired,
      active,
      codePending: redeeming || codePending(store.getState()),
      foreground: life.state() !== 'background',
      failed,
      waitingMs: now - waitingSince,
    })
    if (cadence === null) return
    if (cadence > CONFIGURATION_POLL_FAST_MS && now - lastPoll < cadence) return
    lastPoll = now
    const keepPolling = paired || redeeming || redeemed || now < sessionEnds || now < slowDownEnds
    if (keepPolling) void poll()
    else if (!requestingSession) requestSession().catch(showUnreachable)
  }

  async function begin(): Promise<void> {
    const stored = await deviceSession.get().catch(() => null)
    if (stopped) return
    if (stored) {
      deviceId = stored
      paired = true
    } else {
      await requestSession().catch(showUnreachable)
    }
    if (stopped) return
    void poll()
    // Neither the next polls nor the viewer wait for an answer that may never come.
    clock.after(ANSWER_MS, () => newestSuccess === 0 && store.getState().loading && showUnreachable())
  }

  return {
    /** Runs until the answered function is called. */
    start(): Stop {
      let stopTicks: Stop = () => {}
      const stopListening = life.onChange(state => {
        if (state !== 'active') return
        lastPoll = Number.NEGATIVE_INFINITY
        waitingSince = clock.elapsed()
      })
      void begin().then(() => {
        if (stopped) return
        lastPoll = clock.elapsed()
        stopTicks = clock.every(CONFIGURATION_POLL_FAST_MS, tick)
      })
      return () => {
        stopped = true
        stopListening()
        stopTicks()
      }
    },

    /** A provider's code typed on this TV. Fails with the control plane's refusal. */
    async redeemSetupCode(code: string): Promise<void> {
      const id = pendingId
      if (!id || requestingSession) throw new ControlPlaneError('unknown-device', 'Pairing is refreshing')
      redeeming = true
      try {
        await deviceClient.redeemSetupCode(id, code)
        redeemed = true
        await deviceSession.set(id).catch(ignored)
        await poll()
      } finally {
        redeeming = false
      }
    },

    /** Gives this TV back. Fails, and changes nothing, when the control plane doesn't take it. */
    async unlink(): Promise<void> {
      const id = store.getState().knownDeviceId
      if (!id) return
      await deviceClient.unlink(id)
      // A poll under way may have been told already.
      if (deviceId === id) await pairAgain()
      if (!stopped) store.setState({ notice: `${deviceWords.ThisDevice} was unlinked.` })
    },

    /**
     * Takes over what the server answered about the viewers. Polls under way left before it, and would undo it: a viewer
     * just added would be gone again, and the television another's.
     */
    changeProfiles(change: (profiles: readonly Profile[]) => Profile[]): void {
      polls += 1
      newestSuccess = polls
      const { bootstrap } = store.getState()
      if (bootstrap?.status !== 'active') return
      store.setState({ bootstrap: { ...bootstrap, profiles: change(bootstrap.profiles) } })
    },

    /** A setup code was accepted for this pairing, so its household expects the provider's own source. */
    wasRedeemed: () => redeemed,
  }
}

export type Pairing = ReturnType<typeof createPairing>

export const KEEP_PAIRED = step('keep the TV paired', NOTHING, ({ pairing }) => pairing.start())

function ignored(): void {}
