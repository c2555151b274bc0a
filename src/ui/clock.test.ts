/*
 * Pins the texts of the clock and the countdown, above all at noon, midnight and zero.
 */
import { expect, test } from 'vitest'
import { clockOfDay, clockTime, countdown } from './clock'

test.each([
  { hour: 0, minute: 5, text: '12:05 AM' },
  { hour: 12, minute: 0, text: '12:00 PM' },
  { hour: 13, minute: 7, text: '1:07 PM' },
])('clock at $hour:$minute shows $text', ({ hour, minute, text }) => {
  const time = new Date(2026, 5, 1, hour, minute)
  expect(clockTime(time)).toBe(text)
  expect(clockTime(time.getTime())).toBe(text)
})

// Hour 24 wraps to midnight; minutes need two digits but no valid range, so "7:75" is still
// converted.
test.each([
  ['07:30', '7:30 AM'],
  ['24:00', '12:00 AM'],
  ['7:75', '7:75 AM'],
  ['7:5', '7:5'],
  ['123:00', '123:00'],
  [' 7:30 ', ' 7:30 '],
])('time of day %j shows %j', (text, shown) => {
  expect(clockOfDay(text)).toBe(shown)
})

// Part of a second counts as a whole one: 59,001 ms becomes 60 seconds.
test.each([
  { left: 59_001, text: '1:00' },
  { left: 61_000, text: '1:01' },
  { left: 3_600_000, text: '1:00:00' },
  { left: 3_909_000, text: '1:05:09' },
  { left: 0, text: '0:00' },
  { left: -500, text: '0:00' },
])('$left ms left shows $text', ({ left, text }) => {
  expect(countdown(left)).toBe(text)
})
