/*
 * Lists a channel's timed blocks below a row that adds one. Blocks have no id, so a row's position
 * serves as its key, as the name of its view and as what `onOpen` receives. Adding is left to the
 * caller, whose answer decides whether the notice about a full week appears.
 */
import { useState } from 'react'
import type { ViewsByKey } from '../../ui/glass/viewsByKey'
import { ActionRow } from '../../ui/rows/ActionRow'
import { Panel } from '../../ui/rows/Panel'
import { PaneText } from '../../ui/rows/PaneText'
import type { TimeBlock } from '../lineup'
import { FIRST } from './panes'
import { PlusMark } from './Rows'
import { blockName, contentSummary } from './words'

type Props = {
  blocks: readonly TimeBlock[]
  views: ViewsByKey
  /** Answers false when the week is full. */
  onAdd(): boolean
  onOpen(block: number): void
}

/**
 * Exported so that other code can name the same row: the first block's view is `block 0`.
 */
export const blockKey = (block: number) => `block ${block}`

export function BlocksPane({ blocks, views, onAdd, onOpen }: Props) {
  // Holds the outcome of the last press on "New block", so the notice stays until a later press
  // succeeds or the pane closes.
  const [isFull, setFull] = useState(false)
  return (
    <>
      <PaneText>Each week at these times, the block plays its own titles instead.</PaneText>
      <Panel>
        <ActionRow
          ref={views.ref(FIRST)}
          title="New block"
          line="Days, a start and an end, and what it plays"
          mark={<PlusMark />}
          onPress={() => setFull(!onAdd())}
        />
        {blocks.map((block, at) => (
          <ActionRow
            // biome-ignore lint/suspicious/noArrayIndexKey: a block is known by its place alone.
            key={at}
            ref={views.ref(blockKey(at))}
            title={blockName(block)}
            line={contentSummary(block.content)}
            oneLine
            onPress={() => onOpen(at)}
          />
        ))}
      </Panel>
      {isFull && <PaneText kind="notice">This channel has no free time left.</PaneText>}
    </>
  )
}
