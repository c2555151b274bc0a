/*
 * Draws the lineup as a panel of rows: one that makes a channel, then one per channel with an Up
 * and a Down button beside it. The pane holds no state and changes no order itself; a press goes
 * out through a callback, and the new order comes back in `channels`. Rows and buttons register
 * their views in `views` under keys, by which the owner can find them again to move the focus.
 */
import { StyleSheet, View } from 'react-native'
import { TextButton } from '../../ui/glass/TextButton'
import type { ViewsByKey } from '../../ui/glass/viewsByKey'
import { keyWords } from '../../ui/keyWords'
import { LogoTile } from '../../ui/LogoTile'
import { ActionRow } from '../../ui/rows/ActionRow'
import { Panel } from '../../ui/rows/Panel'
import { PaneText } from '../../ui/rows/PaneText'
import { u } from '../../ui/theme/layout'
import type { Channel, Lineup } from '../lineup'
import { CHANNEL_LOGO_IMAGES } from '../logoImages'
import { FIRST } from './panes'
import { PlusMark } from './Rows'
import { channelLine } from './words'

export type ChannelsPaneProps = {
  lineup: Lineup
  channels: readonly Channel[]
  views: ViewsByKey
  onNew(): void
  onOpen(channel: Channel): void
  /** `by` is the button that was pressed; the focus goes along with the channel. */
  onMove(channel: Channel, to: number, by: string): void
}

/** The whole lineup, in the order of the guide. */
export function ChannelsPane({ lineup, channels, views, onNew, onOpen, onMove }: ChannelsPaneProps) {
  return (
    <>
      <PaneText>{`${keyWords.select} opens a channel. Up and Down move it in the guide.`}</PaneText>
      <Panel>
        <ActionRow
          ref={views.ref(FIRST)}
          title="New channel"
          line="Pick its titles, genres and decades"
          mark={<PlusMark />}
          onPress={onNew}
        />
        {channels.map((channel, place) => {
          const { id, name, logo } = channel
          // Both buttons come from here, differing only in the sign of `by`: the channel at place
          // 2 asks for place 1 with Up and for place 3 with Down.
          const step = (label: 'Up' | 'Down', by: 1 | -1) => {
            // Of three channels, the first has no neighbour at -1 and the last none at 3. The
            // button there stays in its place, faint and announced as disabled, so the press has
            // to check `isEnd` as well.
            const isEnd = channels[place + by] === undefined
            // Made from the id and not from the place, so the key still finds this button once its
            // channel has moved.
            const key = `${label} ${id}`
            return (
              <TextButton
                ref={views.ref(key)}
                small
                label={`Move ${name} ${label.toLowerCase()}`}
                text={label}
                accessibilityState={{ disabled: isEnd }}
                faint={isEnd}
                onPress={() => !isEnd && onMove(channel, place + by, key)}
              />
            )
          }
          return (
            <View key={id} style={styles.channel}>
              <ActionRow
                ref={views.ref(id)}
                title={name}
                line={channelLine(channel, lineup)}
                oneLine
                mark={<LogoTile label={name} image={CHANNEL_LOGO_IMAGES[logo]} size="row" />}
                style={styles.row}
                onPress={() => onOpen(channel)}
              />
              {step('Up', -1)}
              {step('Down', 1)}
            </View>
          )
        })}
      </Panel>
    </>
  )
}

const styles = StyleSheet.create({
  channel: { flexDirection: 'row', alignItems: 'center', gap: u(14), paddingRight: u(20) },
  row: { flex: 1 },
})
