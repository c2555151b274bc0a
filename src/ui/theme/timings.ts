import { KAVRI_EASING } from '../motion/easing'

/** A focused control's lens and zoom. */
export const focusMotion = { duration: 160, easing: KAVRI_EASING }

/** Rows and backdrops that follow the focus. */
export const rowSlide = { duration: 280, easing: KAVRI_EASING }
