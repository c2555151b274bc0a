// The generated shelves of a plain list of categories, for callers that have no view.

import type { Category, Playable, SeriesItem } from '../live/records'
import { type Answer, answerNow } from './answer'
import { memoryCatalogView } from './memoryView'
import type { Season, SeasonalTitle } from './seasons'
import { type BrowseShelf, heldShelves, viewFunShelves, viewGenreShelves, viewSeasonalShelves } from './shelves'
import type { CatalogView } from './view'

export const genreShelves = (movies: Category<Playable>[]) =>
  movieShelves(movies, view => viewGenreShelves(view, 'vod'))

export const genreSeriesShelves = (series: Category<SeriesItem>[]) =>
  seriesShelves(series, view => viewGenreShelves(view, 'series'))

/** `salt` gives each viewer others. */
export const funShelves = (movies: Category<Playable>[], date: Date, salt: string) =>
  movieShelves(movies, view => viewFunShelves(view, 'vod', date, salt))

export const funSeriesShelves = (series: Category<SeriesItem>[], date: Date, salt: string) =>
  seriesShelves(series, view => viewFunShelves(view, 'series', date, salt))

export const seasonalShelves = (movies: Category<Playable>[], season: Season, known?: readonly SeasonalTitle[]) =>
  movieShelves(movies, view => viewSeasonalShelves(view, 'vod', season, known))

export const seasonalSeriesShelves = (
  series: Category<SeriesItem>[],
  season: Season,
  known?: readonly SeasonalTitle[],
) => seriesShelves(series, view => viewSeasonalShelves(view, 'series', season, known))

type Build = (view: CatalogView) => Answer<BrowseShelf[]>

function movieShelves(vod: Category<Playable>[], build: Build) {
  return heldShelves('vod', known(build(memoryCatalogView({ live: [], vod, series: [] }))))
}

function seriesShelves(series: Category<SeriesItem>[], build: Build) {
  return heldShelves('series', known(build(memoryCatalogView({ live: [], vod: [], series }))))
}

function known(shelves: Answer<BrowseShelf[]>): BrowseShelf[] {
  return answerNow(shelves)?.value ?? []
}
