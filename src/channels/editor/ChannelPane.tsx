/*
 * Shows one channel's settings and turns each change into a `LineupEdit` for the caller, who owns
 * the channel and passes it back in. Logo, content and blocks open panes of their own through
 * `onOpen`. Only two things are held here: the name while it is being typed, and whether the
 * question about deleting is up.
 */
import { useEffect, useLayoutEffect, useRef, useState } from 'react'
import { StyleSheet } from 'react-native'
import { deviceWords } from '../../household/deviceWords'
import { GlassField } from '../../ui/glass/GlassField'
import { TextButton } from '../../ui/glass/TextButton'
import type { ViewsByKey } from '../../ui/glass/viewsByKey'
import { LogoTile } from '../../ui/LogoTile'
import { ActionRow } from '../../ui/rows/ActionRow'
import { ChoiceBar } from '../../ui/rows/ChoiceBar'
import { Panel } from '../../ui/rows/Panel'
import { Question } from '../../ui/rows/Question'
import { SwitchRow } from '../../ui/rows/SwitchRow'
import { useStableCallbacks } from '../../ui/useStableCallbacks'
import type { LineupEdit } from '../edits'
import type { Channel } from '../lineup'
import { CHANNEL_LOGO_IMAGES } from '../logoImages'
import { FIRST, type Pane } from './panes'
import { Line } from './Rows'
import { blockName, contentSummary } from './words'

export type ChannelPaneProps = {
  channel: Channel
  views: ViewsByKey
  /**
   * Edits carry the channel's id, not a changed channel.
   */
  onEdit(edit: LineupEdit): void
  onOpen(pane: Pane): void
  onDeleted(): void
  /** Takes Back while a question is up. */
  registerBack(handler: (() => void) | null): void
}

/**
 * `default` is no order of its own. It stands for a channel without one, and choosing it sends
 * `null`.
 */
const ORDERS = [
  { id: 'default', label: 'Lineup default' },
  { id: 'binge', label: 'Binge' },
  { id: 'random', label: 'Random' },
] as const

/**
 * `back` gathers `onDeleted` and `registerBack`, which only the delete row needs.
 */
export function ChannelPane({ channel, views, onEdit, onOpen, ...back }: ChannelPaneProps) {
  const { id, name, logo, order, content, blocks, hidden = false } = channel
  const channelId = id
  // `from` repeats the kind, which is also the name of the row's view: `open('logo')` leads to `{
  // kind: 'logo', id, from: 'logo' }`, with the row under `views.ref('logo')`.
  const open = (kind: 'logo' | 'content' | 'blocks') => () => onOpen({ kind, id, from: kind })
  return (
    <>
      <Panel>
        <Line label="Name">
          <NameField name={name} views={views} onRename={name => onEdit({ kind: 'rename', channelId, name })} />
        </Line>
      </Panel>
      <Panel>
        <ActionRow
          ref={views.ref('logo')}
          title="Logo"
          line="Pick from the channel logos"
          mark={<LogoTile label={name} image={CHANNEL_LOGO_IMAGES[logo]} size="row" />}
          onPress={open('logo')}
        />
        <ActionRow
          ref={views.ref('content')}
          title="What it plays"
          line={contentSummary(content)}
          oneLine
          onPress={open('content')}
        />
      </Panel>
      <Panel>
        <ActionRow
          ref={views.ref('blocks')}
          title="Timed blocks"
          line={blocks.length > 0 ? blocks.map(blockName).join(' · ') : 'Set times that play something else'}
          oneLine
          onPress={open('blocks')}
        />
      </Panel>
      <ChoiceBar
        label="Order"
        choices={ORDERS}
        chosen={order ?? 'default'}
        onChoose={chosen => onEdit({ kind: 'order', channelId, order: chosen === 'default' ? null : chosen })}
      />
      <Panel>
        <SwitchRow
          label="Hidden"
          hint="Kept in the Lineup, left out of the guide"
          on={hidden}
          onPress={() => onEdit({ kind: 'hide', channelId, hidden: !hidden })}
        />
        <DeleteRow channel={channel} views={views} onDelete={() => onEdit({ kind: 'delete', channelId })} {...back} />
      </Panel>
    </>
  )
}

type NameFieldProps = { name: string; views: ViewsByKey; onRename(name: string): void }

/** What was typed counts as soon as the keyboard closes, and also when the viewer leaves the pane instead. */
function NameField({ name, views, onRename }: NameFieldProps) {
  // The channel's name only seeds the text. From then on the field shows what is typed, and a new
  // `name` doesn't replace it.
  const [text, setText] = useState(name)
  // Blur, submit and leaving the pane can all call this for the same text. Once the channel has
  // the new name, further calls send nothing.
  const { keep } = useStableCallbacks({
    keep() {
      // Spaces at the ends don't count, and a blank field keeps the old name: " News " on a
      // channel called "News" sends nothing.
      const typed = text.trim()
      if (typed && typed !== name) onRename(typed)
    },
  })
  // The effect only returns `keep` as its cleanup, which runs when the field goes away. This
  // relies on `keep` staying the same function: if it changed on each render, the cleanup would
  // rename the channel at every keystroke.
  useEffect(() => keep, [keep])
  return (
    <GlassField
      ref={views.ref(FIRST)}
      label="Channel name"
      value={text}
      style={styles.field}
      onChangeText={setText}
      onBlur={keep}
      onSubmitEditing={keep}
    />
  )
}

type DeleteRowProps = Pick<ChannelPaneProps, 'channel' | 'views' | 'onDeleted' | 'registerBack'> & { onDelete(): void }

function DeleteRow({ channel: { name }, views, onDelete, onDeleted, registerBack }: DeleteRowProps) {
  const [asks, setAsks] = useState(false)
  // Remembers whether the question was up before, so that the row doesn't pull the focus to itself
  // when the pane first opens.
  const asked = useRef(false)
  // Row and question replace each other, so the focused view disappears. A layout effect runs once
  // the new views have their refs, so the focus can move straight on.
  useLayoutEffect(() => {
    // The focus lands on Keep, so a second press of the same button doesn't delete. When the
    // question closes, it returns to the delete row.
    if (asks) views.get('keep')?.requestTVFocus()
    else if (asked.current) views.get('delete')?.requestTVFocus()
    // Set only after the test above, which needs the earlier value.
    asked.current = asks
    if (!asks) return undefined
    // Back now closes the question. The cleanup hands it back when the question closes, and also
    // when the pane goes away with the question still up.
    registerBack(() => setAsks(false))
    return () => registerBack(null)
  }, [asks, views, registerBack])
  if (!asks) return <ActionRow ref={views.ref('delete')} title="Delete channel" onPress={() => setAsks(true)} />
  return (
    <Question title={`Delete ${name}?`} line={`It leaves the Lineup on ${deviceWords.everyDevice}.`}>
      <TextButton ref={views.ref('keep')} small label={`Keep ${name}`} text="Keep" onPress={() => setAsks(false)} />
      <TextButton
        small
        label={`Yes, delete ${name}`}
        text="Delete"
        onPress={() => {
          // The edit goes out first, and only then is the caller told that the channel is gone.
          onDelete()
          onDeleted()
        }}
      />
    </Question>
  )
}

const styles = StyleSheet.create({ field: { flex: 1 } })
