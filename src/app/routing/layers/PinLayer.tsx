import { useStore } from 'zustand'
import { useShallow } from 'zustand/react/shallow'
import { PinPrompt } from '../../../device/profiles/PinPrompt'
import { pinKicker } from '../../concerns/pins'
import type { Root } from '../../root'
import { isActive } from '../../state/derived'

export function PinLayer({ root: { store, pins } }: { root: Root }) {
  const { question, notice, lockedUntil } = useStore(
    store,
    useShallow(state => ({
      question: isActive(state) ? state.pinQuestion : null,
      notice: state.notice,
      lockedUntil: state.pinLockedUntil,
    })),
  )
  if (!question) return null
  const create = question.kind === 'new-pin'
  return (
    <PinPrompt
      key={question.kind}
      create={create}
      kicker={pinKicker(question)}
      notice={notice}
      lockedUntil={create ? null : lockedUntil}
      onSubmit={pin => void pins.submit(pin)}
    />
  )
}
