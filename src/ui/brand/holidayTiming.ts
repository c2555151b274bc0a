import type { HolidayStroke } from './holidayArt'

/** When a stroke draws itself, in milliseconds of the icon's clock. */
export function strokeWindow({ tone, order }: HolidayStroke): readonly [start: number, end: number] {
  // The outline leads; the coloured details follow once its shape can be told.
  const start = tone === 'ivory' ? 90 * order : 560 + 70 * order
  return [start, start + (tone === 'ivory' ? 620 : 380)]
}

export function drawingTimeMs(strokes: readonly HolidayStroke[]): number {
  return Math.max(...strokes.map(stroke => strokeWindow(stroke)[1]))
}
