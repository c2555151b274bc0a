import type { Direction } from '../focus/geometry'
import type { FocusTraits } from '../focus/node'
import type { TVProps } from './types'

/** What a view's settings mean to the remote; undefined for most views. */
export function traitsOf(props: TVProps): FocusTraits | undefined {
  const closed =
    props.tvFocusable === false || props.pointerEvents === 'none' || styled(props.style, 'pointerEvents') === 'none'
  const transformed = styled(props.style, 'transform') !== undefined
  const focusable = props.focusable === true || props.hasTVPreferredFocus === true
  if (!closed && !transformed && !focusable && !props.onFocus && !props.onBlur) return undefined
  return {
    focusable,
    closed,
    transformed,
    preferred: props.hasTVPreferredFocus === true,
    next: nextOf(props),
    onFocus: props.onFocus,
    onBlur: props.onBlur,
  }
}

function nextOf(props: TVProps): { [way in Direction]?: unknown } {
  return { up: props.nextFocusUp, down: props.nextFocusDown, left: props.nextFocusLeft, right: props.nextFocusRight }
}

/** Styles come as nested lists; later ones win. Flattening every view's style for one setting would cost far more. */
function styled(style: unknown, name: 'pointerEvents' | 'transform'): unknown {
  if (!style || typeof style !== 'object') return undefined
  if (!Array.isArray(style)) return (style as { [name: string]: unknown })[name]
  for (let at = style.length - 1; at >= 0; at--) {
    const found = styled(style[at], name)
    if (found !== undefined) return found
  }
  return undefined
}
