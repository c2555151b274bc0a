import { LensBar } from '../glass/LensBar'
import type { Choice, ChoiceId } from '../glass/LensChoice'
import { SettingRow } from './SettingRow'

export type ChoiceBarProps<Id extends ChoiceId> = {
  label: string
  choices: readonly Choice<Id>[]
  chosen: Id | undefined
  onChoose(id: NoInfer<Id>): void
}

/** A setting with a few values, one of which holds. */
export function ChoiceBar<Id extends ChoiceId>({ label, ...bar }: ChoiceBarProps<Id>) {
  return (
    <SettingRow label={label}>
      <LensBar {...bar} />
    </SettingRow>
  )
}
