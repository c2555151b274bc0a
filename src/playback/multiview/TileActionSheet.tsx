import { type Ref, useMemo } from 'react'
import { StyleSheet, View } from 'react-native'
import { GlassPressable } from '../../ui/glass/GlassPressable'
import { Icon, type IconName } from '../../ui/Icon'
import { BrandText } from '../../ui/theme/BrandText'
import { font } from '../../ui/theme/fonts'
import { u } from '../../ui/theme/layout'
import { color } from '../../ui/theme/palette'
import { useFirstFocus } from '../../ui/useFirstFocus'
import type { MultiviewSlot } from './model'
import { Sheet } from './Sheet'

type Props = {
  slot: MultiviewSlot
  slotIndex: number
  slotCount: number
  isAudioActive: boolean
  audioLocked: boolean
  programme: string | null
  onExpand(): void
  onPromote(): void
  onSwap(): void
  onToggleAudioLock(): void
  onRetry(): void
  onRemove(): void
}

/** What can be done with one tile. */
export function TileActionSheet(props: Props) {
  const { slot, slotIndex, slotCount, isAudioActive, audioLocked, programme } = props
  const { first, onFocus } = useFirstFocus()
  const holdsSound = isAudioActive && audioLocked
  const place = `Screen ${slotIndex + 1}`
  return (
    <Sheet
      title={slot.channel.name}
      subtitle={programme === null ? `${place} of ${slotCount}` : `${place} · ${programme}`}
      width={u(560)}
      onFocus={onFocus}
    >
      <View style={styles.rows}>
        <Action ref={first} icon="expand" label="Full screen" onPress={props.onExpand} />
        {slotIndex > 0 && <Action icon="layout-hero" label="Make main screen" onPress={props.onPromote} />}
        <Action icon="channels" label="Swap channel" onPress={props.onSwap} />
        <Action
          icon={holdsSound ? 'audio' : 'lock'}
          label={holdsSound ? 'Unlock audio' : 'Lock audio on this screen'}
          onPress={props.onToggleAudioLock}
        />
        <Action icon="catch-up" label="Reload stream" onPress={props.onRetry} />
        <Action label="Remove screen" warns onPress={props.onRemove} />
      </View>
    </Sheet>
  )
}

type ActionProps = { ref?: Ref<View>; icon?: IconName; label: string; warns?: boolean; onPress(): void }

function Action({ ref, icon, label, warns = false, onPress }: ActionProps) {
  const text = useMemo(() => [styles.label, warns && styles.warning], [warns])
  return (
    <GlassPressable
      ref={ref}
      tone="wash"
      restWash
      accessibilityLabel={label}
      accessibilityRole="button"
      style={styles.row}
      onPress={onPress}
    >
      {icon && <Icon name={icon} size={u(26)} color={color.ivory} />}
      <BrandText numberOfLines={1} style={text}>
        {label}
      </BrandText>
    </GlassPressable>
  )
}

const styles = StyleSheet.create({
  rows: { gap: u(8), marginTop: u(24) },
  row: {
    height: u(68),
    flexDirection: 'row',
    alignItems: 'center',
    gap: u(18),
    paddingHorizontal: u(22),
    borderRadius: u(16),
  },
  label: { flexShrink: 1, color: color.ivory, fontFamily: font.medium, fontSize: u(26), lineHeight: u(34) },
  warning: { color: color.live },
})
