// The TV's one way to the control plane: pairing, its configuration, viewer profiles and category controls.
// It keeps no state, sets no time limit and never retries; the pairing loop decides when to ask again.

import type { Source } from '../live/records'
import { recordOf } from '../platform/read'
import { isOneOf } from '../platform/stores/shapes'
import { ControlPlaneError, isNamedKind } from './errors'
import type { DeviceSecretStore } from './secretStore'

export const PROFILE_COLOURS = ['sage', 'ocean', 'plum', 'sand', 'slate', 'rose'] as const
export type ProfileColour = (typeof PROFILE_COLOURS)[number]

/** Someone of the household who watches on this TV. */
export type Profile = {
  id: string
  name: string
  /** Without one the avatar takes a tint from the name. */
  colour?: ProfileColour | null
  kids: boolean
  pinSet: boolean
  /** "open" (also when absent) asks the PIN on switching to the profile, "locked" only for locked content. */
  pinAsk?: 'open' | 'locked'
}

export type NewProfile = { name: string; colour: ProfileColour | null; kids: boolean; pin?: string }
export type ProfileChanges = { name?: string; colour?: ProfileColour | null; pinAsk?: 'open' | 'locked' }

/** The operator's look as the server keeps it. Its readers check each field. */
export type Branding = {
  name?: string
  logoUrl?: string | null
  color?: string
  secondaryColor?: string
  themeMode?: string
  fontSet?: string
  iconPreset?: string
  menu?: unknown
}

export type AppUpdate = { versionCode: number; versionName: string; url: string; sha256: string; notes: string }

export type ActiveBootstrap = {
  status: 'active'
  branding: Branding
  profiles: Profile[]
  assignedSources: Source[]
  account?: { id: string } | null
  owner?: { kind: 'account' | 'organization'; id: string }
  /** The device secret was linked to an account with a link code. */
  secretLinked?: boolean
  appUpdate?: AppUpdate
}

/**
 * The TV's configuration. Only an active TV has any. A newer server may send a status that isn't listed here: it arrives
 * as it came and means that the TV may not play, so ask for the statuses that may and never list those that may not.
 */
export type Bootstrap = ActiveBootstrap | { status: 'unpaired' | 'revoked' }

/** A short-lived code to type on the site. `expiresAt` is on the server's clock, and so is `serverTime`. */
export type DeviceCode = { code: string; expiresAt: number; serverTime?: number }

export type PairingSession = DeviceCode & { deviceId: string }

export type InstalledApp = { app: string; version: number }

/** A household's category controls, sealed before they leave the TV. */
export type SealedControls = { lookupId: string; version: number; ciphertext: string }

export type DeviceClient = {
  createSession(): Promise<PairingSession>
  redeemSetupCode(deviceId: string, code: string): Promise<unknown>
  requestSecretCode(deviceId: string): Promise<DeviceCode>
  requestClaimCode(deviceId: string): Promise<DeviceCode>
  unlink(deviceId: string): Promise<unknown>
  bootstrap(deviceId: string, installed?: InstalledApp): Promise<Bootstrap>
  saveProfile(deviceId: string, profile: NewProfile): Promise<Profile>
  editProfile(deviceId: string, profileId: string, changes: ProfileChanges): Promise<Profile>
  setFirstPin(deviceId: string, profileId: string, pin: string): Promise<void>
  getCategoryControls(deviceId: string, lookupIds: readonly string[]): Promise<SealedControls[]>
  putCategoryControls(
    deviceId: string,
    lookupId: string,
    payload: { version: number; ciphertext: string },
  ): Promise<unknown>
  checkProfilePin(profileId: string, pin: string, deviceId?: string): Promise<boolean>
}

type Call = { method?: 'POST' | 'PUT'; headers?: Record<string, string>; body?: object }

