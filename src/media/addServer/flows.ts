// The sign-ins that another device finishes. Each ends by itself once its signal has; what it would still have to say is
// then of no use.

import { MediaServerError, mediaErrorLine } from '../errors'
import type { ApprovedServer, MediaClient, MediaConnection } from '../records'
import type { Wait } from '../request'

type CodeFlow = { signal: AbortSignal; onCode(code: string): void }

/** Answers the approved account's servers, and the id that one of them is completed with; null when ended. */
export async function linkPlex(
  client: Pick<MediaClient, 'startPlexLink' | 'waitForApproval'>,
  { signal, onCode }: CodeFlow,
): Promise<{ id: string; servers: ApprovedServer[] } | null> {
  const { id, code } = await client.startPlexLink()
  if (signal.aborted) return null
  onCode(code)
  const { servers } = await client.waitForApproval(id, signal)
  return signal.aborted ? null : { id, servers }
}

export async function quickConnect(
  client: Pick<MediaClient, 'startQuickConnect' | 'waitForApproval' | 'complete'>,
  server: { baseUrl: string; name: string },
  { signal, onCode }: CodeFlow,
): Promise<MediaConnection | null> {
  const { id, code } = await client.startQuickConnect(server)
  if (signal.aborted) return null
  onCode(code)
  await client.waitForApproval(id, signal)
  if (signal.aborted) return null
  const connection = await client.complete(id)
  return signal.aborted ? null : connection
}

const PAUSE_MS = 60_000
/** A link that fails at once must not be asked for without a pause. */
const LEAST_PAUSE_MS = 3000

/** Failures to offer a link at all. The viewer reads them in the link's place. */
const NOTICE_CODES = ['handoff-unavailable', 'handoff-no-account', 'unauthenticated', 'slow-down', 'network']
/** Those that may pass. */
const PASSING_CODES = ['handoff-unavailable', 'slow-down', 'network']

type HandoffFlow = {
  signal: AbortSignal
  wait: Wait
  elapsed(): number
  /** null takes the link away. */
  onLink(url: string | null): void
  /** What is said in the link's place; null takes it away. */
  onNotice(line: string | null): void
  /** The phone sent a login that didn't work. */
  onFailed(error: unknown): void
}

type HandoffClient = Pick<MediaClient, 'startHandoff' | 'waitForHandoff' | 'cancelHandoff'>

/** Offers one link after another until a phone has sent a login that works. null when that won't happen. */
export async function phoneHandoff(client: HandoffClient, flow: HandoffFlow): Promise<MediaConnection | null> {
  const { signal, wait, elapsed } = flow
  for (;;) {
    const startedMs = elapsed()
    const { connection, pauseMs } = await offerLink(client, flow)
    if (signal.aborted) return null
    if (connection || pauseMs === undefined) return connection ?? null
    await waitUnlessEnded(Math.max(pauseMs, LEAST_PAUSE_MS - (elapsed() - startedMs)), signal, wait)
    if (signal.aborted) return null
  }
}

/** `pauseMs` is how long to wait before the next link, if there is to be one. */
async function offerLink(
  client: HandoffClient,
  flow: HandoffFlow,
): Promise<{ connection?: MediaConnection; pauseMs?: number }> {
  const { signal, onLink, onNotice } = flow
  let pending: string | null = null
  try {
    const { id, url } = await client.startHandoff()
    pending = id
    if (signal.aborted) return {}
    onNotice(null)
    onLink(url)
    const connection = await client.waitForHandoff(id, signal)
    pending = null
    return { connection }
  } catch (error) {
    if (signal.aborted) return {}
    const hadLink = pending !== null
    pending = null
    onLink(null)
    return pauseAfter(error, hadLink, flow)
  } finally {
    if (pending !== null) client.cancelHandoff(pending)
  }
}

function pauseAfter(error: unknown, hadLink: boolean, { onNotice, onFailed }: HandoffFlow): { pauseMs?: number } {
  const { code = '', retryAfterMs = PAUSE_MS } = error instanceof MediaServerError ? error : {}
  if (code === 'authorization-expired') return { pauseMs: 0 }
  if (!NOTICE_CODES.includes(code) && hadLink) {
    onFailed(error)
    return { pauseMs: 0 }
  }
  onNotice(mediaErrorLine(error))
  return PASSING_CODES.includes(code) ? { pauseMs: retryAfterMs } : {}
}

async function waitUnlessEnded(ms: number, signal: AbortSignal, wait: Wait): Promise<void> {
  if (ms <= 0) return
  let end = () => {}
  const ended = new Promise<void>(resolve => {
    end = resolve
  })
  signal.addEventListener('abort', end)
  await Promise.race([wait(ms), ended])
  signal.removeEventListener('abort', end)
}
