/*
 * Draws one channel's programmes as blocks placed by time, with a line at now on top. Programmes
 * are cut down to the hours shown and turned into positions, then each block works out whether it
 * is live or highlighted. The time now doesn't come through the props but from a context, which
 * the line and the blocks' thin wrappers read themselves. A tick of the clock therefore passes by
 * the memoized timeline, and a block is drawn again only when a tick changes what it shows.
 */
import { memo, useContext, useMemo } from 'react'
import { StyleSheet, View } from 'react-native'
import type { DvrSchedule } from '../../../dvr/records'
import type { Programme } from '../../../live/records'
import { clockTime } from '../../../ui/clock'
import { GlassWash } from '../../../ui/glass/GlassWash'
import { useBrand } from '../../../ui/theme/BrandContext'
import { BrandText } from '../../../ui/theme/BrandText'
import { font } from '../../../ui/theme/fonts'
import { u } from '../../../ui/theme/layout'
import { themedStyles } from '../../../ui/theme/themedStyles'
import { GuideNowContext } from './shown'
import { timerOf } from './timers'
import { along, type GuideHours } from './window'

type Props = {
  focused: boolean
  programmes: readonly Programme[] | undefined
  width: number
  hours: GuideHours
  /** The household's timers on this channel. */
  timers?: readonly DvrSchedule[] | undefined
  /** The start of the programme that the viewer has come to. */
  scrubbedMs?: number | null
}

export type ProgrammeCell = { programme: Programme; left: number; width: number }

/**
 * Keeps what overlaps the hours, even in part. In a window from 20:00 to 22:00, a programme from
 * 19:30 to 20:30 stays, while one that ends at 20:00 sharp or starts at 22:00 sharp is left out.
 */
export function programmeCells(programmes: readonly Programme[], hours: GuideHours, width: number): ProgrammeCell[] {
  const { startMs, endMs } = hours
  return programmes
    .filter(programme => programme.endMs > startMs && programme.startMs < endMs)
    .map(programme => {
      // The width is the distance between two mapped times, so a programme that starts when
      // another ends begins exactly at that one's edge.
      const left = along(programme.startMs, hours, width)
      return { programme, left, width: along(programme.endMs, hours, width) - left }
    })
}

/** One channel's programmes over the hours shown, with a broken line at now. */
export const GuideTimeline = memo(function GuideTimeline(props: Props) {
  const { focused, programmes = [], width, hours, timers, scrubbedMs = null } = props
  const styles = useStyles()
  const cells = programmeCells(programmes, hours, width)
  // Start times are the blocks' keys and also tell which one is scrubbed, so a row relies on their
  // being unique. A channel without programmes, or with none in these hours, gets a single empty
  // block.
  return (
    <View style={[styles.timeline, { width }]}>
      {cells.length === 0 && <View style={[styles.block, styles.empty]} />}
      {cells.map(({ programme, left, width: length }) => (
        <View key={programme.startMs} style={[styles.slot, { left, width: length }]}>
          <ProgrammeOnClock
            programme={programme}
            focused={focused}
            scrubbedMs={scrubbedMs}
            timer={timerOf(timers, programme)?.status}
            width={length}
          />
        </View>
      ))}
      <NowLine width={width} hours={hours} />
    </View>
  )
})

/** Moves with the clock, which leaves the programmes as they are. */
function NowLine({ width, hours }: { width: number; hours: GuideHours }) {
  const nowMs = useContext(GuideNowContext)
  const styles = useStyles()
  const { accent } = useBrand()
  // The ticks keep their identity from one tick of the clock to the next, so React moves the line
  // around them without drawing them anew.
  const ticks = useMemo(() => {
    const tick = <View style={[styles.tick, { backgroundColor: accent }]} />
    return (
      <>
        {tick}
        {tick}
      </>
    )
  }, [styles, accent])
  // Both ends count as inside, the same as for the chip in the guide's header.
  if (nowMs < hours.startMs || nowMs > hours.endMs) return null
  return <View style={[styles.now, { left: along(nowMs, hours, width) }]}>{ticks}</View>
}

type OnClockProps = Pick<ViewProps, 'programme' | 'timer' | 'width'> & { focused: boolean; scrubbedMs: number | null }

/**
 * Stands between the clock and the block: it runs at every tick, but hands on plain flags instead
 * of the time. As long as these stay equal, the memoized view below is skipped.
 */
