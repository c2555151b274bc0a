// How the television asks the control plane for what it knows of titles.

export type DeviceGetOptions = {
  baseUrl: string
  /** null while the TV is not paired. */
  deviceId(): Promise<string | null>
  deviceSecret?(): Promise<string | null>
  http?: (
    address: string,
    init: { headers: Record<string, string>; signal: AbortSignal },
  ) => Promise<{ status: number; json(): Promise<unknown> }>
}

/** `body` is an empty record where the answer is a failure or no record. */
export type DeviceAnswer = { ok: boolean; status: number; body: Record<string, unknown> }

/** Answers null while the TV is not paired: nobody is asked then. */
export function createDeviceGet({ baseUrl, deviceId, deviceSecret, http = fetch }: DeviceGetOptions) {
  const root = baseUrl.replace(/\/$/, '')
  return async (path: string, timeLimitMs: number): Promise<DeviceAnswer | null> => {
    const id = await deviceId()
    if (!id) return null
    const secret = await deviceSecret?.()
    const headers = { 'X-Device-Id': id, ...(secret && { 'X-Device-Secret': secret }) }
    const stop = new AbortController()
    const limit = setTimeout(() => stop.abort(), timeLimitMs)
    try {
      const answer = await http(`${root}${path}`, { headers, signal: stop.signal })
      const ok = answer.status >= 200 && answer.status < 300
      // Read within the limit too: a body can stall like an answer.
      return { ok, status: answer.status, body: ok ? record(await answer.json()) : {} }
    } finally {
      clearTimeout(limit)
    }
  }
}

export function record(value: unknown): Record<string, unknown> {
  return typeof value === 'object' && value !== null && !Array.isArray(value) ? (value as Record<string, unknown>) : {}
}
