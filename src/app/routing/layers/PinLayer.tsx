/*
 * Asks for a PIN while the device is active and a question stands in the store. What is typed goes
 * to pins.submit, and the answer comes back through pinAnswer as the prompt's notice.
 */
import { useStore } from 'zustand'
import { useShallow } from 'zustand/react/shallow'
import { PinPrompt } from '../../../device/profiles/PinPrompt'
import { MediaBrandProvider } from '../../../ui/theme/BrandContext'
import { pinKicker } from '../../concerns/pins'
import type { Root } from '../../root'
import { isActive } from '../../state/derived/device'
import { playsFullScreen } from '../../state/derived/screen'

export function PinLayer({ root: { store, pins } }: { root: Root }) {
  const { question, answer, lockedUntil, overPicture } = useStore(
    store,
    useShallow(state => ({
      question: isActive(state) ? state.pinQuestion : null,
      answer: state.pinAnswer,
      lockedUntil: state.pinLockedUntil,
      overPicture: playsFullScreen(state),
    })),
  )
  if (!question) return null
  const create = question.kind === 'new-pin'
  // The key mounts a new prompt when the kind of question changes, so nothing typed for one kind
  // carries over to another. A lock holds back only the entry of an existing PIN, so 'new-pin'
  // gets null.
  const prompt = (
    <PinPrompt
      key={question.kind}
      create={create}
      kicker={pinKicker(question)}
      notice={answer}
      lockedUntil={create ? null : lockedUntil}
      onSubmit={pin => void pins.submit(pin)}
    />
  )
  return overPicture ? <MediaBrandProvider>{prompt}</MediaBrandProvider> : prompt
}
