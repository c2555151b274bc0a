/*
 * Asks, while resumeOffer is set, whether to go on from the kept place or start over; answerResume
 * takes true for starting over.
 */
import { useStore } from 'zustand'
import { ResumePrompt } from '../../../playback/screens/ResumePrompt'
import type { Root } from '../../root'

export function ResumeLayer({ root: { store, player } }: { root: Root }) {
  const offer = useStore(store, state => state.resumeOffer)
  if (!offer) return null
  return (
    <ResumePrompt
      name={offer.item.name}
      resumeMs={offer.resumeMs}
      onResume={() => player.answerResume(false)}
      onStartOver={() => player.answerResume(true)}
      onClose={player.closeResume}
    />
  )
}
