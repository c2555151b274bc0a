/*
 * Turns the answer to a series request into seasons of playable episodes. The body is parsed once,
 * then each season's rows go through episodeOf, which builds the address to play from and adds the
 * optional facts a row holds. A row without an id or a usable name is dropped, and a season left
 * with no episodes goes with it. An answer without a series name throws.
 */
import { artworkUri } from '../../ui/artworkUri'
import { parsedJson } from '../parsedJson'
import { type Episode, type Season, type SeriesDetail, SourceError } from '../records'
import { parseYoutubeId } from '../youtubeId'
import { asRow, idField, nameField, numberField, type Row, textField } from './fields'
import { episodeFacts } from './titleFacts'

/** The seasons in a series' answer; `folder` is what episodes play from. */
export function seriesDetailFromInfo(body: string, folder: string): SeriesDetail {
  const answer = parsedJson(body)
  if (answer === undefined) throw new SourceError('parse', 'Xtream series info was not JSON.')
  const series = asRow(answer)
  const episodes = series?.episodes
  // Panels send seasons 0, 1, 2 without a gap as a list, and all others under their numbers.
  const listed = Array.isArray(episodes) && episodes.length > 0 ? { ...episodes } : asRow(episodes)
  const info = asRow(series?.info)
  const name = nameField(info?.name)
  if (!listed || !name) throw new SourceError('parse', 'Xtream series info was not found.')
  // Season numbers come out in ascending order, whatever the order in the answer.
  const seasons = Object.entries(listed).flatMap(([key, episodes]): Season[] => {
    const season = Array.isArray(episodes) ? episodes.flatMap(item => episodeOf(asRow(item), folder) ?? []) : []
    // A season is named by its key. A list [a, b] was spread into { 0: a, 1: b }, so its seasons
    // are called 0 and 1.
    return season.length > 0 ? [{ name: key, episodes: season }] : []
  })
  const detail: SeriesDetail = { name, seasons }
  const trailerId = parseYoutubeId(info?.youtube_trailer)
  if (trailerId) detail.trailerId = trailerId
  return detail
}

function episodeOf(row: Row | undefined, folder: string): Episode | undefined {
  const id = idField(row?.id)
  const number = idField(row?.episode_num)
  // A row with no title but an episode_num of 4 is called Episode 4.
  const name = nameField(row?.title) ?? (number === undefined ? undefined : `Episode ${number}`)
  if (!row || id === undefined || name === undefined) return undefined
  const extension = textField(row.container_extension) ?? 'mp4'
  const episode: Episode = { id, name, descriptor: { url: `${folder}${id}.${extension}` } }
  const position = numberField(row.episode_num)
  // Only a whole number from 1 up is a position; 0 or 1.5 leaves the field unset but keeps the
  // episode.
  if (position !== undefined && position > 0 && Number.isInteger(position)) episode.episode = position
  const info = asRow(row.info)
  const artworkUrl = artworkUri(textField(info?.movie_image))
  if (artworkUrl) episode.artworkUrl = artworkUrl
  const metadata = info && episodeFacts(info)
  if (metadata) episode.metadata = metadata
  return episode
}
