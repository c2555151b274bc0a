/*
 * Checks how two layers take turns for titles identified by name, both when the title changes and
 * when only its facts do.
 */
import { expect, test } from 'vitest'
import { firstLayers, layersAfter } from './layerTurns'

type Title = { name: string; year?: number }
const idOf = ({ name }: Title) => name

test('a title comes in on the free layer, and a third one on the layer that was leaving', () => {
  const [harbor, island, lantern] = [{ name: 'Harbor' }, { name: 'Island' }, { name: 'Lantern' }]
  const first = firstLayers<Title>(harbor)
  // Identity matters here, not just equality: Crossfade sets state during render whenever it gets
  // a different object back.
  expect(layersAfter(first, harbor, idOf)).toBe(first)
  const second = layersAfter(first, island, idOf)
  expect(second).toEqual({ front: 'b', leaving: true, values: { a: harbor, b: island } })
  // Harbor loses layer 'a' even if it is still fading, while Island stays on 'b' as the one that
  // leaves.
  expect(layersAfter(second, lantern, idOf)).toEqual({ front: 'a', leaving: true, values: { a: lantern, b: island } })
})

test('more facts about the same title fade nothing', () => {
  const first = firstLayers<Title>({ name: 'Harbor' })
  expect(layersAfter(first, { name: 'Harbor', year: 1995 }, idOf)).toMatchObject({
    front: 'a',
    leaving: false,
    values: { a: { year: 1995 } },
  })
})
