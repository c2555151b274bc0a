// The screen on which a viewer makes the channels their own. It keeps nothing: every change goes out as one edit, and comes
// back in the lineup.

import { useEffect, useLayoutEffect, useMemo, useRef, useState } from 'react'
import { ScrollView, StyleSheet, View } from 'react-native'
import type { MediaCatalog } from '../../media/records'
import { BrandMark } from '../../ui/brand/BrandMark'
import { useViewsByKey, type ViewsByKey } from '../../ui/glass/viewsByKey'
import { BrandText } from '../../ui/theme/BrandText'
import { font } from '../../ui/theme/fonts'
import { u } from '../../ui/theme/layout'
import { themedStyles } from '../../ui/theme/themedStyles'
import { useStableCallbacks } from '../../ui/useStableCallbacks'
import type { ContentPart, LineupEdit } from '../edits'
import type { Channel, Lineup } from '../lineup'
import { BlockPane } from './BlockPane'
import { BlocksPane, blockKey } from './BlocksPane'
import { ChannelPane } from './ChannelPane'
import { ChannelsPane } from './ChannelsPane'
import { ContentPane } from './ContentPane'
import { LogoPane } from './LogoPane'
import { channelOf, FIRST, firstPanes, liveChannels, mended, type Pane } from './panes'
import type { PosterOf } from './TitlePoster'
import { TitlesPane } from './TitlesPane'
import { freeBlock } from './times'
import { blockName, newName } from './words'

/**
 * The logo a new channel starts with, until another is chosen.
 */
const NEW_LOGO = 'curated-collection-mark-01'

export type LineupEditorProps = {
  lineup: Lineup
  /** null while the libraries load. */
  catalog: MediaCatalog | null
  /** The channel to open at, instead of the whole lineup. */
  start?: string | undefined
  posterOf?: PosterOf | undefined
  /**
   * The owner applies the edit; its effect is seen here only through the next `lineup`.
   */
  onEdit(edit: LineupEdit): void
  onClose(): void
  /**
   * Gets a handler while the editor is mounted, and null when it goes.
   */
  registerBack(handler: (() => void) | null): void
}

/**
 * Keeps a stack of panes and draws the topmost. Opening a pane pushes it, going back drops it, and
 * an empty stack closes the editor. Channels are looked up in `lineup` at each render, so a pane
 * carries only ids and indexes.
 */
