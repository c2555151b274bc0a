/*
 * Checks that parseYoutubeId finds the id in bare ids and known address forms, and gives undefined
 * for other hosts, other paths and values that aren't strings.
 */
import { expect, test } from 'vitest'
import { parseYoutubeId } from './youtubeId'

/**
 * Eleven characters long, with both signs an id may hold.
 */
const ID = 'aB3_-xyz019'

test.each([
  [` ${ID} `, ID],
  [`https://youtu.be/${ID}?t=3`, ID],
  [`http://WWW.YouTube.com/watch?list=a&v=${ID}#x`, ID],
  [`https://m.youtube.com/shorts/${ID}`, ID],
  [`https://www.youtube-nocookie.com/embed/${ID}/`, ID],
  [`https://youtube.com/watch/${ID}`, undefined],
  [`https://youtube.com.evil.example/watch?v=${ID}`, undefined],
  [`https://evil.example/@youtu.be/${ID}`, undefined],
  ['', undefined],
  [12345678901, undefined],
])('%j gives %s', (value, id) => {
  expect(parseYoutubeId(value)).toBe(id)
})
