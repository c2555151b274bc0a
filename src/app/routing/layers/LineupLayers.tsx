// Over the settings, or over the browse screen: the channels being built, and the editor of the lineup.

import { useMemo } from 'react'
import { StyleSheet, TVFocusGuideView } from 'react-native'
import { useStore } from 'zustand'
import { useShallow } from 'zustand/react/shallow'
import { ChannelBuildScreen } from '../../../channels/BuildScreen'
import { LineupEditor } from '../../../channels/editor/LineupEditor'
import { posterReader } from '../../../media/stored/lookups'
import type { Root } from '../../root'
import { channelCatalog } from '../../state/derived/channels'
import { questionOpen } from '../../state/derived/screen'
import { isKids } from '../../state/derived/viewer'
import { useLayerBack } from './panelBack'

/**
 * Lasts as long as channelBuild is set. The screen goes when the store drops that value, not when
 * the viewer presses close.
 */
export function BuildLayer({ root: { store, channels } }: { root: Root }) {
  const build = useStore(store, state => state.channelBuild)
  const isCovered = useStore(store, questionOpen)
  if (!build) return null
  // Under a question the screen stays mounted and only stops taking the focus, so it keeps its own
  // state.
  return (
    <TVFocusGuideView focusable={!isCovered} style={StyleSheet.absoluteFill}>
      <ChannelBuildScreen state={build} onClose={channels.closeBuild} />
    </TVFocusGuideView>
  )
}

export function EditorLayer({ root }: { root: Root }) {
  const { store, channels, media } = root
  // For a child's profile the editor reads as null, whatever lineupEditor holds in the store.
  const { editor, lineup, catalog, isStored, isCovered } = useStore(
    store,
    useShallow(state => ({
      editor: isKids(state) ? null : state.lineupEditor,
      lineup: state.lineup,
      catalog: channelCatalog(state),
      isStored: state.mediaRows !== null,
      isCovered: questionOpen(state),
    })),
  )
  // This and the memo below are hooks, so they run before the early return, even with no editor
  // open.
  const registerBack = useLayerBack(root, 'lineup')
  // There is no poster reader until mediaRows is set. The memo follows only whether rows are
  // there, so later rows that replace the first ones don't make a new reader.
  const posterOf = useMemo(() => (isStored ? posterReader(media.posters) : undefined), [isStored, media])
  if (!editor || !lineup) return null
  return (
    <TVFocusGuideView focusable={!isCovered} style={StyleSheet.absoluteFill}>
      <LineupEditor
        lineup={lineup}
        catalog={catalog}
        start={editor.channelId}
        posterOf={posterOf}
        onEdit={channels.edit}
        onClose={channels.closeEditor}
        registerBack={registerBack}
      />
    </TVFocusGuideView>
  )
}
