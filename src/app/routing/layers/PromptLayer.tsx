/*
 * Puts one of the app's own questions to the viewer: a refused login or an update. The derived
 * prompt decides which one may show, so the two are never drawn together.
 */
import { useStore } from 'zustand'
import { SourceLoginPrompt } from '../../../settings/onboarding/SourceLoginPrompt'
import { UpdatePrompt } from '../../../settings/updates/UpdatePrompt'
import { REFUSED_LOGIN } from '../../concerns/loginQuestion'
import type { Root } from '../../root'
import { updateOffer } from '../../state/derived/device'
import { prompt } from '../../state/derived/screen'

/** A question of the app's own, when nothing is in its way. */
export function PromptLayer({ root: { store, services, loginQuestion, updates } }: { root: Root }) {
  const shown = useStore(store, prompt)
  const update = useStore(store, updateOffer)
  if (shown === 'login') {
    return (
      <SourceLoginPrompt
        message={REFUSED_LOGIN}
        onChangeSource={loginQuestion.changeSource}
        onNotNow={loginQuestion.dismiss}
      />
    )
  }
  // An update also needs an offer and an installer. The key below mounts the prompt anew when the
  // offer moves to another version.
  if (shown !== 'update' || !update || !services.installer) return null
  return (
    <UpdatePrompt key={update.versionCode} update={update} installer={services.installer} onLater={updates.later} />
  )
}
