import { useLayoutEffect, useRef, useState } from 'react'
import type { View } from 'react-native'
import type { AppUpdate } from '../../device/client'
import { TextButton } from '../../ui/glass/TextButton'
import { PromptFrame } from '../onboarding/PromptFrame'
import type { Installer } from './installer'
import { type UpdateState, updateView } from './promptView'

export type UpdatePromptProps = { update: AppUpdate; installer: Installer; onLater(): void }

/** Offers a new version, and takes the viewer as far as the system's installer. */
export function UpdatePrompt({ update, installer, onLater }: UpdatePromptProps) {
  const { state, press } = useUpdate(update, installer)
  const { status, button, spoken, action } = updateView(state)
  const isBusy = action === null
  const primary = useRef<View>(null)
  useLayoutEffect(() => {
    if (!isBusy) primary.current?.requestTVFocus()
  }, [isBusy])
  return (
    <PromptFrame eyebrow="Update available" title={`Kavri ${update.versionName}`} notes={update.notes} status={status}>
      <TextButton
        ref={primary}
        primary
        label={spoken}
        text={button}
        disabled={isBusy}
        hasTVPreferredFocus
        onPress={() => press(action)}
      />
      <TextButton label="Later" disabled={isBusy} onPress={onLater} />
    </PromptFrame>
  )
}

function useUpdate(update: AppUpdate, installer: Installer) {
  const [state, setState] = useState<UpdateState>({ kind: 'offer' })
  // The device may take its time to say whether the app may install. A second press would start a second download, which
  // the installer refuses, and the refusal would stand over the first one.
  const running = useRef(false)

  async function install(): Promise<void> {
    try {
      if (!(await installer.canInstall())) return setState({ kind: 'permission', settingsOpened: null })
      setState({ kind: 'downloading', share: 0 })
      await installer.install(update, share => setState({ kind: 'downloading', share }))
      setState({ kind: 'installer' })
    } catch {
      setState({ kind: 'failed' })
    }
  }

  async function openSetting(): Promise<void> {
    const settingsOpened = await installer.openInstallSettings().then(
      () => true,
      () => false,
    )
    setState({ kind: 'permission', settingsOpened })
  }

  async function press(action: 'update' | 'open-setting' | null): Promise<void> {
    if (running.current || !action) return
    running.current = true
    await (action === 'update' ? install() : openSetting())
    running.current = false
  }

  return { state, press }
}