/** `baseUrl` is the control plane's origin, without a trailing slash. */
export function createDeviceClient(baseUrl: string, { secrets }: { secrets?: DeviceSecretStore } = {}): DeviceClient {
  async function send(path: string, { method, headers, body }: Call): Promise<Response> {
    const type = body && { 'content-type': 'application/json' }
    return fetch(`${baseUrl}${path}`, {
      method: method ?? 'GET',
      headers: { ...headers, ...type },
      ...(body && { body: JSON.stringify(body) }),
    })
  }

  // Each caller names the answer it expects: the protocol is ours on both ends.
  async function request<Answer>(path: string, call: Call = {}, needed?: keyof Answer & string): Promise<Answer> {
    return (await readAnswer(await send(path, call), needed)) as Answer
  }

  async function requestCode<Code extends DeviceCode>(path: string, call: Call): Promise<Code> {
    const response = await send(path, call)
    const answer = (await readAnswer(response, 'code')) as Code
    const serverTime = Date.parse(response.headers.get('date') ?? '')
    return Number.isNaN(serverTime) ? answer : { ...answer, serverTime }
  }

  async function secretHeader(): Promise<Record<string, string>> {
    return secrets ? { 'X-Device-Secret': await secrets.secret() } : {}
  }

  async function secretHash(): Promise<{ secretHash?: string }> {
    return secrets ? { secretHash: await secrets.secretHash() } : {}
  }

  return {
    async createSession() {
      return requestCode('/pairing/sessions', { method: 'POST', body: await secretHash() })
    },

    async redeemSetupCode(deviceId, code) {
      const body = { code, ...(await secretHash()) }
      return request(`${devicePath(deviceId)}/setup-code`, { method: 'POST', headers: await secretHeader(), body })
    },

    async requestSecretCode(deviceId) {
      if (!secrets) throw new ControlPlaneError('rejected', NO_SECRET)
      const body = await secretHash()
      return requestCode(`${devicePath(deviceId)}/secret`, { method: 'POST', headers: await secretHeader(), body })
    },

    async requestClaimCode(deviceId) {
      if (!secrets) throw new ControlPlaneError('unknown-device', NO_SECRET)
      return requestCode(`${devicePath(deviceId)}/claim-code`, { method: 'POST', headers: await secretHeader() })
    },

    async unlink(deviceId) {
      return request(`${devicePath(deviceId)}/unlink`, { method: 'POST', headers: await secretHeader() })
    },

    async bootstrap(deviceId, installed) {
      const query = installed ? `?app=${encodeURIComponent(installed.app)}&version=${installed.version}` : ''
      const path = `${devicePath(deviceId)}/bootstrap${query}`
      const answer = await request<Bootstrap>(path, { headers: await secretHeader() }, 'status')
      return answer.status === 'active' ? withAbsoluteAddresses(answer, baseUrl) : answer
    },

    async saveProfile(deviceId, profile) {
      const headers = await secretHeader()
      return request<Profile>(`${devicePath(deviceId)}/profiles`, { method: 'POST', headers, body: profile }, 'id')
    },

    async editProfile(deviceId, profileId, changes) {
      const path = `${devicePath(deviceId)}/profiles/${encodeURIComponent(profileId)}`
      return request<Profile>(path, { method: 'POST', headers: await secretHeader(), body: changes }, 'id')
    },

    async setFirstPin(deviceId, profileId, pin) {
      const path = `${devicePath(deviceId)}/profiles/${encodeURIComponent(profileId)}/pin`
      await request(path, { method: 'POST', headers: await secretHeader(), body: { pin } })
    },

    async getCategoryControls(deviceId, lookupIds) {
      const ids = lookupIds.map(encodeURIComponent).join(',')
      const path = `${devicePath(deviceId)}/category-controls?ids=${ids}`
      const answer = await request<{ controls: SealedControls[] }>(path, { headers: await secretHeader() })
      return answer.controls
    },

    async putCategoryControls(deviceId, lookupId, payload) {
      const path = `${devicePath(deviceId)}/category-controls/${encodeURIComponent(lookupId)}`
      return request(path, { method: 'PUT', headers: await secretHeader(), body: payload })
    },

    async checkProfilePin(profileId, pin, deviceId) {
      const headers = deviceId === undefined ? {} : { 'X-Device-Id': deviceId, ...(await secretHeader()) }
      const path = `/profiles/${encodeURIComponent(profileId)}/check`
      const answer = await request<{ match: boolean }>(path, { method: 'POST', headers, body: { pin } }, 'match')
      return answer.match
    },
  }
}

const NO_SECRET = 'This TV has no Device secret.'

function devicePath(deviceId: string): string {
  return `/devices/${encodeURIComponent(deviceId)}`
}

/** `needed` names the field without which a success says nothing. */
async function readAnswer(response: Response, needed?: string): Promise<unknown> {
  if (response.status === 204) return undefined
  const text = await response.text()
  const body = parsedRecord(text)
  if (response.status >= 200 && response.status < 300) {
    const isUsable = needed === undefined ? !isPage(text) : isOneOf(['string', 'boolean'], typeof body[needed])
    if (isUsable) return body
    // A maintenance page, sent as a success. Taken for a configuration, it would stop what the household watches.
    throw new ControlPlaneError('unavailable', undefined, { status: response.status })
  }
  const kind = isNamedKind(body.error) ? body.error : nothingUsable(response.status) ? 'unavailable' : 'rejected'
  const waits = kind === 'slow-down' && typeof body.retryAfterMs === 'number'
  throw new ControlPlaneError(kind, undefined, {
    status: response.status,
    ...(waits && { retryAfterMs: body.retryAfterMs as number }),
  })
}

function isPage(text: string): boolean {
  return text.trimStart().startsWith('<')
}

function nothingUsable(status: number): boolean {
  return status >= 500 || status === 408 || status === 429
}

// A proxy's page or a cut-off answer counts as a record without fields, so that the status alone decides.
function parsedRecord(text: string): Record<string, unknown> {
  try {
    return recordOf(JSON.parse(text))
  } catch {
    return {}
  }
}

function withAbsoluteAddresses(bootstrap: ActiveBootstrap, baseUrl: string): ActiveBootstrap {
  const origin = baseUrl.replace(/\/+$/, '')
  const absolute = (address: string) => (address.startsWith('/') ? origin + address : address)
  const { branding, appUpdate } = bootstrap
  // An operator may send anything, and a look is no reason to keep a television from starting.
  const logoUrl: unknown = branding?.logoUrl
  return {
    ...bootstrap,
    ...(typeof logoUrl === 'string' && { branding: { ...branding, logoUrl: absolute(logoUrl) } }),
    ...(appUpdate && { appUpdate: { ...appUpdate, url: absolute(appUpdate.url) } }),
  }
}
