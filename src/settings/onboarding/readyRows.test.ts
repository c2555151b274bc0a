import { expect, test } from 'vitest'
import type { CatalogKind } from '../../live/records'
import { type GuideStatus, readyRows } from './readyRows'

/** Each kind's titles, over two categories. */
function viewOf(sizes: Partial<Record<CatalogKind, number>>) {
  // A size above one is split over two categories, such as 999 into 1 and 998. Code that read just
  // the first category would then report 1 and fail. A kind that is not listed counts as zero.
  return {
    categories(kind: CatalogKind) {
      const size = sizes[kind] ?? 0
      const category = { name: 'Some' }
      return size > 1
        ? [
            { ...category, size: 1 },
            { ...category, size: size - 1 },
          ]
        : [{ ...category, size }]
    },
  }
}

// The guide status "none" would give its row a detail, so this shows that the missing catalogue is
// looked at first.
test('everything waits until the catalogue is there, whatever the guide says', () => {
  expect(readyRows('Acme', undefined, { status: 'none' })).toEqual([
    { label: 'Connected to Acme' },
    { label: 'Channels' },
    { label: 'Programme guide' },
    { label: 'Films & series library' },
  ])
})

test.each([
  { sizes: {}, channels: 'None', library: 'None' },
  { sizes: { live: 999, vod: 1 }, channels: '999 ready', library: '1 film' },
  { sizes: { live: 1_234_567, series: 3 }, channels: '1,234,567 ready', library: '3 series' },
  { sizes: { vod: 1234, series: 56 }, channels: 'None', library: '1,234 films · 56 series' },
])('a catalogue of $sizes', ({ sizes, channels, library }) => {
  const rows = readyRows('Acme', viewOf(sizes), { status: 'waiting' })
  expect(rows[1]).toMatchObject({ detail: channels })
  expect(rows[3]).toMatchObject({ detail: library })
  // An unquiet row has no such field at all, hence undefined here and not false.
  expect([rows[1]?.quiet, rows[3]?.quiet]).toEqual([channels === 'None' || undefined, library === 'None' || undefined])
})

// The fraction 0.456 rounds to 46, and 1.2 is held at 100. The single day and single channel check
// the singular words.
test.each<{ guide: GuideStatus; row: object }>([
  { guide: { status: 'waiting' }, row: {} },
  { guide: { status: 'none' }, row: { detail: 'On demand', quiet: true } },
  { guide: { status: 'downloading', days: 1 }, row: { detail: '1 day · downloading', busy: true } },
  { guide: { status: 'reading', days: 7, fraction: 0.456 }, row: { detail: '7 days · 46%', busy: true, progress: 46 } },
  { guide: { status: 'reading', days: 7, fraction: 1.2 }, row: { detail: '7 days · 100%', busy: true, progress: 100 } },
  { guide: { status: 'ready', channels: 1, days: 1 }, row: { detail: '1 channel · 1 day' } },
  { guide: { status: 'ready', channels: 12_000, days: 3 }, row: { detail: '12,000 channels · 3 days' } },
])('the guide row at $guide', ({ guide, row }) => {
  expect(readyRows('Acme', viewOf({}), guide)[2]).toEqual({ label: 'Programme guide', ...row })
})