function ProgrammeOnClock({ focused, scrubbedMs, ...shown }: OnClockProps) {
  const nowMs = useContext(GuideNowContext)
  const { startMs, endMs } = shown.programme
  // The end is exclusive: at 21:00 sharp the programme from 20:00 to 21:00 is over and the one
  // from 21:00 is live, never both.
  const live = startMs <= nowMs && nowMs < endMs
  const isScrubbed = startMs === scrubbedMs
  // The border marks the programme that the viewer has come to, the wash the one that focus rests
  // on. Before any step through the row, that is the live one, which gets the wash without the
  // border.
  return (
    <ProgrammeView
      {...shown}
      live={live}
      scrubbed={focused && isScrubbed}
      lit={focused && (scrubbedMs === null ? live : isScrubbed)}
    />
  )
}

type ViewProps = {
  programme: Programme
  live: boolean
  scrubbed: boolean
  lit: boolean
  timer: DvrSchedule['status'] | undefined
  width: number
}

/** A letter over a digit tells nobody anything. */
const TITLE_WIDTH = u(100)
const TIMES_WIDTH = u(170)
/** "REC" stands in the corner, beside the title. Where that leaves no room for both, the title goes below it, without times. */
const REC_WIDTH = u(62)

const ProgrammeView = memo(function ProgrammeView(props: ViewProps) {
  const { programme, live, scrubbed, lit, timer, width } = props
  const styles = useStyles()
  const { accent } = useBrand()
  const recWidth = timer === 'recording' ? REC_WIDTH : 0
  // Without a recording, a block of 180 units has room for title and times. While it records, it
  // needs 170 + 62 = 232 for the times, so at 180 only the title is left. Below 100 units even
  // that goes.
  const hasTimes = width >= TIMES_WIDTH + recWidth
  return (
    <View style={[styles.block, live && styles.live, scrubbed && { borderColor: accent, borderWidth: u(2.5) }]}>
      <GlassWash focused={lit} radius={u(12)} />
      {width >= TITLE_WIDTH && (
        <BrandText numberOfLines={1} style={[styles.title, hasTimes && { marginRight: recWidth }]}>
          {programme.title}
        </BrandText>
      )}
      {hasTimes && (
        <BrandText numberOfLines={1} style={styles.times}>
          {`${clockTime(programme.startMs)} – ${clockTime(programme.endMs)}`}
        </BrandText>
      )}
      {timer && (
        <View style={[styles.mark, timer === 'recording' && styles.recording]}>
          <View style={styles.dot} />
          {timer === 'recording' && <BrandText style={styles.rec}>REC</BrandText>}
        </View>
      )}
    </View>
  )
})

/**
 * The gap between blocks is padding inside the slot, so slots keep the exact widths of their
 * times. The empty block has no slot around it and brings the same gap as a margin.
 */
const useStyles = themedStyles(palette =>
  StyleSheet.create({
    timeline: { height: '100%' },
    slot: { position: 'absolute', top: 0, bottom: 0, paddingRight: u(8) },
    block: {
      flex: 1,
      justifyContent: 'center',
      overflow: 'hidden',
      paddingHorizontal: u(16),
      borderRadius: u(12),
      borderWidth: 1,
      borderColor: palette.hairline,
    },
    live: { backgroundColor: palette.hairline },
    empty: { marginRight: u(8) },
    title: { color: palette.ivory, fontFamily: font.medium, fontSize: u(24), lineHeight: u(32) },
    times: { color: palette.muted, fontFamily: font.body, fontSize: u(19), lineHeight: u(26) },
    mark: { position: 'absolute', top: u(8), right: u(8), flexDirection: 'row', alignItems: 'center', gap: u(6) },
    recording: {
      paddingHorizontal: u(8),
      paddingVertical: u(3),
      borderRadius: u(10),
      borderWidth: 1,
      borderColor: palette.live,
      backgroundColor: palette.raised,
    },
    dot: { width: u(10), height: u(10), borderRadius: u(5), backgroundColor: palette.live },
    rec: { color: palette.ivory, fontFamily: font.semi, fontSize: u(14) },
    // Broken where the titles stand, so that it never runs through one.
    now: { position: 'absolute', top: 0, bottom: 0, width: u(2), justifyContent: 'space-between' },
    tick: { height: u(16) },
  }),
)
