import { joined } from './words'

export type AdultSection = {
  adult: { hidden: boolean; asking: boolean } | null
  /** When the profile's PIN is asked for; null without one. `asking` while the PIN prompt is open for a change. */
  pinAsk: { value: 'open' | 'locked'; asking: boolean } | null
  /** Hides adult categories, or asks to show them again. */
  onChange(hide: boolean): void
  onPinAsk(value: 'open' | 'locked'): void
}

export function adultSummary({ adult, pinAsk }: Pick<AdultSection, 'adult' | 'pinAsk'>): string {
  return joined(
    adult && (adult.hidden ? 'Hidden' : 'Locked with a PIN'),
    pinAsk?.value === 'locked' && 'PIN only for locked categories',
  )
}
