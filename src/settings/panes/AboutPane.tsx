/*
 * Shows the list of open source works and, after one is pressed, its licence text in place of the
 * list. The open credit is the one piece of state that decides between the two views. Because each
 * switch removes the view that held the focus, a layout effect places the focus again and sets or
 * clears the handler for going back. Refs remember the row that was left and the first paragraph.
 */
import { memo, type Ref, useImperativeHandle, useLayoutEffect, useRef, useState } from 'react'
import { StyleSheet, type View } from 'react-native'
import { GlassPressable } from '../../ui/glass/GlassPressable'
import { useViewsByKey } from '../../ui/glass/viewsByKey'
import { ActionRow, Chip } from '../../ui/rows/ActionRow'
import { Panel } from '../../ui/rows/Panel'
import { PaneText } from '../../ui/rows/PaneText'
import { BrandText } from '../../ui/theme/BrandText'
import { font } from '../../ui/theme/fonts'
import { u } from '../../ui/theme/layout'
import { themedStyles } from '../../ui/theme/themedStyles'
import { CREDITS, type Credit, paragraphsOf } from '../notices/credits'
import type { PaneProps } from './pane'

/** The works are part of the app: there is nothing to hand over. */
export type AboutSection = object

export function AboutPane({ firstRef, registerBack }: PaneProps) {
  const [open, setOpen] = useState<Credit>()
  const rows = useViewsByKey()
  const first = useRef<View>(null)
  // The credit opened last, kept in a ref because the state is already undefined by the time its
  // row must get the focus back.
  const left = useRef<Credit>(undefined)
  useImperativeHandle(firstRef, () => rows.get(CREDITS[0]?.name ?? '') as View)
  // Runs after the new view is mounted, so the view to focus exists. Opening stores the credit,
  // focuses the first paragraph and registers the way back. On closing, the cleanup removes that
  // handler first, then the row that was left gets the focus. On the first mount nothing has been
  // left yet, so the pane does not take the focus for itself.
  useLayoutEffect(() => {
    if (!open) {
      if (left.current) rows.get(left.current.name)?.requestTVFocus()
      return undefined
    }
    left.current = open
    first.current?.requestTVFocus()
    registerBack(() => setOpen(undefined))
    return () => registerBack(null)
  }, [open, rows, registerBack])

  if (open) {
    const paragraphs = paragraphsOf(open.text)
    return (
      <>
        <PaneText kind="heading">{`${open.name} · ${open.license}`}</PaneText>
        <Panel>
          {paragraphs.map((text, index) => (
            <Paragraph
              // biome-ignore lint/suspicious/noArrayIndexKey: the paragraphs never change, and some repeat.
              key={index}
              ref={index === 0 ? first : undefined}
              text={text}
              spoken={`License paragraph ${index + 1} of ${paragraphs.length}`}
            />
          ))}
        </Panel>
      </>
    )
  }
  return (
    <>
      <PaneText kind="heading">Open source</PaneText>
      <Panel>
        {CREDITS.map(credit => (
          <CreditRow key={credit.name} ref={rows.ref(credit.name)} credit={credit} onOpen={setOpen} />
        ))}
      </Panel>
    </>
  )
}

type CreditRowProps = { ref?: Ref<View>; credit: Credit; onOpen(credit: Credit): void }

/**
 * The open handler passed in is a state setter, which React keeps the same between renders, so it
 * does not defeat the memo.
 */
const CreditRow = memo(function CreditRow({ ref, credit, onOpen }: CreditRowProps) {
  const { name, license, source } = credit
  return (
    <ActionRow ref={ref} title={name} line={source} onPress={() => onOpen(credit)}>
      <Chip label={license} />
    </ActionRow>
  )
})

/**
 * Pressable although it has no press handler, so that the focus can move through a long text piece
 * by piece. The spoken label gives the position, such as "License paragraph 2 of 9", and not the
 * text.
 */
const Paragraph = memo(function Paragraph({ ref, text, spoken }: { ref?: Ref<View>; text: string; spoken: string }) {
  const styles = useStyles()
  return (
    <GlassPressable ref={ref} tone="wash" accessibilityLabel={spoken} style={styles.paragraph}>
      {/* A page break has no shape of its own; some fonts draw a box for it. */}
      <BrandText style={styles.text}>{text.replaceAll('\f', '')}</BrandText>
    </GlassPressable>
  )
})

const useStyles = themedStyles(color =>
  StyleSheet.create({
    paragraph: { paddingHorizontal: u(28), paddingVertical: u(12), borderRadius: u(18) },
    text: { color: color.text, fontFamily: font.body, fontSize: u(19), lineHeight: u(28) },
  }),
)
