// WebSocket as the device has it: any server, and headers as a third argument.

type DeviceOptions = { headers?: Record<string, string> }

/** `address` is the service's own, such as "ws://127.0.0.1:8100". */
export function createSocketClass(address: string, token: string, NativeSocket: typeof WebSocket) {
  return class AppSocket extends NativeSocket {
    readonly #url: string

    constructor(url: string | URL, protocols?: string | string[] | null, options?: DeviceOptions) {
      const asked = new URLSearchParams({ url: String(url) })
      for (const protocol of [protocols ?? []].flat()) asked.append('protocol', protocol)
      asked.set('headers', JSON.stringify(Object.entries(options?.headers ?? {})))
      super(`${address}/socket?${asked}`, ['kavri', token])
      this.#url = String(url)
    }

    override get url() {
      return this.#url
    }
  }
}
