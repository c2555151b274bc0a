/*
 * Draws one horizontal row of game cards and decides what focus and OK do on them. Focus is first
 * reported to `onFocusItem`, and the row scrolls the card to its start only when that returns
 * true. OK looks the game up in `channels` and either plays its one option or hands several to
 * `onChoose`. Cards are memoized and share callbacks that take the game as argument, so a new map
 * of channels need not redraw cards whose own props stayed the same.
 */
import { memo, useCallback } from 'react'
import { StyleSheet, View } from 'react-native'
import type { PlayItem } from '../../../playback/playItem'
import type { Game } from '../../../sports/scoreboard'
import { FixedList } from '../../../ui/FixedList'
import { useFocusScroll } from '../../../ui/glass/focusScroll'
import { u } from '../../../ui/theme/layout'
import { useStableCallbacks } from '../../../ui/useStableCallbacks'
import type { ContentKey } from '../../keys'
import { SHADOW_ROOM, SHELVES } from '../../sizes'
import { useArmedTile } from '../../tiles/useArmedTile'
import { useToday } from '../../useToday'
import { type GameOption, gameKey } from './gameOption'
import type { GameChannels } from './gameSearch'
import { MatchupCard } from './MatchupCard'

type Props = {
  games: readonly Game[]
  channels: GameChannels
  hideScores: boolean
  width: number
  onFocusItem(key: ContentKey): boolean
  onPlay(item: PlayItem): void
  /** Several channels show the game. */
  onChoose(game: Game, options: readonly GameOption[]): void
}

/** One league's games. */
export const GameShelf = memo(function GameShelf(props: Props) {
  const { games, channels, hideScores, width } = props
  // The cards tell the time of the day that a game starts. That changes at midnight alone.
  const nowMs = useToday()
  const { scrollToIndex, ...scrolls } = useFocusScroll<Game>()
  // Keys are compared whole, league row included, and a tile of another row gives -1. The result
  // can only raise the first batch of cards, because the larger of it and the window's usual
  // number is used.
  const needed = useArmedTile(key => games.findIndex(game => gameKey(game.league, game) === key), 0, scrollToIndex)

  const calls = useStableCallbacks({
    focus(game: Game) {
      if (!props.onFocusItem(gameKey(game.league, game))) return
      // Ids are compared and not objects, so a game whose record was replaced by a newer one is
      // still found.
      const index = props.games.findIndex(({ id }) => id === game.id)
      scrollToIndex({ index, viewPosition: 0, animated: true })
    },
    press(game: Game) {
      // A game missing from the map counts as having no options, and then neither branch runs.
      const options = props.channels.get(game.id) ?? []
      const [only] = options
      if (options.length > 1) props.onChoose(game, options)
      else if (only) props.onPlay(only.item)
    },
  })
  const renderItem = useCallback(
    ({ item: game }: { item: Game }) => {
      // Games without channels are left out of the map, so having the id is enough to know that OK
      // can do something.
      const onSource = channels.has(game.id)
      return (
        <GameCard
          game={game}
          hideScores={hideScores}
          nowMs={nowMs}
          onSource={onSource}
          focus={calls.focus}
          press={calls.press}
        />
      )
    },
    [channels, hideScores, nowMs, calls],
  )
  return (
    <View style={[styles.shelf, { width: width + SHADOW_ROOM }]}>
      <FixedList
        {...SHELVES.card.window}
        horizontal
        {...scrolls}
        initialNumToRender={Math.max(SHELVES.card.window.initialNumToRender, needed)}
        style={styles.list}
        contentContainerStyle={styles.content}
        data={games}
        keyExtractor={gameId}
        pitch={SHELVES.card.pitch}
        renderItem={renderItem}
      />
    </View>
  )
})

type CardProps = {
  game: Game
  hideScores: boolean
  nowMs: number
  onSource: boolean
  focus(game: Game): void
  press(game: Game): void
}

/**
 * Binds the shared callbacks to this game. The arrows made here are new at each draw and would
 * defeat the memo of `MatchupCard`, so it is the memo here, comparing plain props, that spares the
 * work. Without a channel `onPress` is left out altogether.
 */
const GameCard = memo(function GameCard({ game, hideScores, nowMs, onSource, focus, press }: CardProps) {
  return (
    <MatchupCard
      cardKey={gameKey(game.league, game)}
      game={game}
      hideScores={hideScores}
      nowMs={nowMs}
      onSource={onSource}
      onFocus={() => focus(game)}
      {...(onSource && { onPress: () => press(game) })}
    />
  )
})

const gameId = ({ id }: Game) => id

const styles = StyleSheet.create({
  shelf: { height: SHELVES.card.height, marginLeft: -SHADOW_ROOM },
  // Reaches over what comes below, where nothing but a shadow falls.
  list: { flexGrow: 0, flexShrink: 0, marginBottom: -SHADOW_ROOM },
  content: { paddingLeft: SHADOW_ROOM, paddingTop: u(14), paddingBottom: u(14) + SHADOW_ROOM, paddingRight: u(96) },
})
