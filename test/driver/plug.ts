export type Running = { address: string; close(): Promise<void> }

/** A server that can be unplugged and comes back at the same address, as after a power cut. */
export type Plugged<Server extends Running = Running> = {
  readonly address: string
  readonly server: Server
  unplug(): Promise<void>
  plug(): Promise<void>
}

export async function plugIn<Server extends Running>(
  start: (port?: number) => Promise<Server>,
): Promise<Plugged<Server>> {
  let server = await start()
  let isOn = true
  const { address } = server
  return {
    address,
    get server() {
      return server
    },
    async unplug() {
      if (!isOn) return
      isOn = false
      await server.close()
    },
    async plug() {
      if (isOn) return
      server = await start(Number(new URL(address).port))
      isOn = true
    },
  }
}
