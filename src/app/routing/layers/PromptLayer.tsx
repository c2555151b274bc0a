import { useStore } from 'zustand'
import { SourceLoginPrompt } from '../../../settings/onboarding/SourceLoginPrompt'
import { REFUSED_LOGIN } from '../../concerns/loginQuestion'
import type { Root } from '../../root'
import { loginPromptShown } from '../../state/derived'

/** A question of the app's own, when nothing is in its way. */
export function PromptLayer({ root: { store, loginQuestion } }: { root: Root }) {
  const login = useStore(store, loginPromptShown)
  if (!login) return null
  return (
    <SourceLoginPrompt
      message={REFUSED_LOGIN}
      onChangeSource={loginQuestion.changeSource}
      onNotNow={loginQuestion.dismiss}
    />
  )
}
