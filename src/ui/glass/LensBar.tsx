import { type Ref, useState } from 'react'
import { StyleSheet, type View } from 'react-native'
import { u } from '../theme/layout'
import { GlassBar } from './GlassBar'
import { GlassLens } from './GlassLens'
import { type Choice, type ChoiceId, LensChoice } from './LensChoice'
import { useLensFrames } from './lensFrames'

export type LensBarProps<Id extends ChoiceId> = {
  choices: readonly Choice<Id>[]
  chosen: Id | undefined
  locked?: boolean
  /** Goes to the chosen choice, so that a pane opens with the focus on the current value. */
  chosenRef?: Ref<View>
  onChoose(id: NoInfer<Id>): void
}

/** Choices of which one holds, in a bar whose focus is one lens that slides along. */
export function LensBar<Id extends ChoiceId>({ choices, chosen, locked, chosenRef, onChoose }: LensBarProps<Id>) {
  const { frames, track } = useLensFrames()
  const [focused, setFocused] = useState<Id>()
  const at = String(focused ?? chosen)
  return (
    <GlassBar style={styles.bar}>
      <GlassLens frame={frames[at]} at={at} focused={focused !== undefined} />
      {choices.map(choice => (
        <LensChoice
          key={choice.id}
          {...choice}
          chosen={choice.id === chosen}
          onLens={choice.id === focused}
          locked={locked}
          choiceRef={choice.id === chosen ? chosenRef : undefined}
          setAt={setFocused}
          track={track}
          onChoose={onChoose}
        />
      ))}
    </GlassBar>
  )
}

const styles = StyleSheet.create({
  bar: { flexDirection: 'row', alignSelf: 'flex-start', padding: u(6), borderRadius: u(28) },
})
