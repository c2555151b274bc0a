/*
 * Shows the update prompt and passes presses of its first button to a run, which reports each new
 * state back through `setState`. `updateView` turns that state into texts and the next action, and
 * a null action switches both buttons off until the run shows another state.
 */
import { useLayoutEffect, useRef, useState } from 'react'
import { StyleSheet, type View } from 'react-native'
import type { AppUpdate } from '../../device/client'
import { TextButton } from '../../ui/glass/TextButton'
import { PromptFrame } from '../onboarding/PromptFrame'
import type { Installer } from './installer'
import { type UpdateState, updateView } from './promptView'
import { createUpdateRun } from './run'

export type UpdatePromptProps = { update: AppUpdate; installer: Installer; onLater(): void }

/** Offers a new version, and takes the viewer as far as the system's installer. */
export function UpdatePrompt({ update, installer, onLater }: UpdatePromptProps) {
  const [state, setState] = useState<UpdateState>({ kind: 'offer' })
  // Created once and kept, because the run remembers whether it is busy; a new one on each render
  // would forget that. The `installer` of the first render therefore stays in use.
  const [run] = useState(() => createUpdateRun(installer, setState))
  const { status, button, spoken, action } = updateView(state)
  const isBusy = action === null
  const primary = useRef<View>(null)
  useLayoutEffect(() => {
    // Asks for the focus when the prompt opens, and again once the button can be pressed after a
    // download.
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
        style={isBusy && styles.off}
        onPress={() => run(action, update)}
      />
      <TextButton label="Later" disabled={isBusy} style={isBusy && styles.off} onPress={onLater} />
    </PromptFrame>
  )
}

const styles = StyleSheet.create({ off: { opacity: 0.4 } })
