// Passes a sealed login from a phone to the television that waits for it. Slots are kept in memory and soon forgotten.

import { randomBytes } from 'node:crypto'
import { Refusal } from '../refusal'
import type { Televisions } from '../televisions'
import { type Call, pathValues, readText, sendJson } from '../web'
import { callingTelevision } from './callingTelevision'

const LIFETIME_MS = 10 * 60_000
/** A television that comes and goes withdraws its slots, so that few are ever open. */
const MOST_SLOTS = 10
const MAX_LOGIN_BYTES = 8 * 1024

export const PHONE_PAGE = '/media-login'

type Slot = { televisionId: string; expiresAt: number; ciphertext?: string }

export function createMediaRelay({ televisions, now }: { televisions: Televisions; now(): number }) {
  const slots = new Map<string, Slot>()

  function dropStale(): void {
    for (const [id, { expiresAt }] of slots) if (now() >= expiresAt) slots.delete(id)
  }

  /** `site` is the address that phones reach. */
  function open(televisionId: string, site: string) {
    const own = [...slots.values()].filter(slot => slot.televisionId === televisionId)
    const [oldest] = own
    if (oldest && own.length >= MOST_SLOTS) throw new Refusal('slow-down', oldest.expiresAt - now())
    const id = randomBytes(24).toString('base64url')
    const expiresAt = now() + LIFETIME_MS
    slots.set(id, { televisionId, expiresAt })
    return { id, url: `${site}${PHONE_PAGE}`, expiresAt }
  }

  async function answerPhone({ request, response }: Call, id: string): Promise<void> {
    const text = await readText(request, MAX_LOGIN_BYTES)
    const slot = slots.get(id)
    const ciphertext = sealedIn(request.headers['content-type'], text)
    const status = !ciphertext ? 400 : !slot ? 404 : slot.ciphertext ? 409 : 204
    if (slot && status === 204) slot.ciphertext = ciphertext
    response.writeHead(status).end()
  }

  /** Answers whether the call was for the relay. */
  return async function answer(call: Call, site: string): Promise<boolean> {
    const { method, path, response } = call
    const [phoneSlot] = pathValues(`${PHONE_PAGE}/:id`, path) ?? []
    const [id] = pathValues('/api/media-relay/:id', path) ?? []
    if (path !== '/api/media-relay' && id === undefined && phoneSlot === undefined) return false
    dropStale()
    if (phoneSlot !== undefined) {
      if (method === 'POST') await answerPhone(call, phoneSlot)
      else response.writeHead(405).end()
      return true
    }
    const television = callingTelevision(call, televisions)
    if (!television) {
      sendJson(response, 401, { error: 'unknown-device' })
    } else if (id === undefined) {
      if (method !== 'POST') response.writeHead(405).end()
      // A provider's television has no household whose phone could log it in.
      else if (television.owner === 'provider') sendJson(response, 403, { error: 'rejected' })
      else sendOpened(call, () => open(television.id, site))
    } else {
      const slot = slots.get(id)
      if (slot?.televisionId !== television.id) sendJson(response, 404, { error: 'expired' })
      else if (method === 'DELETE') {
        slots.delete(id)
        sendJson(response, 200, {})
        // Asked again as long as it lasts: the answer may have been lost on its way.
      } else if (slot.ciphertext) sendJson(response, 200, { status: 'ready', ciphertext: slot.ciphertext })
      else sendJson(response, 200, { status: 'pending' })
    }
    return true
  }
}

function sendOpened({ response }: Call, open: () => object): void {
  try {
    sendJson(response, 201, open())
  } catch (error) {
    if (!(error instanceof Refusal)) throw error
    sendJson(response, 429, { error: error.kind, retryAfterMs: error.retryAfterMs })
  }
}

/** Foreign web pages can only send plain text here unasked. */
function sealedIn(type: string | undefined, text: string): string | undefined {
  if (!type?.startsWith('application/json')) return undefined
  try {
    const { ciphertext } = JSON.parse(text) as { ciphertext?: unknown }
    return typeof ciphertext === 'string' && /^[\w-]+$/.test(ciphertext) ? ciphertext : undefined
  } catch {
    return undefined
  }
}
