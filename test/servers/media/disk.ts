const disks = new Map<string, unknown>()

/** What a server keeps while it is unplugged. One that comes back at its own port finds everything as it was. */
export function diskOf<State>(name: string, port: number | undefined, make: () => State): State & object {
  const key = `${name}:${port}`
  const kept = port === undefined ? undefined : disks.get(key)
  return (kept ?? make()) as State & object
}

export function keepDisk(name: string, port: number, state: unknown): void {
  disks.set(`${name}:${port}`, state)
}
