/*
 * Covers the screen with the reason why the playing item failed, for failures that
 * failedFullScreen lets through. The failure's kind picks the screen: a channel card, a title
 * refused with its reason, or a stream that can be tried again.
 */
import { useStore } from 'zustand'
import { useShallow } from 'zustand/react/shallow'
import { ChannelCard } from '../../../playback/screens/ChannelCard'
import { StreamUnavailable, TitleUnsupported } from '../../../playback/screens/PlayerDown'
import type { Root } from '../../root'
import { failedFullScreen } from '../../state/derived/screen'

export function FailureLayer({ root: { store, player } }: { root: Root }) {
  const { item, failure } = useStore(
    store,
    useShallow(state => ({
      item: state.playingItem,
      failure: failedFullScreen(state) ? state.playFailure : null,
    })),
  )
  if (!item || !failure) return null
  if (failure.kind === 'card') return <ChannelCard card={failure.card} size="full" />
  if (failure.kind === 'refused') {
    return <TitleUnsupported name={item.name} message={failure.reason} onBack={player.leaveFailure} />
  }
  // The two kinds above have returned by now, so what is left carries a cause.
  return (
    <StreamUnavailable
      name={item.name}
      kind={item.kind === 'live' ? 'channel' : 'title'}
      cause={failure.cause}
      onRetry={player.retry}
    />
  )
}
