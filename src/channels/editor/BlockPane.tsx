/*
 * Edits one timed block of a channel. Day buttons and time steps each propose a whole changed
 * block, which is checked against the channel's other blocks before it is passed up. The pane
 * holds no draft: it draws the `block` it is given, so a refused change leaves days and times as
 * they were and only brings up a notice.
 */
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { clockOfDay } from '../../ui/clock'
import { TextButton } from '../../ui/glass/TextButton'
import type { ViewsByKey } from '../../ui/glass/viewsByKey'
import { ActionRow } from '../../ui/rows/ActionRow'
import { Panel } from '../../ui/rows/Panel'
import { PaneText } from '../../ui/rows/PaneText'
import { SettingRow } from '../../ui/rows/SettingRow'
import { BrandText } from '../../ui/theme/BrandText'
import { font } from '../../ui/theme/fonts'
import { u } from '../../ui/theme/layout'
import { themedStyles } from '../../ui/theme/themedStyles'
import { type BlockProblem, blockProblem } from '../blocks'
import type { TimeBlock } from '../lineup'
import { FIRST } from './panes'
import { moved } from './times'
import { contentSummary, DAY_NAMES } from './words'

/**
 * Being a `Record` over `BlockProblem`, it fails to compile when a problem has no words.
 */
const PROBLEMS: Record<BlockProblem, string> = {
  days: 'A block needs at least one day.',
  time: 'A block needs a start and an end that differ.',
  overlap: 'That overlaps another block on this channel.',
}

type Props = {
  block: TimeBlock
  /**
   * The block's place in `blocks`, which the check gets along with the changed block.
   */
  index: number
  /** All of the channel's. */
  blocks: readonly TimeBlock[]
  views: ViewsByKey
  /**
   * Called only with a block in which the check found no problem.
   */
  onChange(block: TimeBlock): void
  onContent(): void
  onRemove(): void
}

export function BlockPane({ block, index, blocks, views, onChange, onContent, onRemove }: Props) {
  const styles = useStyles()
  // Belongs to the last change that was tried. The next accepted change clears it.
  const [problem, setProblem] = useState<BlockProblem>()
  const { days } = block
  // Changes are laid over the current block, so one button can alter a single field while the
  // check still sees days, start and end together.
  const change = (changes: Partial<TimeBlock>) => {
    const next = { ...block, ...changes }
    const found = blockProblem(blocks, next, index)
    setProblem(found)
    if (!found) onChange(next)
  }
  // Days are indexes into `DAY_NAMES` and are kept in ascending order: pressing day 3 on `[1, 5]`
  // gives `[1, 3, 5]`, and pressing it again gives `[1, 5]`.
  const flip = (day: number) =>
    change({ days: days.includes(day) ? days.filter(each => each !== day) : [...days, day].sort((a, b) => a - b) })
  return (
    <>
      <PaneText>An end before the start runs past midnight.</PaneText>
      <View style={styles.days}>
        {DAY_NAMES.map((name, day) => {
          // The state is told three ways: by the tick, by the faint look and to screen readers.
          // The label stays the bare name, so the tick isn't read out as part of it.
          const isOn = days.includes(day)
          return (
            <TextButton
              key={name}
              ref={views.ref(day === 0 ? FIRST : name)}
              small
              label={name}
              text={isOn ? `✓ ${name}` : name}
              accessibilityState={{ checked: isOn }}
              faint={!isOn}
              onPress={() => flip(day)}
            />
          )
        })}
      </View>
      <TimeRow label="Starts" edge="Start" time={block.start} onChange={start => change({ start })} />
      <TimeRow label="Ends" edge="End" time={block.end} onChange={end => change({ end })} />
      {problem && <PaneText kind="notice">{PROBLEMS[problem]}</PaneText>}
      <Panel>
        <ActionRow
          ref={views.ref('content')}
          title="What it plays"
          accessibilityLabel="What the block plays"
          line={contentSummary(block.content)}
          oneLine
          onPress={onContent}
        />
        <ActionRow title="Remove block" onPress={onRemove} />
      </Panel>
    </>
  )
}

/**
 * `edge` goes into the spoken labels, as in "Start earlier", because "Earlier" alone would be the
 * same on both rows.
 */
type TimeRowProps = { label: string; edge: string; time: string; onChange(time: string): void }

function TimeRow({ label, edge, time, onChange }: TimeRowProps) {
  // Each press moves on from the time in the props, so after a refused step the next press starts
  // from the same time again.
  const step = (text: 'Earlier' | 'Later', by: 1 | -1) => (
    <TextButton small label={`${edge} ${text.toLowerCase()}`} text={text} onPress={() => onChange(moved(time, by))} />
  )
  return (
    <SettingRow label={label}>
      {step('Earlier', -1)}
      <BrandText style={useStyles().time}>{clockOfDay(time)}</BrandText>
      {step('Later', 1)}
    </SettingRow>
  )
}

/**
 * The fixed width and the equally wide digits keep the Later button in place while the time
 * changes.
 */
const useStyles = themedStyles(color =>
  StyleSheet.create({
    days: { flexDirection: 'row', flexWrap: 'wrap', gap: u(14) },
    time: {
      width: u(170),
      color: color.ivory,
      fontFamily: font.semi,
      fontSize: u(28),
      fontVariant: ['tabular-nums'],
      textAlign: 'center',
    },
  }),
)
