const streams = (count: number) => (count === 1 ? 'stream' : 'streams')

export function connectionLimitWords(name: string, used: number, limit: number): string {
  return `This source allows ${limit} ${streams(limit)} at a time (${used} active). Opening ${name} alongside your current ${streams(used)} may interrupt playback.`
}
