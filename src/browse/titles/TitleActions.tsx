// The buttons of a title page. Titles of media servers have more of them.

import type { TitleActionsProps } from './actions'
import { HeartButton } from './HeartButton'
import { MediaTitleActions } from './MediaTitleActions'
import { ButtonRow, TitleButton } from './TitleButton'
import { useTitleFocus } from './TitleScroll'
import { TrailerButton } from './TrailerButton'

export function TitleActions(props: TitleActionsProps) {
  const { media, onPlay, favorite, trailerId } = props
  const focus = useTitleFocus()
  // Built once for both layouts, so the heart keeps its key and focus handling whether or not a
  // media server is behind the title. Without a favorite there is no heart.
  const heart = favorite && (
    <HeartButton
      labelled
      itemKey="title-favorite"
      favorite={favorite}
      favorites={props.favorites}
      onToggle={props.onToggleFavorite}
      onFocus={() => focus('actions', 'title-favorite')}
    />
  )
  // undefined stands for "no trailer" and hides the button.
  const playTrailer = trailerId === undefined ? undefined : () => props.onYoutubeTrailer(trailerId)
  // The spread adds titles and url from media. The outside trailer goes along as a fallback, used
  // there only when the server has none.
  if (media) return <MediaTitleActions {...props} {...media} heart={heart} onOutsideTrailer={playTrailer} />
  return (
    <ButtonRow>
      {onPlay && (
        <TitleButton
          primary
          itemKey="title-play"
          icon="play"
          label="Play"
          detail={props.playDetail}
          onFocus={() => focus('actions', 'title-play')}
          onPress={() => onPlay(false)}
        />
      )}
      {heart}
      {playTrailer && <TrailerButton onPress={playTrailer} />}
    </ButtonRow>
  )
}
