import { expect, test } from 'vitest'
import { identityName } from './identity'

test.each([
  ['movie', 'UK: Quiet Harbor (1995) 4K', 'Quiet Harbor', 1995],
  ['movie', 'Quiet Harbor 4K (1995)', 'Quiet Harbor 4K', 1995],
  ['movie', 'Quiet Harbor 1995', 'Quiet Harbor', 1995],
  ['movie', 'Quiet Harbor [FHD] HDR', 'Quiet Harbor', undefined],
  ['series', 'Quiet Harbor S01E02', 'Quiet Harbor', undefined],
  ['movie', 'Quiet Harbor S01E02', 'Quiet Harbor S01E02', undefined],
  ['series', 'Quiet Harbor (2010) S02', 'Quiet Harbor (2010)', undefined],
  ['movie', '(1999)', '', 1999],
  ['movie', '1999', '1999', undefined],
  ['movie', '  UK: Quiet Harbor', 'UK: Quiet Harbor', undefined],
] as const)('%s %j is %j of %s', (kind, name, identity, year) => {
  expect(identityName({ name, kind })).toEqual(year ? { name: identity, year } : { name: identity })
})

test('a plausible year of the query wins over the written one', () => {
  expect(identityName({ name: 'Harbor (1995)', kind: 'movie', year: 1996 }).year).toBe(1996)
  expect(identityName({ name: 'Harbor (1995)', kind: 'movie', year: 1800 }).year).toBe(1995)
})
