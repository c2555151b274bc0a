/** How long a piece of work kept the processor busy. A busy machine makes it wait, but does not make it longer. */
export async function cpuMs(work: () => unknown): Promise<number> {
  const before = process.cpuUsage()
  await work()
  const { user, system } = process.cpuUsage(before)
  return (user + system) / 1000
}