export function LineupEditor(props: LineupEditorProps) {
  const { lineup, onEdit, onClose, registerBack } = props
  const styles = useStyles()
  const views = useViewsByKey()
  // `start` counts only at the first render; a later change of it does not move the editor.
  const [kept, setPanes] = useState(() => firstPanes(lineup, props.start))
  // `mended` has to return the very array it was given when there is nothing to change. A new
  // array each time would set the state in every render without end.
  const panes = mended(kept, lineup)
  // Setting the state while rendering makes React start over at once with the mended stack. An
  // empty stack is not stored; the effect below closes the editor instead.
  if (panes !== kept && panes.length > 0) setPanes(panes)
  const pane = panes.at(-1)
  const channel = pane && channelOf(pane, lineup)
  const channels = useMemo(() => liveChannels(lineup), [lineup])
  // The key of the view that gets the focus after going back. Set by `back`, then read and cleared
  // by the layout effect.
  const returnTo = useRef<string | undefined>(undefined)
  // The key of the Up or Down button last pressed, held until the edited lineup arrives.
  const moving = useRef<string | undefined>(undefined)
  // A handler with which the open pane takes over the back key. Opening and going back both clear
  // it, so that it does not act for the next pane.
  const paneBack = useRef<(() => void) | null>(null)
  const scroller = useRef<ScrollView>(null)
  const column = useRef<View>(null)
  const height = useRef(0)

  const calls = useStableCallbacks({
    // The `from` of a pane names the view in the pane beneath it to which the focus returns.
    open(next: Pane) {
      paneBack.current = null
      setPanes([...panes, next])
    },
    // Dropping the only pane would leave nothing to show, so the editor closes instead.
    back() {
      paneBack.current = null
      returnTo.current = pane?.from
      if (panes.length > 1) setPanes(panes.slice(0, -1))
      else onClose()
    },
    registerPaneBack(handler: (() => void) | null) {
      paneBack.current = handler
    },
    // The id is made here and not by the owner, so the same press can ask for the channel and open
    // its pane.
    create() {
      const channelId = newId()
      onEdit({ kind: 'create', channelId, name: newName(channels), logo: NEW_LOGO })
      calls.open({ kind: 'channel', id: channelId, from: FIRST })
    },
    move({ id: channelId }: Channel, to: number, by: string) {
      moving.current = by
      onEdit({ kind: 'move', channelId, to })
    },
    // Choosing the logo the channel already has sends no edit, but still goes back.
    chooseLogo(logo: string) {
      if (channel && logo !== channel.logo) onEdit({ kind: 'logo', channelId: channel.id, logo })
      calls.back()
    },
  })

  const isGone = panes.length === 0
  // Closing calls into the owner, which must wait until rendering is done.
  useEffect(() => {
    if (isGone) onClose()
  }, [isGone, onClose])
  useEffect(() => {
    // `paneBack` is read at the press and not at registration, so a pane can set or clear its
    // handler without registering with the owner again.
    registerBack(() => (paneBack.current ?? calls.back)())
    return () => registerBack(null)
  }, [registerBack, calls])

  // A pane that opens or comes back into view has the focus before it is seen.
  const shown = `${panes.length} ${pane?.kind}`
  // biome-ignore lint/correctness/useExhaustiveDependencies: another pane is what moves the focus.
  useLayoutEffect(() => {
    // After `back` this is the row the viewer came from, after `open` it is undefined and the
    // first view gets the focus. The same happens if the wanted view no longer exists. It is
    // cleared first, so that it serves one change of pane only.
    const wanted = returnTo.current
    returnTo.current = undefined
    const view = (wanted !== undefined && views.get(wanted)) || views.get(FIRST)
    view?.requestTVFocus()
  }, [shown, views])
  // The button went along with its channel. A view that moves among others loses the focus, and nothing scrolls after it.
  // biome-ignore lint/correctness/useExhaustiveDependencies: the edited lineup is what moved it.
  useLayoutEffect(() => {
    // Undefined after any edit that was not a move, and the focus then stays where it is. After a
    // move the button is brought to the middle: at y 900 with height 60 in a view of 700, the
    // scroll goes to 900 + (60 - 700) / 2 = 580. A button at y 100 would give -220, which becomes
    // 0.
    const button = moving.current === undefined ? undefined : views.get(moving.current)
    moving.current = undefined
    if (!button || !column.current) return
    button.requestTVFocus()
    button.measureLayout(column.current, (_x, y, _width, buttonHeight) =>
      scroller.current?.scrollTo({ y: Math.max(0, y + (buttonHeight - height.current) / 2) }),
    )
  }, [lineup, views])

  // No pane is left only while the editor is about to close.
  if (!pane) return null
  // These two bring a list that scrolls by itself, so they get a plain view that fills the
  // remaining height. The others share a ScrollView whose key is `shown`, so another pane begins
  // at the top and not where the last one was scrolled to.
  const isList = pane.kind === 'logo' || pane.kind === 'titles'
  const body = <PaneBody {...props} pane={pane} channel={channel} channels={channels} views={views} calls={calls} />
  return (
    <View style={styles.screen}>
      <View style={styles.brand}>
        <BrandMark />
      </View>
      <BrandText numberOfLines={1} style={styles.title}>
        {titleOf(pane, channel)}
      </BrandText>
      {isList ? (
        <View style={styles.list}>{body}</View>
      ) : (
        <ScrollView
          key={shown}
          ref={scroller}
          showsVerticalScrollIndicator={false}
          onLayout={({ nativeEvent }) => {
            // The height of the visible part, not of the content; centring a moved button needs
            // it.
            height.current = nativeEvent.layout.height
          }}
        >
          <View ref={column} style={styles.rows}>
            {body}
          </View>
        </ScrollView>
      )}
    </View>
  )
}

type Calls = {
  open(pane: Pane): void
  back(): void
  registerPaneBack(handler: (() => void) | null): void
  create(): void
  move(channel: Channel, to: number, by: string): void
  chooseLogo(logo: string): void
}

type BodyProps = LineupEditorProps & {
  pane: Pane
  channel: Channel | undefined
  channels: readonly Channel[]
  views: ViewsByKey
  calls: Calls
}

/**
 * Turns the topmost pane into its component and binds the callbacks to the channel and block it is
 * about. The list comes first, as it alone needs no channel.
 */
