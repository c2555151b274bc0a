/*
 * Checks which picture playingFavorite keeps for a series episode that has both a still and a
 * poster.
 */
import { expect, test } from 'vitest'
import { memoryCatalogView } from '../catalog/memoryView'
import type { PlayItem } from '../playback/playItem'
import { playingFavorite } from './playingFavorite'

test('the heart of an episode keeps the poster of its show, not the still', () => {
  const source = { kind: 'm3u', playlist: 'http://tv.example/list.m3u' } as const
  const episode: PlayItem = {
    name: 'Small Planets',
    kind: 'series',
    adult: false,
    descriptor: { url: 'http://tv.example/1' },
    artworkUrl: 'http://tv.example/still.png',
    posterUrl: 'http://tv.example/poster.png',
  }
  // An empty catalogue will do: only films are looked up in it, and a series is answered straight
  // away.
  const view = memoryCatalogView({ live: [], vod: [], series: [] })
  expect(playingFavorite(source, view, episode)).toMatchObject({
    value: { artworkUrl: 'http://tv.example/poster.png' },
  })
})
