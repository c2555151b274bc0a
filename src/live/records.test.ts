/*
 * Checks with `in`, because reading a missing reason gives undefined either way.
 */
import { expect, test } from 'vitest'
import { SourceError } from './records'

test('an error without a reason has no such field', () => {
  expect('reason' in new SourceError('network', 'Playlist could not be loaded.')).toBe(false)
})
