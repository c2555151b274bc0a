import { siteLabel } from '../../device/pairTexts'
import { CONTROL_PLANE_URL } from '../../platform/build'

/** How far an update has come. */
export type UpdateState =
  | { kind: 'offer' | 'installer' | 'failed' }
  /** The viewer has to allow it first. Null before the device's setting was asked for, then whether it opened. */
  | { kind: 'permission'; settingsOpened: boolean | null }
  | { kind: 'downloading'; share: number }

export type UpdateView = {
  status: string
  /** What the first button shows, says and does; off during the download, and "Later" with it. */
  button: string
  spoken: string
  action: 'update' | 'open-setting' | null
}

/** Where the package can be fetched by hand. */
const APK_ADDRESS = `${siteLabel(CONTROL_PLANE_URL)}/apk`

const UPDATE = { button: 'Update now', spoken: 'Update now', action: 'update' } as const
const OPEN = { button: 'Open setting', spoken: 'Open setting', action: 'open-setting' } as const

export function updateView(state: UpdateState): UpdateView {
  switch (state.kind) {
    case 'offer':
      return { ...UPDATE, status: 'It takes about a minute. Your sources and settings stay.' }
    case 'permission':
      if (state.settingsOpened === null) {
        const status = 'First, let Kavri install its own updates. Open the setting and turn on Kavri.'
        return { ...OPEN, status }
      }
      if (state.settingsOpened) {
        return { ...UPDATE, button: 'Try again', status: 'Turn on Kavri, press Back, then try again.' }
      }
      return {
        ...OPEN,
        status:
          'Go to Settings, then My Fire TV, then Developer options, then Install unknown apps, and turn on Kavri. Then come back and try again.',
      }
    case 'downloading':
      return { ...UPDATE, action: null, status: `Downloading… ${Math.round(state.share * 100)}%` }
    case 'installer':
      return { ...UPDATE, status: 'Choose Install on the next screen. Kavri opens again when it’s done.' }
    case 'failed': {
      const status = `That didn’t work. Try again, or open Downloader and enter ${APK_ADDRESS}.`
      return { status, button: 'Try again', spoken: 'Try again', action: 'update' }
    }
  }
}
