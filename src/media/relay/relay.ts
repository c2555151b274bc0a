// Takes a login over from a phone, so that nobody types a password with a remote. The TV asks the control plane for a
// place to leave it, shows the way there as a QR code, and opens what arrives.

import { hexToBytes } from '@noble/hashes/utils.js'
import { elapsed as elapsedOnTv } from '../../platform/elapsed'
import { numberOf, positiveOf, recordOf } from '../../platform/read'
import { createDeviceCall, type DeviceCallAnswer, type DeviceCallOptions } from '../deviceCall'
import { MediaServerError } from '../errors'
import { serverHost } from '../jellyfin/address'
import type { HandoffCode, MediaClient } from '../records'
import { type Wait, waitByTimer } from '../request'
import { base64url, openRelayLogin, type RelayLogin, relayPublicKey } from './envelope'

const PATH = '/api/media-relay'
const POLL_PAUSE_MS = 3000
const LIFETIME_MS = 600_000
/** The phone may send in the slot's last moment. */
const GRACE_MS = 30_000
const REFUSED_PAUSE_MS = 60_000
const LONGEST_PAUSE_MS = 600_000

export type MediaRelay = {
  start(): Promise<HandoffCode>
  /** Waits for the phone's login. */
  collect(id: string, signal?: AbortSignal): Promise<RelayLogin>
  cancel(id: string): void
}

export type RelaySettings = DeviceCallOptions & {
  /** 32 bytes of the secure random source, as hex. */
  random(): Promise<string>
  wait?: Wait
  now?(): number
  elapsed?(): number
}

type Handoff = { secretKey: Uint8Array; until: number }

export function createMediaRelay(settings: RelaySettings): MediaRelay {
  const { random, wait = waitByTimer, now = Date.now, elapsed = elapsedOnTv, deviceSecret } = settings
  // A secret that can't be read costs the proof, not the request: the server says what it needs.
  const { call } = createDeviceCall({
    ...settings,
    deviceSecret: async () => deviceSecret?.().catch(() => null) ?? null,
  })
  const pending = new Map<string, Handoff>()

  function forget(id: string): void {
    pending.get(id)?.secretKey.fill(0)
    pending.delete(id)
  }

  async function awaitLogin(id: string, handoff: Handoff, signal: AbortSignal | undefined): Promise<RelayLogin> {
    while (!signal?.aborted) {
      if (elapsed() >= handoff.until) throw new MediaServerError('unavailable', 'authorization-expired')
      const answer = await call(slotPath(id), { signal }).catch(error => {
        if (error instanceof MediaServerError && error.code === 'network') return null
        throw error
      })
      if (answer) {
        const { status, body } = read(answer)
        const isReady = status === 200 && body.status === 'ready' && typeof body.ciphertext === 'string'
        if (isReady && !signal?.aborted) return openRelayLogin(handoff.secretKey, id, String(body.ciphertext))
        if (!isReady) refuseUnlessPending(status, body)
      }
      if (signal?.aborted) break
      await wait(answer?.status === 429 ? (advisedPause(read(answer).body) ?? POLL_PAUSE_MS) : POLL_PAUSE_MS)
    }
    throw new MediaServerError('unavailable', 'stopped')
  }

  return {
    async start() {
      for (const [id, { until }] of pending) if (elapsed() >= until) forget(id)
      const secretKey = keyOf(await random())
      const { status, body, serverTime } = read(await call(PATH, { method: 'POST', body: {} }))
      const localTime = now()
      refuseUnlessStarted(status, body)
      const { id, url } = body
      if (typeof id !== 'string' || !RELAY_ID.test(id) || typeof url !== 'string') throw unavailable()
      const expiresAt = numberOf(body.expiresAt) ?? localTime + LIFETIME_MS
      // The wall clock only tells how long the slot lasts. The wait itself must survive its correction.
      const lifetimeMs = localDeadline(expiresAt, serverTime, localTime) - localTime
      pending.set(id, { secretKey, until: elapsed() + lifetimeMs + GRACE_MS })
      return { id, url: `${url}#${id}.${base64url(relayPublicKey(secretKey))}`, expiresAt }
    },

    async collect(id, signal) {
      const handoff = pending.get(id)
      if (!handoff) throw new MediaServerError('unavailable', 'authorization-expired')
      return awaitLogin(id, handoff, signal).finally(() => forget(id))
    },

    cancel(id) {
      forget(id)
      // The slot runs out by itself if nobody hears this.
      if (RELAY_ID.test(id)) call(slotPath(id), { method: 'DELETE' }).catch(() => {})
    },
  }
}

/** The hand-off as every screen uses it: through the phone's login to a signed-in server. */
export function handoffThrough(
  relay: MediaRelay,
  signIn: MediaClient['signIn'],
): Pick<MediaClient, 'startHandoff' | 'waitForHandoff' | 'cancelHandoff'> {
  return {
    startHandoff: () => relay.start(),
    async waitForHandoff(id, signal) {
      const login = await relay.collect(id, signal)
      if (signal?.aborted) throw new MediaServerError('unavailable', 'stopped')
      return signIn({ ...login, name: serverHost(login.baseUrl) ?? login.baseUrl.trim() })
    },
    cancelHandoff: id => relay.cancel(id),
  }
}

/** When a slot runs out on the TV's clock. Its remaining time is measured on the server's where that is known. */
export function localDeadline(expiresAt: number, serverTime: number | undefined, now: number): number {
  const remainingMs = expiresAt - (serverTime ?? now)
  return now + (remainingMs > 0 ? Math.min(remainingMs, LIFETIME_MS) : LIFETIME_MS)
}

const RELAY_ID = /^[\w-]{16,64}$/

const slotPath = (id: string) => `${PATH}/${encodeURIComponent(id)}`

const unavailable = () => new MediaServerError('unavailable', 'handoff-unavailable')

const read = ({ body, ...answer }: DeviceCallAnswer) => ({ ...answer, body: recordOf(body) })

function keyOf(hex: string): Uint8Array {
  if (!/^[0-9a-f]{64}$/i.test(hex)) throw unavailable()
  return hexToBytes(hex)
}

function advisedPause({ retryAfterMs }: Record<string, unknown>): number | undefined {
  const advised = positiveOf(retryAfterMs)
  return advised && Math.min(advised, LONGEST_PAUSE_MS)
}

function refuseUnlessStarted(status: number, body: Record<string, unknown>): void {
  if (status === 201) return
  if (status === 429) throw new MediaServerError('unavailable', 'slow-down', advisedPause(body) ?? REFUSED_PAUSE_MS)
  if (status === 403 && body.error === 'rejected') throw new MediaServerError('unavailable', 'handoff-no-account')
  if (status === 401 || status === 403 || status === 404) throw new MediaServerError('reconnect', 'unauthenticated')
  throw unavailable()
}

function refuseUnlessPending(status: number, body: Record<string, unknown>): void {
  if (status === 429 || (status === 200 && body.status === 'pending')) return
  if (status === 404 || status === 410) throw new MediaServerError('unavailable', 'authorization-expired')
  if (status === 401 || status === 403) throw new MediaServerError('reconnect', 'unauthenticated')
  throw unavailable()
}
