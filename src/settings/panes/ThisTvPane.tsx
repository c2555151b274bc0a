/*
 * Shows how this television is linked, a claim if there is one, and the way to unlink it. Link and
 * claim are turned into words first and then drawn by the same kind of row. Unlinking keeps its
 * own state, apart from the rest of the pane: it asks, waits for the request, and on a rejection
 * returns to the row with a message.
 */
import { type Ref, useLayoutEffect, useRef, useState } from 'react'
import { StyleSheet, type View } from 'react-native'
import { deviceWords } from '../../household/deviceWords'
import { TextButton } from '../../ui/glass/TextButton'
import { ActionRow } from '../../ui/rows/ActionRow'
import { Panel } from '../../ui/rows/Panel'
import { Question } from '../../ui/rows/Question'
import { u } from '../../ui/theme/layout'
import type { PaneProps } from './pane'
import { type CodeWords, claimWords, linkWords, type ThisTvSection } from './thisTv'

const { thisDevice } = deviceWords

export function ThisTvPane({ link, claim, onMove, onUnlink, firstRef }: ThisTvSection & PaneProps) {
  // In other states, or without a claim, the row gets no press handler and only informs.
  const canMove = claim?.state === 'offer' || claim?.state === 'failed'
  return (
    <>
      <Panel>
        <CodeRow ref={firstRef} words={linkWords(link)} />
      </Panel>
      {claim && (
        <Panel>
          <CodeRow words={claimWords(claim)} onPress={canMove ? onMove : undefined} />
        </Panel>
      )}
      <Panel>
        <Unlink onUnlink={onUnlink} />
      </Panel>
    </>
  )
}

/**
 * `isCode` sets the title in large, widely spaced type, and `spoken` replaces the visible text for
 * a screen reader.
 */
function CodeRow({ ref, words, onPress }: { ref?: Ref<View>; words: CodeWords; onPress?: (() => void) | undefined }) {
  const { title, isCode, line, spoken } = words
  return (
    <ActionRow
      ref={ref}
      title={title}
      titleStyle={isCode && styles.code}
      line={line}
      accessibilityLabel={spoken}
      onPress={onPress}
    />
  )
}

/**
 * 'closed' and 'failed' draw the row, 'asking' and 'unlinking' the question. Pressing the row
 * after a failure asks again.
 */
type Step = 'closed' | 'asking' | 'unlinking' | 'failed'

/** The one thing here that can't be taken back, so it asks first. */
function Unlink({ onUnlink }: Pick<ThisTvSection, 'onUnlink'>) {
  const [step, setStep] = useState<Step>('closed')
  const row = useRef<View>(null)
  const keep = useRef<View>(null)
  const isOpen = step === 'asking' || step === 'unlinking'
  // Starts as false, like `isOpen`, so the first run of the effect takes no focus. Going from
  // 'asking' to 'unlinking' leaves `isOpen` true, so the focus stays on the button that was
  // pressed.
  const wasOpen = useRef(false)
  useLayoutEffect(() => {
    // Each form takes the place of the other, and the focus with it.
    if (isOpen !== wasOpen.current) (isOpen ? keep : row).current?.requestTVFocus()
    wasOpen.current = isOpen
  }, [isOpen])

  if (!isOpen) {
    return (
      <ActionRow
        ref={row}
        title={`Unlink ${thisDevice}`}
        line={
          step === 'failed'
            ? `Couldn't unlink ${thisDevice}. Check the network and try again.`
            : 'It stops playing and shows a new code to pair with.'
        }
        onPress={() => setStep('asking')}
      />
    )
  }
  const isBusy = step === 'unlinking'
  return (
    <Question title={`Unlink ${thisDevice}?`} line="To watch here again, somebody has to type a new code.">
      <TextButton
        ref={keep}
        small
        label={`Keep ${thisDevice}`}
        text="Keep"
        onPress={() => {
          // Once the request is sent, keeping is no longer on offer: closing the question would
          // not stop it.
          if (!isBusy) setStep('closed')
        }}
      />
      <TextButton
        small
        label={`Yes, unlink ${thisDevice}`}
        text={isBusy ? 'Unlinking…' : 'Unlink'}
        onPress={() => {
          if (isBusy) return
          // Changes the button's text while the request runs. If that rejects, 'failed' closes the
          // question and the focus returns to the row.
          setStep('unlinking')
          // On success the television has left the settings, and this pane with them.
          onUnlink().catch(() => setStep('failed'))
        }}
      />
    </Question>
  )
}

const styles = StyleSheet.create({ code: { fontSize: u(48), lineHeight: u(60), letterSpacing: u(8) } })