function PaneBody({ pane, channel, channels, views, calls, lineup, catalog, posterOf, onEdit }: BodyProps) {
  if (pane.kind === 'list') {
    // The id is also the key of the channel's row in `ChannelsPane`, so going back lands on that
    // row.
    const open = ({ id }: Channel) => calls.open({ kind: 'channel', id, from: id })
    return (
      <ChannelsPane
        lineup={lineup}
        channels={channels}
        views={views}
        onNew={calls.create}
        onOpen={open}
        onMove={calls.move}
      />
    )
  }
  if (!channel) return null
  const { id: channelId, blocks } = channel
  switch (pane.kind) {
    case 'channel':
      return (
        <ChannelPane
          key={channelId}
          channel={channel}
          views={views}
          onEdit={onEdit}
          onOpen={calls.open}
          onDeleted={calls.back}
          registerBack={calls.registerPaneBack}
        />
      )
    case 'logo':
      return <LogoPane logo={channel.logo} views={views} onChoose={calls.chooseLogo} />
    case 'content':
    case 'titles': {
      // Without a `block` the pane is about the channel's own content, with one about the content
      // of that time block. An index that no longer has a block draws nothing.
      const { id, block } = pane
      const content = block === undefined ? channel.content : blocks[block]?.content
      if (!content) return null
      // Spread into both the edit and the next pane, so that titles opened from a block change
      // that same block.
      const ofBlock = block === undefined ? {} : { block }
      const change = (kind: 'add' | 'remove', part: ContentPart) => onEdit({ kind, channelId, part, ...ofBlock })
      const inputs = { catalog, content, views, onChange: change }
      if (pane.kind === 'titles') return <TitlesPane {...inputs} posterOf={posterOf} />
      return <ContentPane {...inputs} onTitles={() => calls.open({ kind: 'titles', id, ...ofBlock, from: FIRST })} />
    }
    case 'blocks': {
      const open = (block: number, from: string) => calls.open({ kind: 'block', id: channelId, block, from })
      const add = () => {
        // Without a free block nothing is sent, and false tells the pane that none was added.
        const block = freeBlock(blocks)
        if (!block) return false
        onEdit({ kind: 'block', channelId, block })
        // The index the new block will have: with two blocks, 0 and 1, it opens 2. This holds only
        // as long as an edit without an index appends.
        open(blocks.length, FIRST)
        return true
      }
      return <BlocksPane blocks={blocks} views={views} onAdd={add} onOpen={block => open(block, blockKey(block))} />
    }
    case 'block': {
      const index = pane.block
      // Undefined once the block is gone, and then nothing is drawn.
      const block = blocks[index]
      return (
        block && (
          <BlockPane
            block={block}
            index={index}
            blocks={blocks}
            views={views}
            onChange={changed => onEdit({ kind: 'block', channelId, index, block: changed })}
            onContent={() => calls.open({ kind: 'content', id: channelId, block: index, from: 'content' })}
            onRemove={() => {
              // A null block in the edit stands for removal. The pane is left at once, since its
              // index would now mean another block or none.
              onEdit({ kind: 'block', channelId, index, block: null })
              calls.back()
            }}
          />
        )
      )
    }
  }
}

function titleOf(pane: Pane, channel: Channel | undefined): string {
  if (pane.kind === 'list' || !channel) return 'Edit lineup'
  const { name, blocks } = channel
  // Not every kind of pane has a `block`, and where it is optional it may be undefined; in both
  // cases the title names the channel alone.
  const block = 'block' in pane && pane.block !== undefined ? blocks[pane.block] : undefined
  switch (pane.kind) {
    case 'channel':
      return name
    case 'logo':
      return `${name} logo`
    case 'content':
      return block ? `${blockName(block)} on ${name}` : `What ${name} plays`
    case 'titles':
      return `${block ? blockName(block) : name} titles`
    case 'blocks':
      return `${name} timed blocks`
    case 'block':
      return block ? `${blockName(block)} on ${name}` : name
  }
}

/**
 * Up to eight random characters, after cutting off the leading `0.`, and then the time in base 36.
 * Nothing compares the result with the ids in the lineup.
 */
function newId(): string {
  return `custom-${Math.random().toString(36).slice(2, 10)}${Date.now().toString(36)}`
}

const useStyles = themedStyles(color =>
  StyleSheet.create({
    screen: { ...StyleSheet.absoluteFill, paddingTop: u(140), paddingHorizontal: u(128), backgroundColor: color.stage },
    brand: { position: 'absolute', left: u(128), top: u(56) },
    title: {
      color: color.ivory,
      fontFamily: font.display,
      fontSize: u(68),
      lineHeight: u(80),
      marginBottom: u(20),
    },
    rows: { gap: u(20), paddingTop: u(8), paddingBottom: u(100) },
    list: { flex: 1, gap: u(16), marginBottom: u(40) },
  }),
)
