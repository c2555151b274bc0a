/*
 * Shows the form for adding a media server for as long as addingServer is set, over the browse
 * screen or as a screen of its own. An open question on top takes the focus away without
 * unmounting the form, so what was typed stays. Closing and connecting go back to the media setup
 * concern.
 */
import { useEffect } from 'react'
import { StyleSheet, TVEventControl, TVFocusGuideView } from 'react-native'
import { useStore } from 'zustand'
import { AddMediaServer } from '../../../media/addServer/AddMediaServer'
import type { Root } from '../../root'
import { questionOpen } from '../../state/derived/screen'
import { useLayerBack } from './panelBack'

/** Also the whole screen of the first run. */
export function AddServerLayer({ root }: { root: Root }) {
  const { store, services, mediaSetup } = root
  const adding = useStore(store, state => state.addingServer)
  const isCovered = useStore(store, questionOpen)
  const registerBack = useLayerBack(root, 'add-server')
  const isWholeScreen = adding?.from === 'setup'
  useEffect(() => {
    // Elsewhere the browse screen under it sees to that. Without, the remote's menu key would leave the app.
    if (!isWholeScreen) return undefined
    // Enabled on mount and undone by the cleanup, which runs when the layer unmounts or is no
    // longer the whole screen.
    TVEventControl.enableTVMenuKey()
    return () => TVEventControl.disableTVMenuKey()
  }, [isWholeScreen])
  if (!adding) return null
  // The form's key follows the server it starts from, so another start mounts a fresh form.
  return (
    <TVFocusGuideView focusable={!isCovered} style={StyleSheet.absoluteFill}>
      <AddMediaServer
        key={adding.start?.id ?? 'add'}
        client={services.mediaClient}
        choice={services.libraryChoice}
        start={adding.start}
        onClose={mediaSetup.close}
        onConnected={mediaSetup.connected}
        registerBack={registerBack}
      />
    </TVFocusGuideView>
  )
}
