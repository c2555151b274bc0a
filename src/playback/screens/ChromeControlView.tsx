/*
 * Draws one round button of the player's controls and reports its focus and presses to the parent
 * by id. The parent's `held` store says which control has the focus, and each button subscribes to
 * it for itself.
 */
import { memo, useSyncExternalStore } from 'react'
import { StyleSheet, type View } from 'react-native'
import { GlassPressable } from '../../ui/glass/GlassPressable'
import { HeartMark } from '../../ui/HeartMark'
import { Icon, type IconName } from '../../ui/Icon'
import { u } from '../../ui/theme/layout'
import { color } from '../../ui/theme/palette'
import type { HeldControl } from './heldControl'

type Props = {
  id: string
  icon: IconName
  label: string
  filled: boolean
  visible: boolean
  preferred: boolean
  held: HeldControl
  /** Where Up leads. */
  up: View | undefined
  /**
   * The ref below is a new function on every render, so React calls this with null and then with
   * the node again each time, not just on mount and unmount.
   */
  register(id: string, node: View | null): void
  land(id: string): void
  press(id: string): void
}

/** One round control. While the controls are hidden only the one that holds the focus can keep it. */
export const ChromeControlView = memo(function ChromeControlView(props: Props) {
  const { id, icon, label, filled, visible, preferred, held, up, register, land, press } = props
  // The snapshot is a boolean, so when the focus moves only the control that loses it and the one
  // that gains it render again. While the store holds null, 'pause' counts as the holder, which
  // leaves one control focusable when all are hidden.
  const isHeld = useSyncExternalStore(held.subscribe, () => (held.get() ?? 'pause') === id)
  // The record icon takes the live colour only while it is filled; otherwise it is ivory like the
  // others.
  const isRecording = icon === 'record' && filled
  return (
    <GlassPressable
      pane
      glass
      ref={node => register(id, node)}
      accessibilityLabel={label}
      focusable={visible || isHeld}
      hasTVPreferredFocus={preferred}
      nextFocusUp={up}
      tone={id === 'pause' || id === 'favorite' ? 'fill' : 'ring'}
      style={styles.control}
      onFocus={() => land(id)}
      onPress={() => press(id)}
    >
      {icon === 'heart' ? (
        <HeartMark filled={filled} color={color.ivory} />
      ) : (
        <Icon name={icon} size={u(28)} color={isRecording ? color.live : color.ivory} filled={filled} />
      )}
    </GlassPressable>
  )
})

const styles = StyleSheet.create({
  control: {
    width: u(60),
    height: u(60),
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: u(30),
    borderWidth: u(3),
    borderColor: 'transparent',
  },
})
