import { Easing } from 'react-native'

/** The house curve: a quick start that settles softly. */
export const KAVRI_EASING = Easing.bezier(0.2, 0.7, 0.2, 1)

/** A focused control's lens and zoom. */
export const focusMotion = { duration: 160, easing: KAVRI_EASING }

/** Rows and backdrops that follow the focus. */
export const rowSlide = { duration: 280, easing: KAVRI_EASING }
