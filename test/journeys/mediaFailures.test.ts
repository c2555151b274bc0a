// Two media servers, and what can become of one of them while the other goes on.

import { expect, onTestFinished, test } from 'vitest'
import { leaveSettings, openSettings } from '../driver/settings'
import { startTelevision, type Television } from '../driver/television'
import type { MediaBrowserStandIn } from '../servers/media/mediaBrowser'
import { MEDIA_LOGIN } from '../servers/media/mediaBrowser'

/** On the screen that adds a server. */
async function signIn(tv: Television, provider: 'jellyfin' | 'emby', address: string): Promise<void> {
  // Expects the row of makes to be open with the focus on Plex, from where the others lie to the
  // right.
  await tv.focusOn('Plex')
  await tv.walk('right', provider === 'emby' ? 'Emby' : 'Jellyfin')
  await tv.press('ok')
  await tv.focusOn('Address field')
  await tv.type(address)
  // After the address, Jellyfin first offers Quick Connect. Right and OK pass it by for the typed
  // login, while Emby goes straight to the user name.
  if (provider === 'jellyfin') {
    await tv.focusOn('Quick Connect')
    await tv.press('right', 'ok')
  }
  await tv.focusOn('Username field')
  await tv.type(MEDIA_LOGIN.username)
  await tv.focusOn('Password field')
  await tv.type(MEDIA_LOGIN.password)
  // A label ending in ", shown" belongs to a library, so reaching one means that the login was
  // accepted.
  await tv.focusOn(/, shown$/)
  // Leaves the libraries as they are, without changing the choice.
  await tv.back()
  await tv.focusOn('Done')
  await tv.press('ok')
}

async function openMediaServers(tv: Television): Promise<void> {
  await tv.openTab('Home')
  await openSettings(tv)
  await tv.walk('down', 'Media servers')
  await tv.press('ok')
  await tv.wait('My media servers')
}

test('a server that breaks off, or no longer knows the television, says so, and all films stay', async () => {
  const tv = await startTelevision({ servers: ['jellyfin', 'emby/cut-off'] })
  onTestFinished(tv.stop)
  // The cast is not checked: a name missing from the list above would give undefined and fail only
  // where it is used.
  const server = (name: string) => tv.servers[name]?.server as MediaBrowserStandIn
  await tv.pair()
  await tv.walk('right', 'Your media servers')
  await tv.press('ok')
  await signIn(tv, 'jellyfin', server('jellyfin').address)
  await tv.wait('The Glass Ferry')

  // The other one is added in the settings, and breaks off in the middle of its titles.
  await openMediaServers(tv)
  await tv.walk('down', 'Add a media server')
  await tv.press('ok')
  await signIn(tv, 'emby', server('emby/cut-off').address)
  // The login and the list of libraries still worked. The break comes later, while titles are
  // read, so the server is already among those connected.
  await tv.wait('can’t be reached right now')

  await leaveSettings(tv)
  await tv.openTab('Movies')
  await tv.wait('Recently added')
  // The failure of one server must not take away the films of the other.
  await tv.wait('The Glass Ferry')

  // The owner of the first one ends this television's sign-in. What it lists stays, and tells why it doesn't play.
  server('jellyfin').revoke()
  await tv.walk('down', 'The Glass Ferry')
  await tv.press('ok')
  await tv.focusOn('Play')
  await tv.press('ok')
  await tv.wait('Its media server needs signing in again.')
  await openMediaServers(tv)
  await tv.wait('127.0.0.1 needs signing in again. Disconnect it, then add it again.')
  await leaveSettings(tv)
  await tv.openTab('Movies')
  await tv.wait('The Glass Ferry')

  await openMediaServers(tv)
  // The names only count two rounds. Both servers have the same label, so each round disconnects
  // the first one it meets on the way down.
  for (const _ of ['jellyfin', 'emby']) {
    await tv.walk('down', 'Choose libraries from 127.0.0.1')
    await tv.press('right', 'ok')
    await tv.walk('right', 'Yes, disconnect 127.0.0.1')
    await tv.press('ok')
    // The question has to be gone before the next round, which would otherwise start walking while
    // it is still open.
    await tv.gone('Its movies and shows leave this TV.')
  }
  await leaveSettings(tv)
  await tv.openTab('Movies')
  // Movies makes this offer once no server is left, which also shows that both were really
  // removed.
  await tv.walk('down', 'Add your Plex, Jellyfin or Emby')
  await tv.press('ok')
  // The server that ended the earlier sign-in is added afresh, so the old refusal must not stick
  // to its address.
  await signIn(tv, 'jellyfin', server('jellyfin').address)
  await tv.wait('The Glass Ferry')
  await tv.focusOn('Movies')
  // Lost connections and refused sign-ins are expected states, and none of them may surface as an
  // error of the page.
  expect(tv.errors).toEqual([])
})
