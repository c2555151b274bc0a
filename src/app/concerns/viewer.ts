// Whose television this is just now, and what they have set: places in films, languages, menu and more.

import { createJsonHideAdult } from '../../device/controls/hideAdult'
import { defaultViewer } from '../../device/defaultViewer'
import { createInMemoryMediaSettings, createJsonMediaSettings, type MediaSettings } from '../../household/mediaSettings'
import { createInMemoryMenuSettings, createJsonMenuSettings, type MenuSettings } from '../../household/menu'
import type { Source } from '../../live/records'
import { createMemoryPort, type TextPort } from '../../platform/stores/ports'
import type { PlaybackController } from '../../playback/controller'
import {
  createInMemoryAudioPreference,
  createInMemorySubtitlePreference,
  createJsonAudioPreference,
  createJsonSubtitlePreference,
} from '../../playback/languages'
import { createInMemoryResumePositions, createJsonResumePositions } from '../../playback/resumePositions'
import { createInMemorySportsSettings, createJsonSportsSettings, type SportsSettings } from '../../sports/settings'
import type { Holders } from '../holders'
import type { Stop } from '../ports'
import type { AppStore } from '../state/appState'
import { profilesOf } from '../state/derived/device'
import { NOTHING, step } from '../step'

export type ViewerPorts = {
  store: AppStore
  holders: Holders
  /** One small text under a key of the secure store. */
  secret(key: string): TextPort
  currentProfile: { get(): Promise<string | null>; set(id: string): Promise<void> }
  controller: Pick<PlaybackController, 'keepPosition'>
}

export function createViewer({ store, holders, secret, currentProfile, controller }: ViewerPorts) {
  let menuSettings = createInMemoryMenuSettings()
  let sportsSettings = createInMemorySportsSettings()
  let hidesAdult = createJsonHideAdult(createMemoryPort())
  let mediaSettings = createInMemoryMediaSettings()

  return {
    async readProfile(): Promise<void> {
      const profileId = await currentProfile.get().catch(() => null)
      store.setState({ ...(profileId && { profileId }), profileRead: true })
    },

    /** A profile that left the household gives way to one that needs no PIN. */
    chooseDefault(): void {
      const { bootstrap, profileId, profileRead } = store.getState()
      if (!profileRead || bootstrap?.status !== 'active') return
      const id = defaultViewer(bootstrap.profiles, profileId)
      if (id === null || id === profileId) return
      store.setState({ profileId: id })
      currentProfile.set(id).catch(ignored)
    },

    /** Moves every per-profile store to the profile's own keys. Answers what ends the move when the profile changes. */
    openStores(profileId: string | null): Stop {
      const owner = profileId ?? 'none'
      let left = false
      async function fill<T>(value: Promise<T>, use: (value: T) => void): Promise<void> {
        try {
          const ready = await value
          if (!left) use(ready)
        } catch {
          // The viewer goes on with fresh values; the stored ones are not touched.
        }
      }

      fill(
        // Positions that can't be read start anew: the last viewer's would be written down as this one's.
        createJsonResumePositions(secret(`resume:${owner}`)).catch(() => createInMemoryResumePositions()),
        positions => {
          // A film may play on in the small window. Whoever began it goes on from here another day.
          controller.keepPosition()
          holders.resume.current = positions
        },
      )
      holders.subtitles.current = createInMemorySubtitlePreference()
      fill(createJsonSubtitlePreference(secret(`subtitles:${owner}`)), preference => {
        holders.subtitles.current = preference
      })
      holders.audio.current = createInMemoryAudioPreference()
      fill(createJsonAudioPreference(secret(`audio:${owner}`)), preference => {
        holders.audio.current = preference
        store.setState({ audio: preference.read() })
      })
      store.setState({ menuChanges: {}, audio: null, sports: null, hideAdult: null, mediaSettings: null })
      menuSettings = createJsonMenuSettings(secret(`menu:${owner}`))
      sportsSettings = createJsonSportsSettings(secret(`sports:${owner}`))
      mediaSettings = createJsonMediaSettings(secret(`media:${owner}`))
      fill(mediaSettings.get(), media => store.setState({ mediaSettings: media }))
      fill(menuSettings.get(), menuChanges => store.setState({ menuChanges }))
      fill(sportsSettings.get(), sports => store.setState({ sports }))
      hidesAdult = createJsonHideAdult(secret(`adult:${owner}`))
      fill(hidesAdult.get(), hideAdult => store.setState({ hideAdult }))
      return () => {
        left = true
      }
    },

    /** Every viewer goes on where they left a film, also once its provider came back under another address. */
    async movePositions(former: Source, source: Source): Promise<void> {
      holders.resume.current.moveSource(former, source)
      const { profileId } = store.getState()
      const others = profilesOf(store.getState()).filter(({ id }) => id !== profileId)
      await Promise.all(
        others.map(async ({ id }) => {
          const positions = await createJsonResumePositions(secret(`resume:${id}`))
          positions.moveSource(former, source)
        }),
      )
    },

    hideAdult(hideAdult: boolean): void {
      store.setState({ hideAdult })
      hidesAdult.set(hideAdult).catch(ignored)
    },

    /** The language may have been chosen over the picture since. */
    readAudio(): void {
      if (store.getState().audio) store.setState({ audio: holders.audio.current.read() })
    },

    // What the viewer sets holds at once, and for this run whether or not it can be kept.

    chooseAudio(language: string | null): void {
      holders.audio.current.write({ language })
      store.setState({ audio: { language } })
    },

    changeMenu(menuChanges: MenuSettings): void {
      store.setState({ menuChanges })
      menuSettings.set(menuChanges).catch(ignored)
    },

    changeSports(sports: SportsSettings): void {
      store.setState({ sports })
      sportsSettings.set(sports).catch(ignored)
    },

    changeMedia(media: MediaSettings): void {
      store.setState({ mediaSettings: media })
      mediaSettings.set(media).catch(ignored)
    },

    /** Whoever adds a server wants to see it. Stored only where it says otherwise. */
    turnMediaOn(): void {
      const wasOff = store.getState().mediaSettings?.enabled === false
      store.setState({ mediaSettings: { enabled: true } })
      if (wasOff) mediaSettings.set({ enabled: true }).catch(ignored)
    },
  }
}

export type Viewer = ReturnType<typeof createViewer>

export const READ_VIEWER = step('read who watched last', NOTHING, ({ viewer }) => void viewer.readProfile())

export const CHOOSE_VIEWER = step(
  'choose a viewer',
  state => [state.profileRead, state.bootstrap, state.profileId],
  ({ viewer }) => viewer.chooseDefault(),
)

export const OPEN_VIEWER_STORES = step(
  'open the stores of whoever watches',
  state => [state.profileId],
  ({ viewer, store }) => viewer.openStores(store.getState().profileId),
)

function ignored(): void {}
