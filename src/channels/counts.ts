import type { ChannelContent, Lineup } from './lineup'

/** The wish for so many series and so many film channels that a channel counts towards. */
export function channelCategory({ kinds }: ChannelContent): 'movie' | 'series' {
  return kinds?.length === 1 && kinds[0] === 'movie' ? 'movie' : 'series'
}

/** How many channels of each category the lineup aims at. Both counts are set together or not at all. */
export function channelCounts({
  count,
  seriesCount,
  movieCount,
}: Pick<Lineup, 'count' | 'seriesCount' | 'movieCount'>): { series: number; movie: number } {
  if (seriesCount !== undefined && movieCount !== undefined) return { series: seriesCount, movie: movieCount }
  const movie = Math.max(10, Math.floor(count / 20) * 10)
  return { series: Math.max(10, Math.round((count - movie) / 10) * 10), movie }
}
