import type { Ref } from 'react'
import { Animated, StyleSheet, TVFocusGuideView, type View } from 'react-native'
import { GlassButton } from '../../ui/glass/GlassButton'
import { Icon, type IconName } from '../../ui/Icon'
import { useBrand } from '../../ui/theme/BrandContext'
import { BrandText } from '../../ui/theme/BrandText'
import { font } from '../../ui/theme/fonts'
import { u } from '../../ui/theme/layout'
import { color } from '../../ui/theme/palette'
import type { MultiviewState } from './model'

export type TopBarAction = 'add' | 'layout' | 'audio' | 'exit'
type Button = { action: TopBarAction; label: string; icon?: IconName; accented?: boolean }

export function topBarButtons({ slots, maxSlots, layout, audioLocked }: MultiviewState): Button[] {
  const buttons: (Button | false)[] = [
    slots.length < maxSlots && { action: 'add', icon: 'plus', label: 'Add screen' },
    slots.length >= 2 &&
      (layout === 'grid'
        ? { action: 'layout', icon: 'layout-hero', label: 'Hero layout' }
        : { action: 'layout', icon: 'multiview', label: 'Grid layout' }),
    audioLocked
      ? { action: 'audio', icon: 'lock', label: 'Audio locked', accented: true }
      : { action: 'audio', icon: 'audio', label: 'Follow focus' },
    { action: 'exit', label: 'Exit' },
  ]
  return buttons.filter(button => button !== false)
}

type Props = {
  state: MultiviewState
  hud: Animated.Value
  focusable: boolean
  firstRef: Ref<View>
  /** Where Down leads: back to the tile that the viewer came from. */
  down: View | undefined
  onFocus(): void
  onAct(action: TopBarAction): void
}

/** It stays reachable while it can't be seen, and shows as soon as the focus is on it. */
export function TopBar({ state, hud, focusable, firstRef, down, onFocus, onAct }: Props) {
  const { accent } = useBrand()
  return (
    <Animated.View pointerEvents="box-none" style={[styles.bar, { opacity: hud }]}>
      <TVFocusGuideView trapFocusLeft trapFocusRight style={styles.buttons}>
        {topBarButtons(state).map(({ action, icon, label, accented }, place) => (
          <GlassButton
            key={action}
            ref={place === 0 ? firstRef : undefined}
            glass
            focusable={focusable}
            nextFocusDown={down}
            accessibilityLabel={label}
            accessibilityRole="button"
            style={styles.button}
            onFocus={onFocus}
            onPress={() => onAct(action)}
          >
            {icon && <Icon name={icon} size={u(24)} color={accented ? accent : color.ivory} />}
            <BrandText style={styles.label}>{label}</BrandText>
          </GlassButton>
        ))}
      </TVFocusGuideView>
    </Animated.View>
  )
}

const styles = StyleSheet.create({
  bar: { position: 'absolute', top: u(32), left: 0, right: 0, alignItems: 'center' },
  buttons: { flexDirection: 'row', gap: u(14) },
  button: { flexDirection: 'row', gap: u(12), paddingHorizontal: u(26), paddingVertical: u(12) },
  label: { color: color.ivory, fontFamily: font.medium, fontSize: u(24), lineHeight: u(32) },
})
