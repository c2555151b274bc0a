// What the viewer is told while My Channels are built.

export type BuiltChannel = { id: string; name: string; logo: string }

export type ChannelBuildState = {
  phase: 'libraries' | 'unavailable' | 'channels' | 'commercials' | 'schedule' | 'done'
  /** How many channels the lineup aims at. */
  count: number
  channels?: BuiltChannel[]
  /** How many of `channels` have a schedule. */
  scheduled?: number
  /** The media server that doesn't answer. */
  server?: string
  libraries?: { loaded: number; total: number; titles: number }
}

/**
 * The phases share one bar: libraries fill 0 to 0.3, channels stand at 0.3, commercials at 0.4,
 * and schedules run from 0.5 to 1. A server that doesn't answer puts the bar at 0.
 */
export function buildProgress(state: ChannelBuildState): { progress: number; caption: string } {
  const { channels = [], scheduled = 0, libraries } = state
  switch (state.phase) {
    case 'libraries': {
      const { loaded = 0, total = 0, titles = 0 } = libraries ?? {}
      // With no total yet the bar stays at 0, since 0 / 0 would give NaN.
      return {
        progress: rounded(total > 0 ? (0.3 * loaded) / total : 0),
        caption: titles > 0 ? `Reading ${grouped(titles)} titles` : 'Reading your libraries',
      }
    }
    case 'unavailable': {
      const server = state.server ?? 'A media server'
      return { progress: 0, caption: `${server} didn't answer. Your channels build when it's back.` }
    }
    case 'channels':
      return { progress: 0.3, caption: 'Building channels' }
    case 'commercials':
      return { progress: 0.4, caption: 'Loading commercials' }
    case 'schedule': {
      const all = channels.length
      return {
        progress: rounded(all > 0 ? 0.5 + (0.5 * scheduled) / all : 0.5),
        caption: scheduled > 0 && all > 0 ? `Scheduling three days · ${scheduled} of ${all}` : 'Scheduling three days',
      }
    }
    case 'done': {
      const count = counted(channels.length)
      // Only a lineup that reaches its aim is called ready. With 37 of 50 the caption says what
      // the libraries could fill.
      return {
        progress: 1,
        caption: channels.length >= state.count ? `${count} ready` : `Your libraries fill ${count}`,
      }
    }
  }
}

/**
 * Three decimals drop floating point noise, so 0.3 * 3 / 4 comes out as 0.225.
 */
const rounded = (fraction: number) => Math.round(fraction * 1000) / 1000

/**
 * A comma goes wherever a multiple of three digits is left; \B keeps it off the front, so 123456
 * becomes 123,456.
 */
const grouped = (count: number) => String(count).replace(/\B(?=(\d{3})+$)/g, ',')

function counted(channels: number): string {
  if (channels === 0) return 'no channels yet'
  return channels === 1 ? '1 channel' : `${channels} channels`
}
