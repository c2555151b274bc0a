/*
 * Runs the real `AddMediaServer` flow against a made-up client, so each step can be seen without a
 * server. The client's answers come after set delays, and the page's query string can turn some of
 * them into errors. Two buttons open the flow, from the beginning or at a server already
 * connected, and while it is open the hardware back button is handed to it.
 */
import { useEffect, useRef, useState } from 'react'
import { BackHandler, StyleSheet, View } from 'react-native'
import { createJsonLibraryChoice } from '../../../../src/household/libraryChoice'
import { AddMediaServer } from '../../../../src/media/addServer/AddMediaServer'
import { MediaServerError } from '../../../../src/media/errors'
import type { MediaClient, MediaConnection, MediaLibrary } from '../../../../src/media/records'
import { createMemoryPort } from '../../../../src/platform/stores/ports'
import { TextButton } from '../../../../src/ui/glass/TextButton'
import { u } from '../../../../src/ui/theme/layout'

const den: MediaConnection = { id: 'plex:den', provider: 'plex', name: 'Den' }
/**
 * Read once when the module loads, so a changed query string takes effect after a reload.
 */
const asked = new URLSearchParams(location.search)

const wait = (ms: number) => new Promise(resolve => setTimeout(resolve, ms))
const names = [
  'Films',
  'Shows',
  'Kids',
  'Concerts and other evenings at the harbour',
  'Old tapes',
  'More',
  'Still more',
]

/** Servers that aren't there. The address says what goes wrong: /gallery?whole&fails=server-unavailable#MediaServer */
const client: Partial<MediaClient> = {
  startPlexLink: async () => ({ id: 'plex-link:1', code: 'H4KX' }),
  async waitForApproval(id) {
    // The wait comes before the failure check, so the waiting state is seen for four seconds even
    // when an error follows.
    await wait(4000)
    failIfAsked()
    const address = 'https://192-168-1-20.0123456789abcdef0123456789abcdef.plex.direct:32400'
    const long = 'A server with a name that nobody could read out in one breath, on a shelf'
    const servers = ['Den', long, 'Ann’s films', 'Bo', 'Attic', 'Harbour Street 12'].map(name => ({
      id: name,
      name,
      baseUrls: [address],
    }))
    // The id tells which way of linking is waiting: `plex-link:1` gets the six servers, while
    // `jellyfin-quick:1` gets an empty list.
    return { servers: id.startsWith('plex') ? servers : [] }
  },
  startQuickConnect: async () => ({ id: 'jellyfin-quick:1', code: '493817' }),
  async complete() {
    await wait(500)
    return den
  },
  async signIn() {
    await wait(2000)
    failIfAsked()
    return den
  },
  async startHandoff() {
    await wait(500)
    // The handoff has its own parameter, so it can fail while the other steps still work.
    if (asked.has('handoff')) throw new MediaServerError('unavailable', asked.get('handoff') ?? '')
    return {
      id: 'slot',
      url: 'https://kavri.example/handoff#0123456789abcdef0123456789abcdef0123456789ab',
      expiresAt: 0,
    }
  },
  // Never settles, so the flow stays at its waiting step until the viewer does something else.
  waitForHandoff: () => new Promise(() => {}),
  cancelHandoff() {},
  async libraries() {
    await wait(1000)
    failIfAsked()
    // Kinds alternate by position: Films at 0 is a movie library, Shows at 1 a series library,
    // Kids at 2 movies again.
    return names.map((name, index): MediaLibrary => ({ id: name, name, kind: index % 2 ? 'series' : 'movie' }))
  },
}

function failIfAsked(): void {
  if (asked.has('fails')) throw new MediaServerError('unavailable', asked.get('fails') ?? '')
}

export function MediaServer() {
  // Null means closed, `'new'` opens the flow without a connection, and a connection opens it for
  // that server.
  const [start, setStart] = useState<MediaConnection | 'new' | null>(null)
  // The initialiser runs once, so closing and reopening the flow meets the same choices; they last
  // as long as this component stays mounted.
  const [choice] = useState(() => createJsonLibraryChoice(createMemoryPort()))
  // A ref, so the flow can swap its back handler at each step without a render or a new
  // subscription.
  const back = useRef<(() => void) | null>(null)
  useEffect(() => {
    // With the flow closed there is no listener, and the back button does whatever it does
    // elsewhere in the gallery.
    if (!start) return
    const subscription = BackHandler.addEventListener('hardwareBackPress', () => {
      if (back.current) back.current()
      else setStart(null)
      // True marks the press as handled, so no earlier listener or default action runs as well.
      return true
    })
    return () => subscription.remove()
  }, [start])
  return (
    <>
      <View style={styles.buttons}>
        <TextButton label="Add a media server" onPress={() => setStart('new')} />
        <TextButton label="Choose its libraries" onPress={() => setStart(den)} />
      </View>
      {start && (
        <View style={styles.screen}>
          <AddMediaServer
            client={client as MediaClient}
            choice={choice}
            start={start === 'new' ? undefined : start}
            onClose={() => setStart(null)}
            onConnected={() => {}}
            registerBack={handler => {
              back.current = handler
            }}
          />
        </View>
      )}
    </>
  )
}

const styles = StyleSheet.create({
  buttons: { flexDirection: 'row', gap: u(24) },
  screen: { ...StyleSheet.absoluteFill },
})
