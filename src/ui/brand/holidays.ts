/*
 * Works out which holidays a calendar day belongs to. Each table entry yields windows of day
 * numbers, either reckoned from the year or built from the listed dates in `MOVING_DAYS`.
 * `holidayMarks` turns the local date into such a number, drops the other region's entries, keeps
 * those with a window around it and ranks them by length. Because days are plain integers, windows
 * are shifted and compared by simple arithmetic.
 */
import type { HolidayKey } from './holidayArt'
import { MOVING_DAYS } from './movingDays'

export type HolidayRegion = 'US' | 'CA'
export type HolidayMark = { readonly icon: HolidayKey; readonly name: string }

/** Whole days since 1 January 1970, so that daylight saving never shifts a holiday. */
type Day = number
/** First and last day, both included. */
type Window = readonly [first: Day, last: Day]
/**
 * `windows` gets the year of the day asked about, but may ignore it and return windows of other
 * years. An entry without a `region` applies everywhere.
 */
type Holiday = HolidayMark & { readonly region?: HolidayRegion; windows(year: number): readonly Window[] }

/**
 * Numbered as `getUTCDay` does, with Sunday as 0.
 */
const [SUNDAY, MONDAY, THURSDAY] = [0, 1, 4]
/**
 * Months count from 1 here; `dayNumber` takes the one off for `Date.UTC`.
 */
const [MAY, JUNE, OCTOBER, NOVEMBER] = [5, 6, 10, 11]

// The order decides between holidays whose windows are equally long.
const HOLIDAYS: readonly Holiday[] = [
  {
    icon: 'new-years',
    name: "New Year's",
    // The period crosses the turn of the year, so two windows are needed: 1 January 2027 is found
    // in the one that began in 2026, 31 December 2026 in the one that ends in 2027.
    windows: year => [dates(year - 1, '12-27', year, '01-01'), dates(year, '12-27', year + 1, '01-01')],
  },
  { icon: 'lunar-new-year', name: 'Lunar New Year', windows: () => around(MOVING_DAYS.lunarNewYear, -1, 6) },
  { icon: 'valentines', name: "Valentine's Day", windows: year => [dates(year, '02-01', year, '02-14')] },
  { icon: 'ramadan', name: 'Ramadan', windows: ramadans },
  { icon: 'eid', name: 'Eid al-Fitr', windows: () => around(MOVING_DAYS.eidAlFitr, 0, 2) },
  { icon: 'st-patricks', name: "St. Patrick's Day", windows: year => [dates(year, '03-10', year, '03-17')] },
  { icon: 'easter', name: 'Easter', windows: year => [before(easterSunday(year), 7)] },
  { icon: 'passover', name: 'Passover', windows: () => around(MOVING_DAYS.passover, -1, 7) },
  { icon: 'eid', name: 'Eid al-Adha', windows: () => around(MOVING_DAYS.eidAlAdha, 0, 3) },
  { icon: 'mothers-day', name: "Mother's Day", windows: year => [before(nth(2, SUNDAY, year, MAY), 6)] },
  { icon: 'victoria-day', name: 'Victoria Day', region: 'CA', windows: year => [before(victoriaDay(year), 2)] },
  { icon: 'fathers-day', name: "Father's Day", windows: year => [before(nth(3, SUNDAY, year, JUNE), 6)] },
  { icon: 'canada-day', name: 'Canada Day', region: 'CA', windows: year => [dates(year, '07-01', year, '07-01')] },
  {
    icon: 'fourth-of-july',
    name: 'Fourth of July',
    region: 'US',
    windows: year => [dates(year, '06-28', year, '07-04')],
  },
  { icon: 'rosh-hashanah', name: 'Rosh Hashanah', windows: () => around(MOVING_DAYS.roshHashanah, -1, 1) },
  {
    icon: 'thanksgiving',
    name: 'Thanksgiving',
    region: 'CA',
    windows: year => [before(nth(2, MONDAY, year, OCTOBER), 3)],
  },
  { icon: 'halloween', name: 'Halloween', windows: year => [dates(year, '10-01', year, '10-31')] },
  { icon: 'diwali', name: 'Diwali', windows: () => around(MOVING_DAYS.diwali, -2, 2) },
  {
    icon: 'thanksgiving',
    name: 'Thanksgiving',
    region: 'US',
    windows: year => [before(americanThanksgiving(year), 4)],
  },
  { icon: 'hanukkah', name: 'Hanukkah', windows: () => around(MOVING_DAYS.hanukkah, -1, 7) },
  {
    icon: 'christmas',
    name: 'Christmas',
    // Starts the day after the American Thanksgiving in either region, so the two never overlap:
    // in 2026 it runs from 27 November.
    windows: year => [[americanThanksgiving(year) + 1, dayNumber(year, 12, 26)]],
  },
]

