/*
 * Draws the trailer button; its focus goes through useTitleFocus, which throws unless a
 * TitleScroll stands above it.
 */
import { TitleButton } from './TitleButton'
import { useTitleFocus } from './TitleScroll'

export function TrailerButton({ onPress }: { onPress(): void }) {
  const focus = useTitleFocus()
  return (
    <TitleButton
      itemKey="title-trailer"
      icon="play"
      label="Trailer"
      onFocus={() => focus('actions', 'title-trailer')}
      onPress={onPress}
    />
  )
}
