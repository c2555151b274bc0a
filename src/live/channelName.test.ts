import { expect, test } from 'vitest'
import { cpuMs } from '../../test/cpuTime'
import { bareName, channelMatchFacts } from './channelName'

test.each([
  ['USA: FOX 5 New York HD', 'fox 5 new york', 'fox'],
  ['FOX Sports 1', 'fox sports 1', null],
  ['CBS (East) HD', 'cbs', 'cbs'],
  ['FOX', 'fox', null],
  ['UK | Game 1:00 FHD', null, null],
])('%s: core %j, station %j', (name, core, station) => {
  expect(channelMatchFacts(name)).toEqual({ lower: name.toLowerCase(), core, station })
})

test('a name of nothing but open brackets takes no longer than another', async () => {
  const name = '('.repeat(200_000)
  expect(await cpuMs(() => expect(channelMatchFacts(name).core).toBe(name))).toBeLessThan(1000)
})

test('only whole words are quality marks', () => {
  expect(bareName('4K  HD HDTV uhd')).toBe('hdtv')
})
