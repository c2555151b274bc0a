// The calls that televisions make, as the device client sends them.

import type { createCategoryControls } from './categoryControls'
import { REFUSAL_STATUS, Refusal } from './refusal'
import type { Releases } from './release'
import type { Televisions } from './televisions'
import type { Viewers } from './viewers'
import { type Call, pathValues, readText, sendJson } from './web'

/**
 * 1,048,576 bytes, passed to readText as the limit for each request body that reaches this file.
 */
const MAX_BODY_BYTES = 1024 * 1024

export type DeviceServices = {
  televisions: Televisions
  viewers: Viewers
  controls: ReturnType<typeof createCategoryControls>
  releases: Pick<Releases, 'offerFor'>
}

/**
 * A handler gets its input in this one shape. Nothing in body has been checked beyond being an
 * object, so handlers pass its fields on as unknown and the services have to judge them.
 */
type Asked = {
  /** What the path names, in its order. */
  values: string[]
  secret: string | undefined
  /**
   * Read from a header. Only the PIN check uses it, since its path names a viewer and not a
   * television.
   */
  deviceId: string | undefined
  query: URLSearchParams
  body: Record<string, unknown>
}

/** Answers undefined where there is nothing to say. */
type Answer = (asked: Asked) => unknown

export function createDeviceCalls({ televisions, viewers, controls, releases }: DeviceServices) {
  // Each line is a method, one blank and a path pattern; answer() splits it at the blank. The
  // first line that fits is the one that replies.
  const calls: [line: string, answer: Answer][] = [
    ['POST /pairing/sessions', ({ body }) => televisions.openSession(body.secretHash)],
    [
      'POST /devices/:id/setup-code',
      ({ values: [id = ''], secret, body }) => televisions.redeemSetupCode(id, secret, body.code, body.secretHash),
    ],
    [
      'POST /devices/:id/secret',
      ({ values: [id = ''], secret, body }) => televisions.linkCode(id, secret, body.secretHash),
    ],
    ['POST /devices/:id/claim-code', ({ values: [id = ''], secret }) => televisions.claimCode(id, secret)],
    ['POST /devices/:id/unlink', ({ values: [id = ''], secret }) => televisions.unlink(id, secret)],
    [
      'GET /devices/:id/bootstrap',
      async ({ values: [id = ''], secret, query }) => {
        // This comes before the offer, so a television that is refused here causes no look at the
        // release. Without an offer the spread adds nothing, and the key appUpdate is absent
        // rather than null.
        const bootstrap = televisions.bootstrap(id, secret)
        const appUpdate = bootstrap.status === 'active' ? await releases.offerFor(query) : undefined
        return { ...bootstrap, ...(appUpdate && { appUpdate }) }
      },
    ],
    [
      'POST /devices/:id/profiles',
      ({ values: [id = ''], secret, body }) => {
        // Called for its refusal alone, as the result goes unused. It has to stand before the
        // change, or a stranger's call would already have altered the viewers.
        televisions.active(id, secret)
        return viewers.add(body)
      },
    ],
    [
      'POST /devices/:id/profiles/:viewer',
      ({ values: [id = '', viewer = ''], secret, body }) => {
        televisions.active(id, secret)
        return viewers.edit(viewer, body)
      },
    ],
    [
      'POST /devices/:id/profiles/:viewer/pin',
      ({ values: [id = '', viewer = ''], secret, body }) => {
        televisions.active(id, secret)
        // Nothing is returned, so the television gets a 204 without a body.
        viewers.setFirstPin(viewer, body.pin)
      },
    ],
    [
      'GET /devices/:id/category-controls',
      ({ values: [id = ''], secret, query }) => ({
        controls: controls.get(televisions.active(id, secret), (query.get('ids') ?? '').split(',')),
      }),
    ],
    [
      'PUT /devices/:id/category-controls/:lookup',
      ({ values: [id = '', lookupId = ''], secret, body }) =>
        controls.put(televisions.active(id, secret), lookupId, body),
    ],
    [
      'POST /profiles/:viewer/check',
      ({ values: [viewer = ''], secret, deviceId = '', body }) => {
        televisions.active(deviceId, secret)
        // A wrong PIN is an ordinary 200 with match false; only a refusal thrown by checkPin
        // becomes an error status.
        return { match: viewers.checkPin(viewer, body.pin) }
      },
    ],
  ]

  /** Answers whether the call was a television's. */
  return async function answer({ method, path, query, request, response }: Call): Promise<boolean> {
    for (const [line, reply] of calls) {
      const [wantedMethod = '', pattern = ''] = line.split(' ')
      const values = wantedMethod === method ? pathValues(pattern, path) : undefined
      // A pattern without placeholders may yield an empty list. That is still truthy, so it counts
      // as a match.
      if (!values) continue
      try {
        // Read inside the try, so that a refused body is answered in the same JSON form as a
        // refusal by a service.
        const body = await readRecord(request)
        const secret = header(request.headers['x-device-secret'])
        const deviceId = header(request.headers['x-device-id'])
        const result = await reply({ values, secret, deviceId, query, body })
        if (result === undefined) response.writeHead(204).end()
        else sendJson(response, 200, result)
      } catch (error) {
        // Anything but a Refusal goes up to the caller in main.ts, which logs it and answers 500.
        if (!(error instanceof Refusal)) throw error
        const { kind, retryAfterMs } = error
        sendJson(response, REFUSAL_STATUS[kind], { error: kind, ...(retryAfterMs !== undefined && { retryAfterMs }) })
      }
      // True after a refusal as well: the response is already written, and the caller must not
      // hand the call on to the site.
      return true
    }
    return false
  }
}

async function readRecord(request: Call['request']): Promise<Record<string, unknown>> {
  const text = await readText(request, MAX_BODY_BYTES)
  // An absent body counts as an empty record, before the content type is looked at, so GET calls
  // and bare POST calls need no such header.
  if (!text) return {}
  // Any web page may send plain text here unasked; a browser sends JSON only where the server invites it.
  if (!request.headers['content-type']?.startsWith('application/json')) throw new Refusal('rejected')
  try {
    const value: unknown = JSON.parse(text)
    // typeof null is 'object' too, hence the second test. Text that doesn't parse and values such
    // as 5 or null all end at the throw below.
    if (typeof value === 'object' && value !== null) return value as Record<string, unknown>
  } catch {}
  throw new Refusal('rejected')
}

function header(value: string | string[] | undefined): string | undefined {
  return Array.isArray(value) ? value[0] : value
}
