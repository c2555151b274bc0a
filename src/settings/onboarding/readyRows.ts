// What the getting-ready screen says about a source while it opens.

import type { CatalogView } from '../../catalog/view'
import type { CatalogKind } from '../../live/records'

/** How far the download of the programme guide is. */
export type GuideStatus =
  | { status: 'waiting' | 'none' }
  | { status: 'downloading'; days: number }
  | { status: 'reading'; days: number; fraction: number }
  | { status: 'ready'; channels: number; days: number }

/**
 * One line of the screen. Which optional fields are present tells its state: none of them while
 * waiting, a detail alone when done.
 */
export type ReadyRow = {
  label: string
  /** Absent while the row still waits. */
  detail?: string
  /** Still working, although there is something to say. */
  busy?: boolean
  /** Done, with nothing to show for it. */
  quiet?: boolean
  /** Whole percent. */
  progress?: number
}

type CountedView = Pick<CatalogView, 'categories'>

/**
 * Gives four rows in a fixed order, with the same labels before and after the catalogue arrives,
 * so a row keeps its place while its detail fills in.
 */
export function readyRows(name: string, view: CountedView | undefined, guide: GuideStatus): ReadyRow[] {
  const connected = `Connected to ${name}`
  if (!view) return [connected, 'Channels', 'Programme guide', 'Films & series library'].map(label => ({ label }))
  const channels = itemCount(view, 'live')
  return [
    { label: connected, detail: 'Done' },
    { label: 'Channels', ...(channels > 0 ? { detail: `${grouped(channels)} ready` } : NONE) },
    { label: 'Programme guide', ...guideProgress(guide) },
    { label: 'Films & series library', ...library(itemCount(view, 'vod'), itemCount(view, 'series')) },
  ]
}

const NONE = { detail: 'None', quiet: true }

/**
 * Gives everything but the label, which the caller adds. The waiting state yields no fields, so
 * its row looks the same as before the catalogue came.
 */
function guideProgress(guide: GuideStatus): Omit<ReadyRow, 'label'> {
  switch (guide.status) {
    case 'waiting':
      return {}
    case 'none':
      return { detail: 'On demand', quiet: true }
    case 'downloading':
      return { detail: `${dayLabel(guide.days)} · downloading`, busy: true }
    case 'reading': {
      // Clamped before rounding, so a fraction outside 0 to 1 cannot show less than 0% or more
      // than 100%. For instance, 0.456 gives 46.
      const progress = Math.round(Math.min(Math.max(guide.fraction, 0), 1) * 100)
      return { detail: `${dayLabel(guide.days)} · ${progress}%`, busy: true, progress }
    }
    case 'ready':
      return { detail: `${counted(guide.channels, 'channel', 'channels')} · ${dayLabel(guide.days)}` }
  }
}

/**
 * A kind with no items becomes false and is filtered out, so the separator appears just between
 * two real counts. With both at zero the joined text is empty and the quiet "None" is used.
 */
function library(films: number, series: number) {
  const parts = [films > 0 && counted(films, 'film', 'films'), series > 0 && counted(series, 'series', 'series')]
  const detail = parts.filter(Boolean).join(' · ')
  return detail ? { detail } : NONE
}

function itemCount(view: CountedView, kind: CatalogKind): number {
  return view.categories(kind).reduce((sum, category) => sum + category.size, 0)
}

function dayLabel(days: number): string {
  return counted(days, 'day', 'days')
}

function counted(count: number, one: string, many: string): string {
  return `${grouped(count)} ${count === 1 ? one : many}`
}

/**
 * Puts a comma wherever the digits left to the end are a multiple of three: 1234567 becomes
 * 1,234,567. The \B keeps 123 from getting one in front.
 */
function grouped(count: number): string {
  return String(count).replace(/\B(?=(?:\d{3})+$)/g, ',')
}
