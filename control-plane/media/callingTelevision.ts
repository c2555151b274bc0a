import type { Television } from '../household'
import { Refusal } from '../refusal'
import type { Televisions } from '../televisions'
import type { Call } from '../web'

/** Which television asks, by its headers; undefined for one that this household doesn't know or no longer has. */
export function callingTelevision({ request: { headers } }: Call, televisions: Televisions): Television | undefined {
  const id = headers['x-device-id']
  const secret = headers['x-device-secret']
  if (typeof id !== 'string' || typeof secret !== 'string') return undefined
  try {
    return televisions.active(id, secret)
  } catch (error) {
    if (error instanceof Refusal) return undefined
    throw error
  }
}
