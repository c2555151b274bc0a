import { TextButton } from '../../ui/glass/TextButton'
import { PromptFrame } from './PromptFrame'

export type SourceLoginPromptProps = { message: string; onChangeSource(): void; onNotNow(): void }

/** Over the browse screen, when the source refuses the login that its listed channels still need. */
export function SourceLoginPrompt({ message, onChangeSource, onNotNow }: SourceLoginPromptProps) {
  return (
    <PromptFrame eyebrow="Source login" title="Your channels may not play" status={message}>
      <TextButton primary label="Change source" hasTVPreferredFocus onPress={onChangeSource} />
      <TextButton label="Not now" onPress={onNotNow} />
    </PromptFrame>
  )
}