/** The holidays of the date's local day, at most two, the shortest and so most particular first. */
export function holidayMarks(date: Date, region?: HolidayRegion): HolidayMark[] {
  const year = date.getFullYear()
  // Local fields are counted as if they were a UTC date, so a late evening keeps its own day.
  const today = dayNumber(year, date.getMonth() + 1, date.getDate())
  const on: { mark: HolidayMark; length: number }[] = []
  for (const { icon, name, region: only, windows } of HOLIDAYS) {
    // With no region known, nothing is skipped: 1 July then gives both Canada Day and Fourth of
    // July.
    if (region && only && region !== only) continue
    const window = windows(year).find(([first, last]) => first <= today && today <= last)
    // The length is one less than the number of days, so a single-day holiday has 0 and ranks
    // first.
    if (window) on.push({ mark: { icon, name }, length: window[1] - window[0] })
  }
  // Sorting is stable, which is what lets the table's order settle a tie.
  on.sort((a, b) => a.length - b.length)
  return on.slice(0, 2).map(({ mark }) => mark)
}

/** The region with holidays of its own that a locale tag such as "en-US" or "fr_CA" names. */
export function regionOf(localeTag?: string): HolidayRegion | undefined {
  const region = localeTag?.match(/[-_](US|CA)(?!\w)/i)?.[1]?.toUpperCase()
  return region === 'US' || region === 'CA' ? region : undefined
}

function dayNumber(year: number, month: number, day: number): Day {
  // Midnight UTC is an exact multiple of a day's milliseconds, so the result is whole.
  return Date.UTC(year, month - 1, day) / 86_400_000
}

function dayOf(isoDate: string): Day {
  const [year = 0, month = 0, day = 0] = isoDate.split('-').map(Number)
  return dayNumber(year, month, day)
}

function weekday(day: Day): number {
  return new Date(day * 86_400_000).getUTCDay()
}

function dates(firstYear: number, first: string, lastYear: number, last: string): Window {
  return [dayOf(`${firstYear}-${first}`), dayOf(`${lastYear}-${last}`)]
}

/** The days that lead up to a holiday, and the holiday itself. */
function before(holiday: Day, days: number): Window {
  return [holiday - days, holiday]
}

function around(firstDays: readonly string[], from: number, to: number): Window[] {
  // Both offsets count from the listed date: -1 and 7 give nine days, starting the day before.
  return firstDays.map(isoDate => [dayOf(isoDate) + from, dayOf(isoDate) + to])
}

function ramadans(): Window[] {
  // The two lists are kept in step: each Ramadan ends with the Eid at the same place.
  return MOVING_DAYS.eidAlFitr.flatMap((eid, index) => {
    const first = MOVING_DAYS.ramadan[index]
    // Ends the day before Eid, so the two never share a day. An Eid without a Ramadan at its index
    // adds no window.
    return first === undefined ? [] : [[dayOf(first) - 1, dayOf(eid) - 1]]
  })
}

function nth(count: number, wanted: number, year: number, month: number): Day {
  const first = dayNumber(year, month, 1)
  // Adding 7 keeps the remainder from going negative. For the second Sunday of May 2026, the 1st
  // is a Friday: (0 - 5 + 7) % 7 = 2 leads to the 3rd, and one more week to the 10th.
  return first + ((wanted - weekday(first) + 7) % 7) + 7 * (count - 1)
}

function americanThanksgiving(year: number): Day {
  return nth(4, THURSDAY, year, NOVEMBER)
}

/** The last Monday on or before 24 May. */
function victoriaDay(year: number): Day {
  const latest = dayNumber(year, MAY, 24)
  // Steps back by the days since Monday: 24 May 2026 is a Sunday, so 6 days back to the 18th; a
  // Monday stays put.
  return latest - ((weekday(latest) + 6) % 7)
}

/** The anonymous Gregorian computus: the first Sunday after the church's full moon of spring. */
function easterSunday(year: number): Day {
  const century = Math.floor(year / 100)
  const golden = year % 19
  const moonShift = Math.floor((century - Math.floor((century + 8) / 25) + 1) / 3)
  // For 2026, `golden` is 12 and `moonShift` 6, which makes this 252 % 30 = 12.
  const epact = (19 * golden + century - Math.floor(century / 4) - moonShift + 15) % 30
  // The 32 keeps the sum from falling below zero, where `%` would give a negative remainder. For
  // 2026 it is 30 % 7 = 2.
  const toSunday = (32 + 2 * (century % 4) + 2 * Math.floor((year % 100) / 4) - epact - ((year % 100) % 4)) % 7
  const late = Math.floor((golden + 11 * epact + 22 * toSunday) / 451)
  const days = epact + toSunday - 7 * late + 114
  // The 114 added above is 3 * 31 + 21, so the earliest result is 22 March. For 2026, 12 + 2 + 114
  // = 128 gives month 4 and day 4 + 1, 5 April.
  return dayNumber(year, Math.floor(days / 31), (days % 31) + 1)
}
