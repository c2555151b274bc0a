// Televisions on their way into the household, in it, and out again.

import { createHash, randomUUID, timingSafeEqual } from 'node:crypto'
import type { Bootstrap, DeviceCode, PairingSession } from '../src/device/client'
import { favoriteSourceKey } from '../src/household/favorites'
import type { Source } from '../src/live/records'
import { drawCode } from './codes'
import type { Household, ShownCode, Television } from './household'
import { Refusal } from './refusal'
import { createTries } from './tries'
import { profileOf } from './viewers'

/**
 * Pair, link and claim codes all live ten minutes, since showCode makes every one of them.
 */
const CODE_LIFETIME_MS = 10 * 60_000
/** A television still asks under its old id for a while after its code ran out. */
const WAITING_KEPT_MS = 60 * 60_000
const SETUP_CODE_LIFETIME_MS = 30 * 24 * 60 * 60_000
const PROVIDER_ID = 'kavri-demo'

export type Televisions = ReturnType<typeof createTelevisions>

export function createTelevisions({ state, save, now }: Household) {
  // Kept in this closure and not in state, so save doesn't store it. Its thirty days count from
  // the moment createTelevisions is called, and usedBy takes the id of the television that redeems
  // it.
  const setup = { code: drawCode(8), expiresAt: now() + SETUP_CODE_LIFETIME_MS, usedBy: '' }
  // Both counters are shared by all televisions, as check and note are called without an id.
  const sessions = createTries(30, 60_000, now)
  const wrongSetupCodes = createTries(5, 60_000, now)

  /** The television that sent this secret. An id alone proves nothing: it travels in addresses. */
  function known(id: string, secret: string | undefined): Television {
    // An unknown id, a missing secret and a wrong one all end in the same refusal, so the answer
    // doesn't tell which it was. Only the hash of a secret is stored.
    const television = state.televisions.find(one => one.id === id)
    if (!television || secret === undefined || !sameText(sha256(secret), television.secretHash)) {
      throw new Refusal('unknown-device')
    }
    return television
  }

  // Waiting and revoked televisions prove themselves like any other but are turned away here.
  function active(id: string, secret: string | undefined): Television {
    const television = known(id, secret)
    if (television.standing !== 'active') throw new Refusal('rejected')
    return television
  }

  function showCode(televisionId: string, purpose: ShownCode['purpose']): DeviceCode {
    const code = drawCode(6)
    const expiresAt = now() + CODE_LIFETIME_MS
    // A new code replaces the television's earlier one for the same purpose. Asking twice for a
    // link code leaves only the second good, while a claim code beside it stays.
    const others = state.codes.filter(one => one.televisionId !== televisionId || one.purpose !== purpose)
    state.codes = [...others, { code, purpose, televisionId, expiresAt }]
    // Also stores what callers changed just before: openSession's new record and linkCode's new
    // hash have no save of their own.
    save()
    return { code, expiresAt }
  }

  // Doesn't save; whoever calls it does so afterwards.
  function dropCodes(television: Television): void {
    state.codes = state.codes.filter(code => code.televisionId !== television.id)
  }

  // Runs when a session is opened and leaves the saving to showCode. Active and revoked
  // televisions stay, however old.
  function dropStale(): void {
    state.codes = state.codes.filter(code => now() < code.expiresAt)
    // The hour counts from addedAt, so a television whose first code ran out after ten minutes is
    // still known for another fifty.
    state.televisions = state.televisions.filter(
      television => television.standing !== 'waiting' || now() < television.addedAt + WAITING_KEPT_MS,
    )
  }

  function listed(): readonly Television[] {
    return state.televisions.filter(television => television.standing === 'active')
  }

  return {
    /** A provider's code for the demo source: works once. */
    setupCode: setup.code,
    active,

    // What televisions ask for.

    openSession(secretHash: unknown): PairingSession {
      // Checked before the counter, so that a malformed hash doesn't use up one of the shared
      // tries.
      if (!isSha256(secretHash)) throw new Refusal('rejected')
      sessions.check()
      sessions.note()
      dropStale()
      const television: Television = {
        id: randomUUID(),
        name: 'Television',
        secretHash,
        standing: 'waiting',
        owner: 'household',
        linked: false,
        sources: [],
        addedAt: now(),
      }
      // Has to be in state before showCode saves.
      state.televisions.push(television)
      return { deviceId: television.id, ...showCode(television.id, 'pair') }
    },

    redeemSetupCode(id: string, secret: string | undefined, code: unknown, secretHash: unknown): void {
      const television = known(id, secret)
      // Comes after known, so only a television with the right secret reaches this shared counter,
      // and only wrong codes are noted.
      wrongSetupCodes.check()
      if (code !== setup.code) {
        wrongSetupCodes.note()
        throw new Refusal('unknown-code')
      }
      // The answer to the first try may have been lost on its way.
      if (setup.usedBy === id) return
      // The order matters: a repeat by the same television has returned already, even past the
      // expiry, and a code used by another is "used" rather than "expired".
      if (setup.usedBy) throw new Refusal('used')
      if (now() >= setup.expiresAt) throw new Refusal('expired')
      if (television.standing !== 'waiting') throw new Refusal('already-claimed')
      setup.usedBy = id
      // From here on only the new secret is accepted. A hash that isn't well formed is passed
      // over, and the old secret stays good.
      if (isSha256(secretHash)) television.secretHash = secretHash
      // linked stays false, so that a household can still link the television with a link code.
      Object.assign(television, { standing: 'active', owner: 'provider', sources: [{ kind: 'demo' }] })
      dropCodes(television)
      save()
    },

    linkCode(id: string, secret: string | undefined, secretHash: unknown): DeviceCode {
      const television = active(id, secret)
      // Nothing to link twice; the television reads the refusal as "linked".
      if (television.linked || !isSha256(secretHash)) throw new Refusal('rejected')
      // The new secret counts at once, before anyone has entered the code.
      television.secretHash = secretHash
      return showCode(id, 'link')
    },

    claimCode(id: string, secret: string | undefined): DeviceCode {
      const television = active(id, secret)
      // Linking comes before claiming. Once accept has handed the television to the household,
      // this refuses further claims.
      if (television.owner !== 'provider' || !television.linked) throw new Refusal('rejected')
      return showCode(id, 'claim')
    },

    unlink(id: string, secret: string | undefined): void {
      // Not active: a waiting or revoked television may remove itself too. Afterwards its id is
      // unknown.
      const television = known(id, secret)
      state.televisions = state.televisions.filter(one => one !== television)
      dropCodes(television)
      save()
    },

    bootstrap(id: string, secret: string | undefined): Bootstrap {
      const television = known(id, secret)
      if (television.standing === 'revoked') return { status: 'revoked' }
      if (television.standing === 'waiting') return { status: 'unpaired' }
      const own = television.owner === 'household'
      return {
        status: 'active',
        branding: state.branding,
        profiles: state.viewers.map(profileOf),
        assignedSources: television.sources,
        account: own ? { id: state.accountId } : null,
        owner: own ? { kind: 'account', id: state.accountId } : { kind: 'organization', id: PROVIDER_ID },
        secretLinked: television.linked,
      }
    },

    // What people do at the site.

    listed,

    byId(id: string): Television | undefined {
      // Waiting and revoked televisions aren't found, which accept relies on.
      return listed().find(television => television.id === id)
    },

    shown(code: string): ShownCode | undefined {
      // Expired codes can linger in state until the next session is opened, so the time is tested
      // here as well.
      return state.codes.find(one => one.code === code && now() < one.expiresAt)
    },

    /** Answers whether the code was still good. */
    pair(code: string, name: string, source: Source): boolean {
      // Goes through this, so pair and accept must be called on the returned object, not taken off
      // it.
      const shown = this.shown(code)
      const television = state.televisions.find(one => one.id === shown?.televisionId)
      // The optional chaining lets one test cover an unknown code, a code for another purpose and
      // a television that is gone.
      if (shown?.purpose !== 'pair' || television?.standing !== 'waiting') return false
      // The owner remains the household, as openSession set it.
      Object.assign(television, { standing: 'active', linked: true, name, sources: [source] })
      dropCodes(television)
      save()
      return true
    },

    /** Links the television of a link code, or takes over the one of a claim code. */
    accept(code: string): Television | undefined {
      const shown = this.shown(code)
      // A pair code belongs to a waiting television, which byId doesn't find, so only link and
      // claim codes get further.
      const television = shown && this.byId(shown.televisionId)
      if (!television) return undefined
      if (shown.purpose === 'claim') television.owner = 'household'
      else television.linked = true
      // Removes this one code; a code for the other purpose stays good.
      state.codes = state.codes.filter(one => one !== shown)
      save()
      return television
    },

    rename(television: Television, name: string): void {
      television.name = name
      save()
    },

    /** One that it has already, entered again, brings a new password. */
    addSource(television: Television, source: Source): void {
      // A source with the same key is replaced where it stands, so the order is kept; a new one
      // goes to the end.
      const key = favoriteSourceKey(source)
      const isSame = (other: Source) => favoriteSourceKey(other) === key
      const { sources } = television
      television.sources = sources.some(isSame)
        ? sources.map(other => (isSame(other) ? source : other))
        : [...sources, source]
      save()
    },

    removeSource(television: Television, source: Source): void {
      // Compares by identity: the caller must pass the very object from television.sources, as an
      // equal copy removes nothing.
      television.sources = television.sources.filter(other => other !== source)
      save()
    },

    revoke(television: Television): void {
      // The record stays, so that the television hears why it stopped even after months in a cupboard.
      Object.assign(television, { standing: 'revoked', sources: [] })
      dropCodes(television)
      save()
    },
  }
}

export function isSha256(value: unknown): value is string {
  // Lower case only, as digest('hex') writes it; the same hash in capitals would never match.
  return typeof value === 'string' && /^[0-9a-f]{64}$/.test(value)
}

function sha256(text: string): string {
  return createHash('sha256').update(text).digest('hex')
}

function sameText(one: string, other: string): boolean {
  // timingSafeEqual throws when the lengths differ, so they are compared first. Both texts are
  // hex, where one character is one byte.
  return one.length === other.length && timingSafeEqual(Buffer.from(one), Buffer.from(other))
}
