import { u } from '../ui/theme/layout'

/** The screen's own left and right margin. */
export const SCREEN_MARGIN = u(96)
export const LIVE_MARGIN = u(48)
export const LIVE_INSET = u(20)
export const LIVE_GAP = u(24)
export const CATEGORY_COLUMN_WIDTH = u(280)
export const CATEGORY_ROW_HEIGHT = u(74)
export const CHANNEL_ROW_HEIGHT = u(104)
export const LIST_MARGIN = u(8)
export const ROW_PADDING = u(20)
export const GUIDE_CELL_WIDTH = u(380)
export const GUIDE_HEADER_HEIGHT = u(50)

/** What is left for programmes beside the channel cell. */
export function timelineWidth(windowWidth: number, inset: number): number {
  const margins = 2 * (LIVE_MARGIN + LIVE_INSET + LIST_MARGIN + ROW_PADDING)
  return Math.max(0, windowWidth - margins - LIVE_GAP - GUIDE_CELL_WIDTH - inset)
}

/** Live lists draw little at first, so that a destination opens at once. */
export const LIVE_LIST_WINDOW = {
  initialNumToRender: 9,
  maxToRenderPerBatch: 6,
  windowSize: 5,
}

export const POSTER_PITCH = u(268)
export const CARD_PITCH = u(432)
const POSTER_SHELF_HEIGHT = u(408)
const CARD_SHELF_HEIGHT = u(273)

/** Shelves draw what is seen, and a little more: a page of them has to open at once. */
export const SHELVES = {
  poster: {
    pitch: POSTER_PITCH,
    height: POSTER_SHELF_HEIGHT,
    window: { initialNumToRender: 8, maxToRenderPerBatch: 6, windowSize: 3 },
  },
  card: {
    pitch: CARD_PITCH,
    height: CARD_SHELF_HEIGHT,
    window: { initialNumToRender: 5, maxToRenderPerBatch: 4, windowSize: 3 },
  },
}

/** A category's name and its shelf. Movies and Series show one such row at a time. */
export const SHELF_ROW_HEIGHT = u(476)

/** A row of posters on the page behind "Show more". */
export const PAGE_ROW_HEIGHT = u(400)
export const EPISODE_PITCH = u(432)

/** What a focused tile's zoom and shadow need around it: scrollers cut off whatever reaches out of them. */
export const SHADOW_ROOM = u(44)
