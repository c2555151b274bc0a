// The device's native modules as this host has them: a thin front in the page, the work in the service.

import type { AppUpdateModule, FileCacheModule, NativeDvrModule, SecretStoreModule } from '../../../src/platform/native'
import { link, NativeWebSocket, serviceSocketAddress, serviceToken } from '../net'
import { appState } from '../remote/appState'
import { deviceEvents } from '../toolkit/events'
import { createCatalogDatabase } from './catalogDatabase'
import { launcherIcon } from './launcherIcon'
import { createMainPlayer } from './player/mainPlayer'
import { createSlots } from './player/slots'

/**
 * `front('FileCacheModule', ['read']).read(a)` becomes `link.call('FileCacheModule.read', [a])`.
 * The compiler refuses a name that the module lacks, but the cast hides one that is left out, so a
 * new function has to be added to its list by hand.
 */
function front<T extends object>(module: string, functions: (keyof T & string)[]): T {
  return Object.fromEntries(
    functions.map(name => [name, (...args: unknown[]) => link.call(`${module}.${name}`, args)]),
  ) as T
}

// The service's events go out through the same emitter that the players below use.
link.listen((event, payload) => deviceEvents.emit(event, payload))

const pictures = document.getElementById('video') ?? document.body
const player = createMainPlayer(pictures, deviceEvents.emit.bind(deviceEvents))
const slots = createSlots(pictures, player, deviceEvents.emit.bind(deviceEvents))
// Every status but 'active' makes both the player and the slots leave. On return only the slots
// are called back from here.
appState.onChange(status => {
  if (status === 'active') return slots.comeBack()
  player.leave()
  slots.leave()
})

/**
 * `kavriSettings` is read once, as this module loads, so it has to be set by then. In
 * `PlaybackModule` a function from `slots.calls` takes the place of the player's of the same name.
 */
export const nativeModules = {
  SecretStoreModule: front<SecretStoreModule>('SecretStoreModule', ['read', 'write', 'randomHex']),
  FileCacheModule: front<FileCacheModule>('FileCacheModule', [
    'read',
    'write',
    'appendKey',
    'removeKey',
    'download',
    'readPiece',
    'remove',
  ]),
  AppUpdateModule: {
    ...globalThis.kavriSettings.installed,
    ...front<AppUpdateModule>('AppUpdateModule', ['canInstall', 'openInstallSettings', 'install']),
  },
  NativeDvrModule: front<NativeDvrModule>('NativeDvrModule', [
    'defaultDirectory',
    'scanNetwork',
    'listShares',
    'listFolders',
    'createFolder',
    'testStorage',
    'startRecording',
    'stopRecording',
    'listRecordings',
    'deleteRecording',
    'deletedRecordings',
    'recordingsAmong',
    'syncSchedules',
  ]),
  CatalogDatabaseModule: createCatalogDatabase(serviceSocketAddress, serviceToken, NativeWebSocket),
  PlaybackModule: { ...player, ...slots.calls },
  LauncherIconModule: launcherIcon,
}
