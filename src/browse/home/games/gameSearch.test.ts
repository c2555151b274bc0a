/*
 * Checks that `searchGames` shares and remembers its lookups, stops when it is no longer wanted,
 * and repeats a lookup that failed. `household` wraps an in-memory catalogue that notes the game
 * behind each lookup and can be told to fail. Each test builds its own catalogue object, and as
 * results are held per catalogue, no test sees another's.
 */
import { expect, test } from 'vitest'
import { catalogViewOf } from '../../../catalog/memoryView'
import type { Game } from '../../../sports/scoreboard'
import { channelsFound, type GameSearch, searchGames } from './gameSearch'

const game = (id: string): Game => {
  const side = (name: string) => ({ name, shortName: name, abbreviation: name })
  const [away, home] = [side(`${id}a`), side(`${id}b`)]
  return { id, league: 'nfl', startMs: 0, state: 'in', detail: '', away, home, networks: [] }
}

/** A source with a channel for each of the games 1 and 2. */
function household() {
  const items = ['1', '2'].map(id => ({ name: `${id}a v ${id}b`, descriptor: { url: id } }))
  const view = catalogViewOf({ live: [{ name: 'Events', items }], vod: [], series: [] })
  const asked: string[] = []
  const failures: string[] = []
  const catalog: typeof view = {
    ...view,
    gameListings(query) {
      // Game 1 has the teams 1a and 1b, so the first character of a name gives back the id.
      const id = query.names[0]?.[0]?.charAt(0) ?? ''
      asked.push(id)
      if (failures.includes(id)) throw new Error('busy')
      return view.gameListings(query)
    },
  }
  const search = (changes: Partial<GameSearch> = {}) =>
    searchGames({
      catalog,
      guide: null,
      games: { nfl: [game('1'), game('2'), game('3')] },
      fromMs: 0,
      before: channelsFound(catalog),
      isWanted: () => true,
      show() {},
      ...changes,
    })
  // Reading empties the list, so each check sees only the lookups since the last.
  return { catalog, search, failures, asked: () => asked.splice(0).join('') }
}

test('each game is looked for once, also by two searches at a time, and after Home was left', async () => {
  const { catalog, search, asked } = household()
  const [found] = await Promise.all([search(), search()])
  expect(asked()).toBe('123')
  expect([...found.keys()]).toEqual(['1', '2'])
  expect(channelsFound(catalog)).toEqual(found)
  expect(await search()).toBe(channelsFound(catalog))
  expect(asked()).toBe('')
  // Another half hour discards the kept lookups.
  await search({ fromMs: 1_800_000 })
  expect(asked()).toBe('123')
})

test('a search ends with the game at hand once nobody waits for it', async () => {
  const { search, asked } = household()
  let isWanted = true
  // `show` first runs after game 1, so the loop ends before game 2.
  await search({ isWanted: () => isWanted, show: () => (isWanted = false) })
  expect(asked()).toBe('1')
})

test('a game that could not be looked up is looked for again', async () => {
  const { search, failures, asked } = household()
  failures.push('2')
  await expect(search()).rejects.toThrow('busy')
  failures.pop()
  expect([...(await search()).keys()]).toEqual(['1', '2'])
  // The first search asked for 1 and 2 and broke off; the second kept 1 and asked for 2 and 3.
  expect(asked()).toBe('1223')
})
