import { Easing } from 'react-native'

/** The house curve: quick to answer the remote, soft to arrive. */
export const KAVRI_EASING = Easing.bezier(0.2, 0.7, 0.2, 1)
export const TURN_EASING = Easing.bezier(0.15, 0.6, 0.2, 1)
export const DRAW_EASING = Easing.bezier(0.3, 0.7, 0.2, 1)
/** Overshoots before it settles. */
export const POP_EASING = Easing.bezier(0.2, 0.9, 0.3, 1.2)

/** How long content and pictures take to appear. */
export const FADE_MS = 240
