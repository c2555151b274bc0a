// The films of a very large provider as a loaded catalogue lists them.

import type { Category, Playable } from '../../src/live/records'
import { filmRow } from '../../test/servers/providerData'

/**
 * Films are dealt out in turn: with 100 categories, number 7 holds films 7, 107, 207 and so on.
 * Categories 24, 49, 74 and 99 are the adult ones. With no films, the names and marks remain with
 * empty lists.
 */
export function filmCategories(films: number, categories = 100): Category<Playable>[] {
  const genres = ['Action', 'Comedy', 'Drama', 'Kids', 'Horror', 'Documentary', 'Christmas', 'New']
  const made = Array.from(
    { length: categories },
    (_, i): Category<Playable> => ({
      name: `${genres[i % genres.length]} Films ${i}`,
      items: [],
      ...(i % 25 === 24 && { adult: true as const }),
    }),
  )
  for (let i = 0; i < films; i++) made[i % categories]?.items.push(film(i))
  return made
}

/**
 * An empty year leaves the field out instead of making it 0. "Action, Drama" is split into two
 * genres without the blanks, and 5400 seconds become 90 minutes.
 */
export function film(index: number): Playable {
  const row = filmRow(index, 'http://provider.example:8080/art')
  return {
    id: String(row.stream_id),
    name: row.name,
    descriptor: { url: `http://provider.example:8080/movie/user/password/${row.stream_id}.mp4` },
    artworkUrl: row.stream_icon,
    metadata: {
      ...(row.year && { year: Number(row.year) }),
      overview: row.plot,
      genres: row.genre.split(/ *[,/|] */),
      backdropUrl: row.backdrop_path[0] ?? '',
      runtimeMinutes: Math.round(row.duration_secs / 60),
    },
  }
}
