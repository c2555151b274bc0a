/*
 * Pins which holidays a local day carries, in which order, and which region a locale tag yields.
 * Expected names are compared as ordered lists, so the rows fix the ranking as well as the
 * membership. A row without a region lets holidays of both regions through.
 */
import { expect, test } from 'vitest'
import { type HolidayRegion, holidayMarks, regionOf } from './holidays'

// Many rows sit on either side of a window's edge. Easter 2026 falls on 5 April, so its window
// opens on 29 March: the 28th is empty, and by 6 April only Passover is left.
test.each<{ day: string; region?: HolidayRegion; names: string[] }>([
  { day: '2026-12-10', names: ['Hanukkah', 'Christmas'] },
  { day: '2026-03-28', names: [] },
  { day: '2026-03-29', names: ['Easter'] },
  { day: '2026-04-01', names: ['Easter', 'Passover'] },
  { day: '2026-04-06', names: ['Passover'] },
  { day: '2027-03-28', names: ['Easter'] },
  { day: '2027-03-29', names: [] },
  { day: '2028-04-16', names: ['Easter', 'Passover'] },
  { day: '2029-04-01', names: ['Easter', 'Passover'] },
  { day: '2030-04-21', names: ['Easter', 'Passover'] },
  { day: '2027-10-31', names: ['Diwali', 'Halloween'] },
  { day: '2026-07-01', names: ['Canada Day', 'Fourth of July'] },
  { day: '2026-07-01', region: 'US', names: ['Fourth of July'] },
  { day: '2026-07-01', region: 'CA', names: ['Canada Day'] },
  { day: '2026-10-12', names: ['Thanksgiving', 'Halloween'] },
  { day: '2026-10-12', region: 'US', names: ['Halloween'] },
  { day: '2026-11-26', region: 'US', names: ['Thanksgiving'] },
  { day: '2026-11-26', region: 'CA', names: [] },
  { day: '2026-05-10', names: ["Mother's Day"] },
  { day: '2026-05-16', region: 'CA', names: ['Victoria Day'] },
  { day: '2026-05-17', region: 'US', names: [] },
  { day: '2027-05-24', names: ['Victoria Day'] },
  { day: '2026-06-21', names: ["Father's Day"] },
  { day: '2026-02-17', names: ['Lunar New Year', 'Ramadan'] },
  { day: '2026-03-19', names: ['Ramadan'] },
  { day: '2026-03-20', names: ['Eid al-Fitr'] },
  { day: '2026-05-30', names: ['Eid al-Adha'] },
  { day: '2026-12-31', names: ["New Year's"] },
  { day: '2027-01-01', names: ["New Year's"] },
  { day: '2027-01-02', names: [] },
  { day: '2026-11-27', names: ['Christmas'] },
  { day: '2026-12-26', names: ['Christmas'] },
  { day: '2026-12-27', names: ["New Year's"] },
  // Three at once: the longest gives way.
  { day: '2030-12-25', names: ['Hanukkah', 'Christmas'] },
  // Equally long: the table's order decides.
  { day: '2032-12-10', names: ['Ramadan', 'Christmas'] },
  { day: '2032-12-03', names: ['Hanukkah', 'Ramadan'] },
  // Past the last listed dates only the reckoned holidays go on.
  { day: '2036-12-20', names: ['Christmas'] },
])('$day in $region: $names', ({ day, region, names }) => {
  // Late in the evening: a reading in universal time would already be at the next day, or still at the one before.
  for (const time of ['T00:00:00', 'T23:59:59']) {
    // A date-time text without an offset is parsed as local time, which matches the local getters
    // that `holidayMarks` reads.
    expect(holidayMarks(new Date(day + time), region).map(mark => mark.name)).toEqual(names)
  }
})

// A region counts only as a whole part after a separator. In "en-USX-CA" the search passes over
// "USX" and finds "CA", while the language "ca" in front names no region.
test.each([
  ['en-US', 'US'],
  ['es_us', 'US'],
  ['fr-CA', 'CA'],
  ['en-US-u-hc-h12', 'US'],
  ['en-USX-CA', 'CA'],
  ['en-GB', undefined],
  ['ca', undefined],
  ['ca-ES', undefined],
  [undefined, undefined],
])('the region of %s is %s', (tag, region) => {
  expect(regionOf(tag)).toBe(region)
})
